/*
 * Measures what it takes to show how six datasets overlap. The setup spreads 100,000 records over
 * them, assigns the records to entities in an EntityIndex and projects the datasets. The
 * benchmarks then follow the path of the data: the counts for each entity are loaded, models for
 * the diagrams are built from them, and the records of the first 25 entities are read.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Benchmark } from '../scripts/bench.ts';
import { buildEntityMap, buildUpsetModel, buildVennModel } from '../src/shared/dataset-overlap.ts';
import type { BatchHistoryEntry } from '../src/shared/ipc-contracts/batches.ts';
import { toRecordInput } from '../src/shared/vandrel-adapters.ts';
import { peopleRows } from './people-rows.ts';

const DATASETS = 6;
const RECORDS = 100_000;
const ROWS = 25;

/** What the diagram of how datasets overlap waits for, and the first rows of its table. */
export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-overlap-'));
  // Set ahead of the imports below, as their modules could otherwise be evaluated with another
  // value.
  process.env.VANDREL_USER_DATA = folder;
  const { EntityIndex } = await import('../src/main/vandrel/entity-index.ts');
  const { writeRecords } = await import('../src/main/vandrel/datasets/batch-files.ts');
  const { Projections } = await import('../src/main/vandrel/datasets/projection.ts');
  const { loadEntityRecords, loadOverlapIndex } = await import('../src/main/vandrel/datasets/batch-reads.ts');
  const { persistence } = await import('../src/main/persistence/index.ts');
  try {
    const records = peopleRows(RECORDS).map((row, n) => toRecordInput({ ...row, id: `r${n}` }, 'person'));
    const index = new EntityIndex('bench');
    const batches = Array.from({ length: DATASETS }, (_, n) => ({ id: `dataset-${n}` }));
    for (const [n, { id }] of batches.entries()) {
      // Deals the records out in turn: r0, r6 and r12 go to dataset-0, r1 and r7 to dataset-1. The
      // first four datasets get 16,667 records, the last two 16,666.
      const own = records.filter((_, at) => at % DATASETS === n);
      index.registerBatchRecords(
        id,
        own.map((record) => record.id),
      );
      await writeRecords('bench', id, own);
      persistence.saveBatch({ id, profileId: 'bench' } as BatchHistoryEntry);
    }
    // Half of the entities have one record, the others one in each of three datasets.
    const held = records.map(({ id }, n) => ({ id, entityID: `entity-${n % 4 < 2 ? n : n - (n % 4)}` }));
    await index.seed([{ timestamp: new Date().toISOString(), records: held }]);
    // Comes after the seed, which tells the index the entities to group by.
    await new Projections(index).project(batches.map(({ id }) => id));

    yield {
      name: `count the records of each entity in ${DATASETS} datasets`,
      limitMs: 400,
      run: () => loadOverlapIndex('bench'),
    };
    // Loaded once more outside a run, so that the next benchmark times the models alone.
    const counts = await loadOverlapIndex('bench');
    yield {
      name: `find out how ${RECORDS} records overlap`,
      limitMs: 200,
      run() {
        const entities = buildEntityMap(batches, counts);
        buildVennModel(entities, ['dataset-0', 'dataset-1', 'dataset-2']);
        buildUpsetModel(entities, batches);
      },
    };
    // A Map keeps the order of insertion, so these are the same 25 entities in every run.
    const ids = [...buildEntityMap(batches, counts).keys()].slice(0, ROWS);
    yield {
      name: `read the records of ${ROWS} entities`,
      limitMs: 400,
      run: () => loadEntityRecords('bench', ids, index.recordIds()),
    };
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
