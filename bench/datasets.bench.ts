/*
 * Times the work on a dataset of 20,000 records that engine events bring about: grouping it by
 * entity, saving the entities and reading it for display. All three use one profile in a temporary
 * folder. The index learns first which records the dataset has and then which entities hold them;
 * the records and the batch are stored before the first benchmark is handed out.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Benchmark } from '../scripts/bench.ts';
import type { BatchHistoryEntry } from '../src/shared/ipc-contracts/batches.ts';
import { toRecordInput } from '../src/shared/vandrel-adapters.ts';
import { peopleRows } from './people-rows.ts';

const RECORDS = 20_000;

/** What follows from the events of the engine, several times a second while records come or go. */
export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-datasets-'));
  // The modules below are imported after this, so the path is in place when they are evaluated.
  process.env.VANDREL_USER_DATA = folder;
  const { EntityIndex } = await import('../src/main/vandrel/entity-index.ts');
  const { writeRecords } = await import('../src/main/vandrel/datasets/batch-files.ts');
  const { Projections } = await import('../src/main/vandrel/datasets/projection.ts');
  const { loadBatchDetail } = await import('../src/main/vandrel/datasets/batch-reads.ts');
  const { persistence } = await import('../src/main/persistence/index.ts');
  try {
    const records = peopleRows(RECORDS).map((row, n) => toRecordInput({ ...row, id: `r${n}` }, 'person'));
    const index = new EntityIndex('bench');
    index.registerBatchRecords(
      'people',
      records.map(({ id }) => id),
    );
    // Pairs of records form an entity, r0 and r1 entity-0, which makes 10,000 entities.
    const held = records.map(({ id }, n) => ({ id, entityID: `entity-${n >> 1}` }));
    await index.seed([{ timestamp: new Date().toISOString(), records: held }]);
    await writeRecords('bench', 'people', records);
    persistence.saveBatch({ id: 'people', profileId: 'bench' } as BatchHistoryEntry);

    yield {
      name: `group a dataset of ${RECORDS} records again`,
      limitMs: 50,
      // A new Projections each time keeps a run from using what an earlier instance may hold.
      run: () => new Projections(index).project(['people']),
    };
    let time = Date.now();
    yield {
      name: `save the entities of ${RECORDS} records`,
      limitMs: 50,
      run: () => {
        const entities = [{ id: 'entity-0', recordIDs: ['r0'], obsoleteRecordIDs: [] }];
        // Counting up by a millisecond gives each event a time of its own, later than the one
        // before, even if two runs fall into the same millisecond.
        const timestamp = new Date(++time).toISOString();
        // The event has to come before the flush, so that there is a change to save. It names r0
        // alone for entity-0, which was seeded with r0 and r1.
        index.applyEvent({ type: 'UPDATE', timestamp, data: { entities, obsoleteEntities: [] } });
        return index.flushIfDirty();
      },
    };
    yield {
      name: `read a dataset of ${RECORDS} records to show it`,
      limitMs: 500,
      run: () => loadBatchDetail('bench', 'people'),
    };
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
