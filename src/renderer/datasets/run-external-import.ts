import type { ExternalImportProgress, ExternalSubmitResult } from '../../shared/ipc-contracts/external.ts';
import { thinned } from '../../shared/thinned.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { track } from '../lib/track.ts';
import {
  type BatchImportProgress,
  type FileImport,
  failedRowText,
  PROGRESS_MS,
  recordSource,
} from './run-batch-import.ts';

/**
 * Sends a file's records to an external instance, which keeps no list of imports. They go on to it when something else is
 * connected meanwhile.
 */
export async function runExternalImport(job: FileImport, instanceId: string): Promise<ExternalSubmitResult> {
  const { sourceFilePath, columnMapping, fileName, onProgress } = job;
  const { external, fs } = vandrelBridge();
  const importId = crypto.randomUUID();
  const progress = { recordsSkipped: 0, finalizingEtaMinutes: null };
  onProgress?.({ ...progress, phase: 'parsing', totalRecords: 0, recordsAdded: 0, recordsFailed: 0 });
  const { moreRecords: total, brokenRows, firstBroken } = await fs.parseRecords(sourceFilePath, columnMapping, 0);

  // Rows that can't be read have failed before the instance hears of any.
  const withBroken = (counts: Pick<ExternalSubmitResult, 'total' | 'added' | 'failed'>) => ({
    total: counts.total + brokenRows,
    added: counts.added,
    failed: counts.failed + brokenRows,
  });
  const report = (
    { isWaiting = false, ...counts }: Omit<ExternalImportProgress, 'importId'>,
    phase: BatchImportProgress['phase'] = 'submitting',
  ) => {
    const { total, added, failed } = withBroken(counts);
    onProgress?.({
      ...progress,
      phase,
      totalRecords: total,
      recordsAdded: added,
      recordsFailed: failed,
      isWaiting,
    });
  };
  // The file is read once more before the first record goes out, which takes seconds.
  report({ total, added: 0, failed: 0 }, 'parsing');
  track('Data Upload', { useCase: 'external', recordCount: total });

  const reportSome = thinned(PROGRESS_MS, report);
  const stopListening = external.onImportProgress((event) => {
    if (event.importId === importId) (event.isWaiting ? report : reportSome)(event);
  });
  try {
    const result = await external.submit({
      instanceId,
      records: [],
      file: { path: sourceFilePath, columnMapping },
      source: recordSource(fileName),
      importId,
    });
    const firstError = firstBroken[0] ? failedRowText(firstBroken[0]) : result.firstError;
    return { ...result, ...withBroken(result), ...(firstError !== undefined && { firstError }) };
  } finally {
    stopListening();
  }
}
