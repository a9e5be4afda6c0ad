/*
 * Checks that an import's outcome survives a settings file that can't be written. Each test starts
 * from a running import of three records, saved while writing still works, then blocks the file
 * and reports what became of it. The list has to show the news at once, and the first test also
 * waits for the file to catch up.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { appDataDir } from '../app-data-dir.ts';
import { persistence } from '../persistence/index.ts';
import { STORE_NAME } from '../store.ts';
import { readStoredRecords } from '../vandrel/datasets/batch-files.ts';
import { TRY_AGAIN_MS } from '../vandrel/shared-run.ts';
import { giveUpImports, saveBatch } from './batches.ts';

const settingsFile = join(appDataDir, `${STORE_NAME}.json`);
/**
 * Nothing here creates it, so `saveBatch` can't stat it and keeps the entry's `fileSize` of 0.
 */
const sourceFilePath = join(appDataDir, 'people.csv');
const begun: BatchHistoryEntry = {
  id: 'b',
  profileId: 'p',
  useCaseId: 'person',
  importState: 'running',
  fileName: 'people.csv',
  fileExtension: '.csv',
  fileSize: 0,
  columnMapping: {},
  startedAt: 1,
  completedAt: 1,
  totalRecords: 3,
  currentRecords: 0,
  recordsAdded: 0,
  recordsFailed: 0,
  duplicateGroups: 0,
  singletons: 0,
};
/**
 * Without `importState` the import counts as over, so saving this one settles its records.
 */
const { importState: _, ...ended } = { ...begun, currentRecords: 3, recordsAdded: 3 };
const counted = { duplicateGroups: 1, singletons: 1 };
const listed = () => persistence.listBatches('p');

beforeEach(async () => {
  // Only `setTimeout` is faked: the retry waits for the test, while file access runs as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  persistence.saveProfiles([{ id: 'p', name: 'People', useCaseId: 'person' }]);
  persistence.clearBatches('p');
  await saveBatch({ entry: begun, sourceFilePath, records: [{ id: 'r1' }, { id: 'r2' }, { id: 'r3' }] });
  // The entries saved later carry 0 for both group counts, so finding 1 and 1 proves that the
  // listed counts are kept.
  persistence.patchBatchCounts('p', new Map([['b', { ...counted, currentRecords: 3 }]]));
});
afterEach(() => {
  vi.useRealTimers();
  freeDisk();
});

const freeDisk = () => rmSync(settingsFile, { recursive: true, force: true });
/** Stands where the file has to be, as a full disk would. */
function fillDisk() {
  // `mkdirSync` would throw if the file were still there.
  freeDisk();
  mkdirSync(settingsFile);
}

it('says of an import what it has come to also while the disk is full, and saves that as soon as there is room', async () => {
  fillDisk();
  const sent = { ...begun, currentRecords: 3, recordsAdded: 3 };
  await saveBatch({ entry: sent, sourceFilePath });
  expect(listed()).toEqual([{ ...sent, ...counted }]);
  const records = [{ id: 'r1', normalized: { firstName: 'ada' } }, { id: 'r2' }];
  await saveBatch({ entry: ended, sourceFilePath, records });
  expect(listed()).toEqual([{ ...ended, ...counted }]);

  freeDisk();
  await vi.advanceTimersByTimeAsync(TRY_AGAIN_MS);
  // Advancing the clock only starts the retries; their file work ends some time later.
  await vi.waitFor(() => expect(JSON.parse(readFileSync(settingsFile, 'utf8')).batches.p).toEqual(listed()));
  expect(await readStoredRecords('p', 'b')).toEqual(records);
});

it.each([
  ['its engine', () => saveBatch({ entry: { ...begun, importState: 'cut-off' }, sourceFilePath })],
  ['its page', giveUpImports],
])('tells on a full disk, too, that an import was cut off when %s has gone', async (_case, leave) => {
  fillDisk();
  await leave();
  await vi.waitFor(() => expect(listed()).toMatchObject([{ importState: 'cut-off', ...counted }]));
});
