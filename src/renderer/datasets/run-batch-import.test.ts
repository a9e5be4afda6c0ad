/*
 * Runs whole imports against a fake engine and a stubbed `window.vandrel`, and checks what they
 * leave behind. `importPeople` starts a run without awaiting it and hands out two growing lists:
 * what was saved and what progress was shown. Each test picks how the engine answers submissions
 * and status queries, then reads the last save to see how the dataset would be listed after a
 * failure.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BatchSave } from '../../shared/ipc-contracts/batches.ts';
import type { FailedRow } from '../../shared/ipc-contracts/common.ts';
import { type BulkEngine, EngineGoneError } from '../connection/bulk-engine.ts';
import { startTranslations } from '../lib/i18n.ts';
import { type BatchImportProgress, runBatchImport } from './run-batch-import.ts';

// The tests compare errors with their English texts.
beforeEach(() => startTranslations('en'));
afterEach(() => vi.unstubAllGlobals());

/**
 * The ids differ, so no record replaces another and each one counts.
 */
const people = (count: number) => Array.from({ length: count }, (_, n) => ({ id: `r${n}`, firstName: `Ada ${n}` }));

/** Imports a file of so many rows into the profile "p" of an engine that answers so, and gives what was saved of it. */
function importPeople(
  count: number,
  ask: (query: string) => Promise<unknown>,
  { connected = 'p', firstBroken = [] as FailedRow[] } = {},
) {
  const saved: BatchSave[] = [];
  // Each report is a copy of the progress, so earlier ones don't change later.
  const shown: BatchImportProgress[] = [];
  const parsed = { records: people(count), places: [], firstBroken, brokenRows: firstBroken.length, moreRecords: 0 };
  // With no profiles listed, the used capacity is 0 and nothing is skipped for want of room.
  vi.stubGlobal('window', {
    vandrel: {
      fs: { parseRecords: async () => parsed },
      profiles: { list: async () => [], activeId: async () => connected },
      runtime: { status: async () => ({ status: 'starting', profileId: connected }) },
      analytics: { track: async () => {} },
      batches: {
        reserve: async () => {},
        save: async (save: BatchSave) => void saved.push(save),
        project: async () => null,
      },
      profileStats: { patch: async () => {} },
      recentEntity: { get: async () => [] },
    },
  });
  const run = runBatchImport({
    sourceFilePath: '/people.csv',
    fileName: 'people.csv',
    columnMapping: {},
    engine: { ask, close() {} } as unknown as BulkEngine,
    profileId: 'p',
    useCaseId: 'person',
    onProgress: (progress) => void shown.push(progress),
  });
  return { run, saved, shown };
}

it('ends at the first record that finds the disk full, and keeps what had arrived as a dataset that was cut off', async () => {
  let sent = 0;
  const { run, saved, shown } = importPeople(1_000, async () => {
    sent++;
    // There is room again for those that come later.
    if (sent === 100) throw new Error("the records can't be stored: the disk is full");
    // Without a normalized record in the answer, the import keeps the one that it sent.
    return { submit: { recordsAdded: 1, records: [] } };
  });
  await expect(run).rejects.toThrow('The disk is full. Free some space and try again.');
  const { entry } = saved.at(-1)!;
  expect(entry).toMatchObject({ importState: 'cut-off', totalRecords: 1_000, recordsFailed: 0 });
  // All requests but the 100th were answered, also those under way when it failed. That one ends
  // the run and isn't counted as failed.
  expect(entry.recordsAdded).toBe(sent - 1);
  expect(sent).toBeLessThan(200); // besides those that were on their way
  expect(shown.at(-1)).toMatchObject({ isListed: true });
});

it('lists all records of an engine that ended while it joined them, and waits for it until another profile is active', async () => {
  const { run, saved, shown } = importPeople(
    3,
    async (query) => {
      // Submissions succeed; only the wait for joining finds the engine gone, so nothing is lost
      // and the dataset isn't cut off.
      if (query.includes('AssemblyStatus')) throw new EngineGoneError('The connection to the engine was lost.');
      return { submit: { recordsAdded: 1, records: [] } };
    },
    { connected: 'another' },
  );
  await expect(run).rejects.toThrow('Vandrel stopped before all entities were final. It keeps the records');
  const { entry } = saved.at(-1)!;
  expect(entry).toMatchObject({ totalRecords: 3, recordsAdded: 3, recordsFailed: 0 });
  expect(entry).not.toHaveProperty('importState');
  // The last report comes from the later wait for the engine; it still says so because changes are
  // merged into one progress object.
  expect(shown.at(-1)).toMatchObject({ isListed: true });
});

it('lists all records that an engine joins only when there is room on the disk again', async () => {
  const { run, saved } = importPeople(3, async (query) => {
    // Not an `EngineGoneError`, so the run doesn't wait for another engine but fails with the
    // reason, after listing the records.
    if (query.includes('AssemblyStatus')) throw new Error("the records can't be stored: database or disk is full");
    return { submit: { recordsAdded: 1, records: [] } };
  });
  await expect(run).rejects.toThrow('resolved into entities as soon as there is space again');
  const counts = { totalRecords: 3, currentRecords: 3, recordsAdded: 3 };
  // This program may end before the engine has joined them.
  expect(saved.find(({ records }) => !records)!.entry).toMatchObject({ importState: 'running', ...counts });
  expect(saved.at(-1)!.entry).toMatchObject(counts);
  expect(saved.at(-1)!.entry).not.toHaveProperty('importState');
});

it('knows which rows nobody can read also when the program ends before the import', async () => {
  const firstBroken = [{ place: 2, error: 'not a JSON object' }];
  // The submission never gets an answer, so the run stays where a program that ends early would
  // leave it, and isn't awaited.
  const { saved } = importPeople(1, () => new Promise(() => {}), { firstBroken });
  // An empty list marks the last save of the dataset as begun, before anything is sent.
  await vi.waitFor(() => expect(saved.at(-1)).toMatchObject({ entry: { importState: 'running' }, records: [] }));
  expect(saved.at(-1)!.entry).toMatchObject({ failedRows: firstBroken });
});
