/*
 * Runs the dataset reads against files on disk and the list in `persistence`, with two fresh
 * datasets before each test that share the record r2. The first tests write `reconciled.json`
 * themselves and check what the reads make of it when it is absent, cut off, partial or empty. The
 * later ones seed an `EntityIndex` and let `Projections` write that file, then look at the result
 * through the same reads. The last two fake `setTimeout`, as they depend on writes that happen
 * after a delay.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import { appDataDir } from '../../app-data-dir.ts';
import { broadcastTo } from '../../broadcast.ts';
import { persistence } from '../../persistence/index.ts';
import { STORE_NAME } from '../../store.ts';
import { EntityIndex } from '../entity-index.ts';
import { batchDir } from '../profile-dirs.ts';
import { TRY_AGAIN_MS } from '../shared-run.ts';
import { readReconciledMap, writeReconciled, writeRecords } from './batch-files.ts';
import { loadBatchDetail, loadEntityRecords, readProjection } from './batch-reads.ts';
import { Projections } from './projection.ts';

const profileId = 'read';
/**
 * The source is the dataset's id, so that an expectation can tell which dataset's copy of r2 came
 * back.
 */
const record = (id: string, source: string) => ({ id, source });

/**
 * Writes `records.json` and the list entry only. A `reconciled.json` is left as it is, so a test
 * that needs it absent has to delete it, as the first case below does.
 */
async function importBatch(id: string, ...recordIds: string[]): Promise<void> {
  await writeRecords(
    profileId,
    id,
    recordIds.map((recordId) => record(recordId, id)),
  );
  persistence.saveBatch({ id, profileId, totalRecords: recordIds.length } as BatchHistoryEntry);
}

const reconciledFile = (batchId: string) => join(batchDir(profileId, batchId), 'reconciled.json');

// The order matters: the list has the newest dataset first, which is why the tests find "older" at
// index 1.
beforeEach(async () => {
  persistence.clearBatches(profileId);
  await importBatch('older', 'r1', 'r2', 'r3');
  await importBatch('newer', 'r2', 'r4');
});

// Each row has a title, a step that sets the file up, the ids to be shown and the number of
// groups. A missing or unreadable map gives null, which lets all records through but forms no
// groups. An empty map is an answer, too: it lets none through. In the third row r2 and r3 are
// both in A, which makes one group of two and no singletons.
it.each<[string, () => unknown, string[], number]>([
  [
    'all of them before their entities are known',
    () => rmSync(reconciledFile('older'), { force: true }),
    ['r1', 'r2', 'r3'],
    0,
  ],
  [
    'all of them when the file with their entities is damaged',
    () => writeFileSync(reconciledFile('older'), '{"generation":1,"recordToEntity":{"r1":'),
    ['r1', 'r2', 'r3'],
    0,
  ],
  [
    'those that the engine holds',
    () =>
      writeReconciled(profileId, 'older', [
        ['r2', 'A'],
        ['r3', 'A'],
      ]),
    ['r2', 'r3'],
    1,
  ],
  ['none when all were removed', () => writeReconciled(profileId, 'older', []), [], 0],
])('shows of the records %s', async (_case, prepare, shown, duplicateGroups) => {
  await prepare();
  const detail = await loadBatchDetail(profileId, 'older');
  expect(detail.records.map(({ id }) => id)).toEqual(shown);
  // The ids come from the stored records before any filtering, so they stay three even where fewer
  // records are shown.
  expect(detail.recordIds).toEqual(['r1', 'r2', 'r3']);
  expect(detail.entry).toMatchObject({ currentRecords: shown.length, duplicateGroups, singletons: 0 });
});

it('counts a record of two datasets once, and takes it from the newer one', async () => {
  await writeReconciled(profileId, 'older', [
    ['r1', 'A'],
    ['r2', 'A'],
  ]);
  await writeReconciled(profileId, 'newer', [
    ['r2', 'A'],
    ['r4', 'B'],
  ]);
  // Merged over both datasets, r1 and r2 belong to A and r4 to B. Adding up the datasets instead
  // would count r2 twice and give A three.
  expect((await loadBatchDetail(profileId, 'older')).entitySizes).toEqual({ A: 2, B: 1 });
  // The newer dataset is read first, so r2 is found before r1. Passing r1 as the wanted order puts
  // it in front again.
  expect(await loadEntityRecords(profileId, ['A'], ['r1'])).toEqual({
    A: [record('r1', 'older'), record('r2', 'newer')],
  });
});

it('reads a long list of entities in parts, whatever the ids look like', async () => {
  // Quotes, brackets and a backslash within the ids would mislead a reader that cuts the text at
  // such characters without minding strings. None of the ids is a plain integer, which an object
  // would move to the front, so the order can be compared as well.
  const entities = Array.from({ length: 5_000 }, (_, n): [string, string] => [`${n}"},{\\`, `é${n}],[`]);
  entities.push(['__proto__', 'constructor']);
  await writeReconciled(profileId, 'older', entities);
  expect([...(await readReconciledMap(profileId, 'older'))!]).toEqual(entities);
});

