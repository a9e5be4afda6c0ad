import { afterEach, expect, it, vi } from 'vitest';
import type { BatchSave } from '../../shared/ipc-contracts/batches.ts';
import type { BulkEngine } from '../connection/bulk-engine.ts';
import { startTranslations } from '../lib/i18n.ts';
import { type BatchImportProgress, runBatchImport } from './run-batch-import.ts';

afterEach(() => vi.unstubAllGlobals());

it('ends at the first record that finds the disk full, and keeps what had arrived as a dataset that was cut off', async () => {
  await startTranslations('en');
  const records = Array.from({ length: 1_000 }, (_, n) => ({ id: `r${n}`, firstName: `Ada ${n}` }));
  const saved: BatchSave[] = [];
  vi.stubGlobal('window', {
    vandrel: {
      fs: { parseRecords: async () => ({ records, places: [], firstBroken: [], brokenRows: 0, moreRecords: 0 }) },
      profiles: { list: async () => [] },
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
  let sent = 0;
  const ask = async () => {
    sent++;
    // There is room again for those that come later.
    if (sent === 100) throw new Error("the records can't be stored: the disk is full");
    return { submit: { recordsAdded: 1, records: [] } };
  };
  const shown: BatchImportProgress[] = [];
  const file = { sourceFilePath: '/people.csv', fileName: 'people.csv', columnMapping: {} };
  const engine = { ask, close() {} } as unknown as BulkEngine;
  const onProgress = (progress: BatchImportProgress) => void shown.push(progress);
  const run = runBatchImport({ ...file, engine, profileId: 'p', useCaseId: 'person', onProgress });

  await expect(run).rejects.toThrow('The disk is full. Free some space and try again.');
  const { entry } = saved.at(-1)!;
  expect(entry).toMatchObject({ importState: 'cut-off', totalRecords: 1_000, recordsFailed: 0 });
  expect(entry.recordsAdded).toBe(sent - 1);
  expect(sent).toBeLessThan(200); // besides those that were on their way
  expect(shown.at(-1)).toMatchObject({ isListed: true });
});
