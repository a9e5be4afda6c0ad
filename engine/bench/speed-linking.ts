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

export interface People {
  engine: Engine;
  submit(records: readonly RecordContent[]): Promise<unknown>;
}

export async function openPeople(dataDir: string): Promise<People> {
  const ruleBook = await shippedRules('person');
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

/** Milliseconds of work for each record, by fifth of the import: not those in which the engine listens whether more come. */
export async function linkingTimes({ engine, submit }: People, records: readonly RecordContent[]): Promise<number[]> {
  const fifths: number[] = [];
  for (let fifth = 0; fifth < 5; fifth++) {
    const part = records.slice((fifth * records.length) / 5, ((fifth + 1) * records.length) / 5);
    let linkingMs = 0;
    for (let at = 0; at < part.length; at += 4000) {
      await Promise.all(part.slice(at, at + 4000).map((record) => submit([record])));
      const start = performance.eventLoopUtilization();
      while (engine.assemblyStatus().state !== 'READY') await sleep(5);
      linkingMs += performance.eventLoopUtilization(start).active;
    }
    fifths.push(linkingMs / part.length);
  }
  return fifths;
}

/** Medians for one record that joins an entity of 5,000, for one that leaves it, and for reading all of it. */
export async function largeEntityTimes({ engine, submit }: People) {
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
  while (engine.assemblyStatus().state !== 'READY') await nextTurn();

  const events = new EventTarget();
  const unsubscribe = engine.subscribe(() => events.dispatchEvent(new Event('linked')), null);
  const joining: number[] = [];
  for (let index = 0; index < 200; index++) {
    const start = performance.now();
    const linked = once(events, 'linked');
    await submit([member(`late-${index}`)]);
    await linked;
    joining.push(performance.now() - start);
  }
  const leaving: number[] = [];
  for (let index = 0; index < 50; index++) {
    const start = performance.now();
    await engine.disassemble([`large-${index * 100}`], {});
    leaving.push(performance.now() - start);
  }
  unsubscribe();
  const reading: number[] = [];
  for (let index = 0; index < 10; index++) {
    const start = performance.now();
    engine.entityByRecord('large-1', ['records', 'edges', 'consistencyValues']);
    reading.push(performance.now() - start);
  }
  return { joiningMs: median(joining), leavingMs: median(leaving), readingMs: median(reading) };
}