it('groups a dataset again whose file was damaged, and counts how often', async () => {
  const index = new EntityIndex(profileId);
  index.registerBatchRecords('older', ['r1', 'r2', 'r3']);
  // The engine's events don't mention r2, so it has no entity and is missing from the projection
  // below.
  const records = ['r1', 'r3'].map((id) => ({ id, entityID: 'A' }));
  await index.seed([{ timestamp: '2026-12-30T04:29:04Z', records }]);
  const projections = new Projections(index);
  writeFileSync(reconciledFile('older'), '{"generation":');
  await projections.project(['older', 'unsaved']);
  await projections.project(['older']);
  expect(await readProjection(profileId, 'unsaved')).toBeNull();
  expect(await readProjection(profileId, 'older')).toEqual({
    entities: [{ id: 'A', records: [record('r1', 'older'), record('r3', 'older')] }],
    recordToEntity: { r1: 'A', r3: 'A' },
    entityIds: ['A'],
  });
  expect(persistence.listBatches(profileId)[1]).toMatchObject({ currentRecords: 2, duplicateGroups: 1, singletons: 0 });
  // The damaged file counts as generation 0, so the two projections of "older" bring it to 2.
  expect(await import(reconciledFile('older'), { with: { type: 'json' } })).toMatchObject({
    default: { generation: 2 },
  });
});

it('knows on a full disk, too, that a cut-off import has all its records, and writes that later', async ({
  onTestFinished,
}) => {
  // Only `setTimeout` is faked: the wait for the next attempt can be skipped while file access
  // goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const settingsFile = join(appDataDir, `${STORE_NAME}.json`);
  const files = [settingsFile, reconciledFile('older')];
  const freeDisk = () => {
    for (const file of files) rmSync(file, { recursive: true, force: true });
  };
  // Runs after a failure, too. Directories left in place of the files would make the writes of
  // later tests fail.
  onTestFinished(() => {
    vi.useRealTimers();
    freeDisk();
  });
  const begun = { id: 'older', profileId, totalRecords: 3, recordsAdded: 0, recordsFailed: 0 };
  persistence.saveBatch({ ...begun, importState: 'cut-off' } as BatchHistoryEntry);
  const index = new EntityIndex(profileId);
  index.registerBatchRecords('older', ['r1', 'r2', 'r3']);
  const entities = { r1: 'A', r2: 'A', r3: 'B' };
  const records = Object.entries(entities).map(([id, entityID]) => ({ id, entityID }));
  await index.seed([{ timestamp: '2026-12-30T04:29:04Z', records }]);
  // Earlier tests may have left these files, and `mkdirSync` throws where something exists.
  freeDisk();
  // They stand where the files have to be, as a full disk would.
  for (const file of files) mkdirSync(file);
  expect([...(await new Projections(index).project(['older'])).keys()]).toEqual(['older']);
  // A holds r1 and r2, B only r3: one group and one singleton. `importState` is absent, since the
  // import no longer counts as cut off.
  const whole = { ...begun, recordsAdded: 3, currentRecords: 3, duplicateGroups: 1, singletons: 1 };
  expect(persistence.listBatches(profileId)[1]).toEqual(whole);

  // Listens only from here on, so that the one expected message is that of the later write.
  const tellPages = vi.fn();
  broadcastTo(() => [{ send: tellPages }]);
  freeDisk();
  await vi.advanceTimersByTimeAsync(TRY_AGAIN_MS);
  await vi.waitFor(() => expect(JSON.parse(readFileSync(settingsFile, 'utf8')).batches[profileId][1]).toEqual(whole));
  expect(await readReconciledMap(profileId, 'older')).toEqual(new Map(Object.entries(entities)));
  expect(tellPages.mock.calls).toEqual([[expect.any(String), { batchesChanged: true }]]);
});

it('shows all that an import has brought as soon as it may be written again, also when nothing follows', async ({
  onTestFinished,
}) => {
  // With `performance` faked as well, time measured by it moves only as the test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  const tellPages = vi.fn();
  broadcastTo(() => [{ send: tellPages }]);
  onTestFinished(() => void vi.useRealTimers());
  persistence.saveBatch({ id: 'older', profileId, totalRecords: 3, importState: 'running' } as BatchHistoryEntry);
  const index = new EntityIndex(profileId);
  index.registerBatchRecords('older', ['r1', 'r2', 'r3']);
  const projections = new Projections(index);
  for (const ids of [['r1'], ['r1', 'r2', 'r3']]) {
    const records = ids.map((id) => ({ id, entityID: 'A' }));
    await index.seed([{ timestamp: '2026-12-30T04:29:04Z', records }]);
    await vi.advanceTimersByTimeAsync(200);
    await projections.project(['older']);
  }
  // The second projection came too soon after the first to be written, so the file still has only
  // r1.
  expect((await readReconciledMap(profileId, 'older'))?.size).toBe(1);
  // Nothing is projected any more: the passing of time alone has to bring the other two records
  // into the file.
  await vi.advanceTimersByTimeAsync(2_000);
  await vi.waitFor(() => expect(tellPages).toHaveBeenCalled());
  expect((await readReconciledMap(profileId, 'older'))?.size).toBe(3);
});
