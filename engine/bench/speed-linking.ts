// What linking costs, measured inside one process: over HTTP it would drown in the requests around it.
import { once } from 'node:events';
import { performance } from 'node:perf_hooks';
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import type { Engine } from '../src/engine.ts';
import { shippedRules } from '../src/matching/test-records.ts';
import { prepareRecord } from '../src/prepared-record.ts';
import type { RecordContent } from '../src/record.ts';
import { openEngine } from '../src/resolution/open-engine.ts';
import { median } from './speed.ts';

/**
 * Submissions under way at once in an import; the next portion starts when all of this one have
 * answered.
 */
const PORTION = 4_000;

export interface People {
  engine: Engine;
  submit(records: readonly RecordContent[]): Promise<unknown>;
}

export async function openPeople(dataDir: string): Promise<People> {
  const ruleBook = await shippedRules('person');
  // Rethrows, so that a failure in the engine doesn't pass unnoticed into the figures.
  const fail = (error: unknown) => {
    throw error;
  };
  const engine = await openEngine({ dataDir, ruleBook, otherRecords: 0, onFailure: fail });
  await engine.loaded;
  return {
    engine,
    submit: (records) => engine.submit(records.map((record) => prepareRecord(ruleBook, record).prepared)),
  };
}

/** How long it takes until the last of the records are linked that come once all others are. */
export async function laterImportMs(
  { engine, submit }: People,
  records: readonly RecordContent[],
  laterCount: number,
): Promise<number> {
  const importAll = async (part: readonly RecordContent[]) => {
    const start = performance.now();
    for (let at = 0; at < part.length; at += PORTION)
      await Promise.all(part.slice(at, at + PORTION).map((record) => submit([record])));
    // Answers come before linking is done, so the clock runs on until the engine is ready. The
    // pause lets linking go on in this same process and adds about 5 ms at most.
    while (engine.assemblyStatus().state !== 'READY') await sleep(5);
    return performance.now() - start;
  };
  // laterCount must be above 0: slice(0, -0) is empty and slice(-0) is the whole list.
  await importAll(records.slice(0, -laterCount));
  return importAll(records.slice(-laterCount));
}

/** Medians for one record that joins an entity of 5,000, for one that leaves it, and for reading all of it. */
export async function largeEntityTimes({ engine, submit }: People) {
  // Everything but the ID is the same, so that these records match each other.
  const member = (id: string): RecordContent => ({
    id,
    source: 'bench',
    firstName: 'Ada',
    lastName: 'Largeman',
    email: 'ada@largeman.example',
    address: {},
  });
  for (let at = 0; at < 5000; at += 1000) {
    await submit(Array.from({ length: 1000 }, (_, index) => member(`large-${at + index}`)));
  }
  // The large entity must be complete before the first late record is timed.
  while (engine.assemblyStatus().state !== 'READY') await nextTurn();

  const events = new EventTarget();
  const unsubscribe = engine.subscribe(() => events.dispatchEvent(new Event('linked')), null);
  const joining: number[] = [];
  for (let index = 0; index < 200; index++) {
    const start = performance.now();
    // Listens before submitting; an event sent during the submit would otherwise be missed and the
    // wait never end.
    const linked = once(events, 'linked');
    await submit([member(`late-${index}`)]);
    await linked;
    joining.push(performance.now() - start);
  }
  const leaving: number[] = [];
  // Takes out large-0, large-100 and so on up to large-4900, each a different member.
  for (let index = 0; index < 50; index++) {
    const start = performance.now();
    await engine.disassemble([`large-${index * 100}`], {});
    leaving.push(performance.now() - start);
  }
  unsubscribe();
  const reading: number[] = [];
  for (let index = 0; index < 10; index++) {
    const start = performance.now();
    // large-1 is not among those taken out above, whose numbers are multiples of 100.
    engine.entityByRecord('large-1', ['records', 'edges', 'consistencyValues']);
    reading.push(performance.now() - start);
  }
  return { joiningMs: median(joining), leavingMs: median(leaving), readingMs: median(reading) };
}
