/*
 * Checks that the stored datasets of imports agree with a real engine through imports, deletions,
 * crashes, damaged files and moved folders. Calls go through the registered IPC handlers, while
 * `submit` and `disassemble` speak to the engine directly, so datasets learn of those changes from
 * the entity stream. That takes time, which is why many expectations poll. `profileId`,
 * `endpointUrl` and `pushed` are shared: each test gets a new profile, and `activate` has to run
 * after every stop of the engine before anything is submitted.
 */
import { once } from 'node:events';
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { broadcastTo } from '../../src/main/broadcast.ts';
import { registerAllIpcHandlers } from '../../src/main/ipc/index.ts';
import { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { persistence } from '../../src/main/persistence/index.ts';
import { giveUpImports } from '../../src/main/services/batches.ts';
import { entityStream } from '../../src/main/vandrel/entity-stream.ts';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { batchDir, batchesDir, defaultDataDir } from '../../src/main/vandrel/profile-dirs.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { recordIndexPath } from '../../src/main/vandrel/record-index-file.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import type { BatchDetail } from '../../src/shared/batch-detail.ts';
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { EntityStreamPayload } from '../../src/shared/entity-events.ts';
import type { BatchHistoryEntry } from '../../src/shared/ipc-contracts/batches.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { DISASSEMBLE_DATASET_STRING, submitMutation } from '../../src/shared/vandrel-documents.ts';
import { bridgeCall } from './bridge-call.ts';
import { runningEngines } from './running-engines.ts';

const registry = new HandlerRegistry();
const call = bridgeCall(registry);
const pushed: EntityStreamPayload[] = [];

let profileId: string;
let endpointUrl: string;

/**
 * Takes the endpoint from the state of this start, since the address of an earlier run need not
 * hold for the next one. Throws the whole state when the engine doesn't get ready, so the cause
 * shows up in the test output.
 */
async function activate(): Promise<void> {
  const state = await call('runtime.activate', profileId);
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  endpointUrl = state.endpointUrl;
}

beforeAll(async () => {
  // What comes without an import is filed by its day, which must not end in the middle of a test.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 12) });
  registerAllIpcHandlers(registry);
  // Plays the part of the page: it collects what is broadcast on the entity stream's channel and
  // ignores other channels.
  broadcastTo(() => [
    {
      send: (event, payload) =>
        event === channelOf('entityStream.onEvent') && pushed.push(payload as EntityStreamPayload),
    },
  ]);
  entityStream.start();
});
beforeEach(async () => {
  // A new profile keeps datasets and records of earlier tests out of the counts.
  ({ id: profileId } = await call('profiles.upsert', { name: 'Datasets', useCaseId: 'person' }));
  await activate();
  pushed.length = 0;
});
afterAll(async () => {
  await vandrelRuntime.shutdown();
  await entityStream.stop();
});

/** Records whose ids begin with the same letter tell of one person. */
const person = (id: string, letter = id[0]!) =>
  toRecordInput(
    { id, firstName: 'Anna', lastName: `Berg${letter.repeat(4)}`, email: `${letter}@example.org`, city: 'Ulm' },
    'person',
  );
/**
 * Sends one request per id, all at once, so the engine may take the records in any order.
 */
const submit = (...ids: string[]) =>
  Promise.all(
    ids.map((id) => httpQueryCore(endpointUrl, submitMutation('person'), { input: { records: [person(id)] } })),
  );
const disassemble = (...recordIDs: string[]) =>
  httpQueryCore(endpointUrl, DISASSEMBLE_DATASET_STRING, { input: { recordIDs } });

const entryOf = (id: string, more: Partial<BatchHistoryEntry> = {}): BatchHistoryEntry => ({
  id,
  profileId,
  useCaseId: 'person',
  fileName: 'people.csv',
  fileExtension: '.csv',
  fileSize: 7,
  columnMapping: {},
  startedAt: 1,
  completedAt: 2,
  totalRecords: 0,
  recordsAdded: 0,
  recordsFailed: 0,
  duplicateGroups: 0,
  singletons: 0,
  ...more,
});

/**
 * Reads the stored counts without a handler, in the order in which datasets are listed. Each row
 * holds current records, duplicate groups and singletons.
 */
const counts = () =>
  persistence
    .listBatches(profileId)
    .map(({ currentRecords, duplicateGroups, singletons }) => [currentRecords, duplicateGroups, singletons]);

const sourceFilePath = join(appDataDir, 'people.csv');

/**
 * Does the steps of an import in their order. The ids are reserved before the engine hears of
 * them, because records that belong to no import are filed under their day instead. Saving in two
 * parts, the first marked with `hasMore`, covers imports that are too long for one call. At least
 * one id is needed.
 */
async function importRecords(batchId: string, ...ids: string[]): Promise<void> {
  await call('batches.reserve', profileId, batchId, ids);
  await submit(...ids);
  const entry = entryOf(batchId, { totalRecords: ids.length });
  const [first, ...others] = ids.map((id) => person(id));
  await call('batches.save', { entry, sourceFilePath, records: [first!], hasMore: true });
  await call('batches.save', { entry, sourceFilePath, records: others });
}

it('keeps imported datasets current, also two with the same records', async () => {
  // These are 6 bytes. The entry claims 7, so the listed size must have been measured on the file
  // itself.
  writeFileSync(sourceFilePath, 'id\na1\n');
  await importRecords('older', 'a1', 'a2', 'b1', 'c1');
  await importRecords('newer', 'c1', 'b1', 'b2');
  expect((await call('batches.list', profileId)).map(({ id, fileSize }: BatchHistoryEntry) => [id, fileSize])).toEqual([
    ['newer', 6],
    ['older', 6],
  ]);
  await expect.poll(async () => (await call('batches.project', profileId, 'older'))?.entityIds.length).toBe(3);
  await call('batches.project', profileId, 'newer');
  // The newer dataset holds c1 alone and b1 with b2: 3 records, 1 group, 1 singleton. The older
  // one holds a1 with a2, and b1 and c1 alone: 4, 1 and 2. There b1 counts as a singleton although
  // its entity also has b2, which came with the other import.
  expect(counts()).toEqual([
    [3, 1, 1],
    [4, 1, 2],
  ]);

  const a = (await entityByRecordId(endpointUrl, 'a1'))!.id;
  const b = (await entityByRecordId(endpointUrl, 'b1'))!.id;
  const detail: BatchDetail = await call('batches.loadDetail', profileId, 'older');
  expect(detail.entry).toMatchObject({ duplicateGroups: 1, singletons: 2, currentRecords: 4 });
  expect(detail.entities[0]).toEqual({ id: a, records: [person('a1'), person('a2')] });
  // Sizes count the whole entity, whichever import its records came with, so b has 2 here although
  // this dataset holds only b1. The overlap index below counts per dataset instead: 1 for the
  // older, 2 for the newer.
  expect([detail.entitySizes[a], detail.entitySizes[b]]).toEqual([2, 2]);
  expect(await call('batches.loadOverlapIndex', profileId)).toMatchObject({
    older: { [a]: 2, [b]: 1 },
    newer: { [b]: 2 },
  });
  // An entity id that nobody knows is left out of the answer and doesn't make the call fail.
  expect(await call('batches.loadEntityRecords', profileId, [b, 'unknown'])).toEqual({
    [b]: [person('b1'), person('b2')],
  });

  // Emptied so that the poll below can only be met by events that follow the deletion.
  pushed.length = 0;
  await disassemble('b1');
  // A page that reads the datasets when it hears of the event finds them as they are after it.
  await expect.poll(() => JSON.stringify(pushed)).toContain('"obsoleteRecordIDs":["b1"]');
  // Both datasets held b1, so both lose a record. In the newer one b2 is left alone and its group
  // is gone; in the older one only a singleton goes.
  expect(counts()).toEqual([
    [2, 0, 2],
    [3, 1, 1],
  ]);
  expect((await call('batches.loadDetail', profileId, 'older')).records).toHaveLength(3);

  pushed.length = 0;
  await call('batches.remove', profileId, 'older');
  expect(pushed).toContainEqual({ batchesChanged: true });
  expect(existsSync(batchDir(profileId, 'older'))).toBe(false);
  await expect(call('batches.loadDetail', profileId, 'older')).rejects.toThrow(
    `Batch older not found in profile ${profileId}.`,
  );
  await call('batches.clear', profileId);
  expect(await call('batches.list', profileId)).toEqual([]);
});

it('exports all that an import has brought as soon as it has ended', async () => {
  const ids = ['a1', 'b1', 'c1', 'd1'];
  const counted = { totalRecords: ids.length, currentRecords: ids.length };
  const save = (more: Partial<BatchHistoryEntry>) =>
    call('batches.save', { entry: entryOf('new', more), sourceFilePath, records: ids.map((id) => person(id)) });
  await call('batches.reserve', profileId, 'new', ids);
  await save({ ...counted, importState: 'running' });
  // Those after the first ones are written later: all that an import has brought is written each time.
  await submit('a1');
  // The header line is taken off, so this is the number of exported records.
  const exported = async () => (await call('batches.exportAll', profileId)).trimEnd().split('\n').length - 1;
  await expect.poll(exported).toBe(1);
  await submit('b1', 'c1', 'd1');
  await expect.poll(async () => (await call('batches.list', profileId))[0]).toMatchObject(counted);
  await save(counted);
  // Not polled on purpose: once the final save has returned, the export has to be complete.
  expect(await exported()).toBe(ids.length);
});

it('files records that came without an import by their day, and keeps an import whose file is gone', async () => {
  // There is no source file to measure, so the size of 7 from the entry is kept, as the last check
  // of this test shows.
  await call('batches.save', { entry: entryOf('kept'), sourceFilePath: join(appDataDir, 'gone.csv') });
  await submit('a1', 'a2', 'b1');
  const direct = () => persistence.listBatches(profileId).find(({ kind }) => kind === 'direct');
  await expect.poll(direct).toMatchObject({ totalRecords: 3, currentRecords: 3, duplicateGroups: 1 });
  await expect.poll(() => pushed).toContainEqual({ batchesChanged: true });
  const first = direct()!;
  expect(first.fileName).toBe('Direct submissions — 2026-03-03');

  await disassemble('a1');
  await submit('c1');
  // Four records have come in all, and that total doesn't shrink when a1 is deleted. Of the
  // present three, a2 has lost its partner, so no group remains and all are singletons. Spreading
  // `first` proves that the same dataset went on growing and no second one was begun.
  await expect.poll(direct).toMatchObject({
    ...first,
    totalRecords: 4,
    recordsAdded: 4,
    currentRecords: 3,
    duplicateGroups: 0,
    singletons: 3,
    completedAt: expect.any(Number),
  });
  const { records }: BatchDetail = await call('batches.loadDetail', profileId, first.id);
  expect(records.map(({ id }) => id).sort()).toEqual(['a2', 'b1', 'c1']);
  expect(records[0]).toMatchObject({ firstName: 'Anna', address: { city: 'Ulm' }, normalized: { firstName: 'anna' } });
  expect(persistence.getProfileStats(profileId).records).toBe(4);
  expect(persistence.listBatches(profileId).map(({ fileSize }) => fileSize)).toEqual([0, 7]);
});

it('lists the records of an import that was cut off, and of a folder that another profile filled', async () => {
  // Reserved but never saved, which is how an import looks when it is cut off. After the restart
  // its two records are listed together with c1, which was never reserved.
  await call('batches.reserve', profileId, 'cut-off', ['a1', 'b1']);
  await submit('a1', 'b1', 'c1');
  const isListed = () =>
    expect
      .poll(() => persistence.listBatches(profileId))
      .toMatchObject([{ kind: 'direct', totalRecords: 3, currentRecords: 3 }]);
  await call('runtime.deactivate');
  await activate();
  await isListed();

  // The engine is stopped before its database is copied, so that nothing writes to the file
  // meanwhile.
  await call('runtime.deactivate');
  const dataDir = join(appDataDir, 'moved');
  mkdirSync(dataDir);
  copyFileSync(join(defaultDataDir(profileId), 'engine.db'), join(dataDir, 'engine.db'));
  // `isListed` reads `profileId` when it is called, so from here on it looks at the new profile,
  // which has no datasets of its own.
  ({ id: profileId } = await call('profiles.upsert', { name: 'Moved', useCaseId: 'person', dataDir }));
  await activate();
  await isListed();
});

it('lists the records of an import that could not be saved, or whose page has left, while the engine runs', async () => {
  const listed = () => persistence.listBatches(profileId).map(({ kind, totalRecords }) => [kind, totalRecords]);
  // Stands where the folder of all datasets has to be, as a full disk would.
  const obstacle = batchesDir(profileId);
  // A file where a folder is needed makes each attempt to save fail, while the engine already has
  // the records.
  writeFileSync(obstacle, '');
  await expect(importRecords('unsaved', 'a1', 'b1')).rejects.toThrow();
  rmSync(obstacle);
  await expect.poll(listed).toEqual([['direct', 2]]);

  await call('batches.reserve', profileId, 'crashed', ['c1', 'd1', 'e1']);
  await submit('c1', 'd1');
  await expect.poll(() => JSON.stringify(pushed)).toContain('"d1"');
  // Ends the reservation with e1 still to come. The late record must be filed as well: 2 from the
  // unsaved import, 2 from this one and e1 make 5.
  await giveUpImports();
  await submit('e1');
  await expect.poll(listed).toEqual([['direct', 5]]);

  pushed.length = 0;
  await call('batches.reserve', profileId, 'saved', ['f1', 'f2']);
  await submit('f1', 'f2');
  await expect.poll(() => JSON.stringify(pushed)).toContain('"f2"');
  await call('batches.save', { entry: entryOf('saved'), sourceFilePath, records: [person('f1'), person('f2')] });
  // Giving up imports must not touch one that has been saved: f1 and f2 are still in their
  // dataset, as one entity.
  await giveUpImports();
  expect((await call('batches.loadDetail', profileId, 'saved')).entities).toHaveLength(1);
});

it('gets the records of a dataset back whose file is lost or damaged', async () => {
  const fileOf = (id: string, name = 'records.json') => join(batchDir(profileId, id), name);
  // Without its last 20 characters the JSON text is incomplete and can't be parsed.
  const cutShort = (file: string) => writeFileSync(file, readFileSync(file, 'utf8').slice(0, -20));
  await importRecords('lost', 'a1', 'a2', 'b1');
  await importRecords('damaged', 'c1', 'd1');
  await importRecords('unknown', 'e1', 'f1');
  for (const id of ['lost', 'damaged', 'unknown']) {
    await expect.poll(async () => (await call('batches.project', profileId, id))?.entityIds.length).toBe(2);
  }
  rmSync(fileOf('lost'));
  await disassemble('a2'); // which its dataset can't be told any more
  await call('runtime.deactivate');
  // Waits for writes still under way, which could otherwise replace the damaged files with whole
  // ones.
  await entityStream.written();
  cutShort(fileOf('damaged'));
  // With both files damaged nothing tells which ids belonged to this dataset, while the one called
  // "damaged" still has its second file to go by.
  for (const name of ['records.json', 'reconciled.json']) cutShort(fileOf('unknown', name));

  await activate();
  const held = async (id: string) => (await call('batches.loadDetail', profileId, id)).records;
  const found = [{ id: 'c1', lastName: 'Bergcccc' }, { id: 'd1' }];
  // Until the records are back the call may fail, which counts as an empty list so that polling
  // goes on.
  await expect.poll(() => held('damaged').catch(() => [])).toMatchObject(found);
  await expect.poll(() => held('lost')).toMatchObject([{ id: 'a1' }, { id: 'b1' }]);
  // Nobody knows any more which records the last one held.
  const listed = () =>
    persistence.listBatches(profileId).map(({ id, kind, currentRecords }) => [kind ?? id, currentRecords]);
  // The engine still has e1 and f1, but no dataset claims them, so they are filed as direct. The
  // lost dataset gets b1 and a1 back, but not a2, which was deleted while the file was missing.
  const counted = [
    ['direct', 2],
    ['unknown', 0],
    ['damaged', 2],
    ['lost', 2],
  ];
  await expect.poll(listed).toEqual(counted);
  expect(await held('unknown')).toEqual([]);
});

it('shows what the engine holds after its folder was changed, and removes both folders with the profile', async () => {
  // Only the parent folders are made here; the chosen folders themselves don't exist until an
  // engine is started in them.
  const folders = ['former', 'present'].map((name) => join(mkdtempSync(join(appDataDir, 'chosen-')), name));
  const { id, ...profile } = persistence.listProfiles().find(({ id }) => id === profileId)!;
  const moveTo = async (dataDir: string) => {
    await call('profiles.apply', { id, ...profile, dataDir });
    await activate();
  };
  await moveTo(folders[0]!);
  await importRecords('moved', 'a1', 'a2', 'b1');
  await expect.poll(async () => (await call('batches.project', profileId, 'moved'))?.entityIds.length).toBe(2);
  await moveTo(folders[1]!);
  // The new folder starts with an empty engine. The dataset stays listed, but holds nothing that
  // this engine knows.
  await expect.poll(counts).toEqual([[0, 0, 0]]);
  expect((await call('batches.loadDetail', profileId, 'moved')).records).toEqual([]);

  expect(folders.map(existsSync)).toEqual([true, true]);
  // An import that its end surprises saves what the engine took.
  const removal = call('profiles.remove', profileId);
  // One save is sent while the removal is under way and the other after it has ended. Neither may
  // bring a folder or a dataset back.
  const saves = ['during', 'after'].map(async (batchId) => {
    if (batchId === 'after') await removal;
    await call('batches.save', { entry: entryOf(batchId), sourceFilePath, records: [person('a1')] });
  });
  const stats = removal.then(() => call('profileStats.patch', profileId, 1));
  // Calls for a profile that is going away may be refused, so only the state they leave behind is
  // checked.
  await Promise.allSettled([removal, stats, ...saves]);
  expect([...folders, defaultDataDir(profileId)].filter(existsSync)).toEqual([]);
  expect([persistence.listBatches(profileId), persistence.getProfileStats(profileId).records]).toEqual([[], 0]);
});

it('agrees with the engine again after a crash, and without its index', async () => {
  // The letter repeats after 26 ids, as in a0, b1, z25, a26, so the 100 records tell of 26 people
  // and many ids share an entity.
  const ids = Array.from({ length: 100 }, (_, n) => `${String.fromCharCode(97 + (n % 26))}${n}`);
  // Compares the index with the engine id by id. A record that the engine doesn't have counts as a
  // disagreement, so two gaps don't pass as equal.
  const agrees = async () => {
    const index = await entityStream.getActiveIndex(profileId);
    const said = await Promise.all(ids.map((id) => entityByRecordId(endpointUrl, id)));
    return said.every((entity, n) => entity && entity.id === index?.lookup(ids[n]!));
  };
  await call('batches.reserve', profileId, 'crashed', ids);
  const submissions = Promise.allSettled(ids.map((id) => submit(id)));
  // Waiting for this one makes sure that the engine is at work when it is killed. Its id isn't
  // reserved, so it ends up in a dataset of its own.
  await submit('zz');
  // Listens before the kill, so that the change can't be missed.
  const died = once(vandrelRuntime, 'change');
  process.kill(runningEngines(profileId)[0]!, 'SIGKILL');
  expect((await died)[0]).toMatchObject({ status: 'failed', message: 'Vandrel exited unexpectedly (code SIGKILL)' });
  await submissions;

  await activate();
  // Sends all ids again, because nobody knows which of them the engine had taken before it died.
  // Those it already had must not be counted twice: the dataset ends with 100.
  await importRecords('crashed', ...ids);
  await expect.poll(agrees).toBe(true);
  await call('batches.project', profileId, 'crashed');

  await call('runtime.deactivate');
  await entityStream.written();
  expect(Object.keys(JSON.parse(readFileSync(recordIndexPath(profileId), 'utf8')))).toEqual(
    expect.arrayContaining(ids),
  );
  // An unfinished index can't be read, so after the next start the ids have to be learned from the
  // engine.
  writeFileSync(recordIndexPath(profileId), '{"a0": [');
  await activate();
  await expect.poll(agrees).toBe(true);
  // Beside it stands the dataset of the record that came without an import.
  expect(persistence.listBatches(profileId)).toContainEqual(
    expect.objectContaining({ id: 'crashed', currentRecords: 100 }),
  );
});

it('deletes nothing for ids that are no folder names', async () => {
  const neighbour = join(batchDir(profileId, 'neighbour'), 'records.json');
  mkdirSync(join(neighbour, '..'), { recursive: true });
  writeFileSync(neighbour, '[]');
  // As part of a path, ".." would lead to the folder above and "a/b" to a nested one. The ids are
  // tried both as a dataset and as a profile.
  for (const id of ['..', '.', '', 'a/b']) {
    await expect(call('batches.save', { entry: entryOf(id), sourceFilePath })).rejects.toThrow();
    await expect(call('batches.remove', profileId, id)).rejects.toThrow();
    await expect(call('batches.remove', id, 'neighbour')).rejects.toThrow();
    await expect(call('batches.clear', id)).rejects.toThrow();
  }
  expect(existsSync(neighbour)).toBe(true);
});
