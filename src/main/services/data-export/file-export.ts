/*
 * Guards the export to files so that one runs at a time, and turns its course into broadcasts.
 * `running` is the shared state: `startDataExport` sets and clears it, and `cancelDataExport`
 * aborts through its controller.
 */
import type { DataExportProgress, DataExportResult } from '../../../shared/data-export.ts';
import { messageOf } from '../../../shared/error-message.ts';
import type { DataExportRequest } from '../../../shared/ipc-contracts/export.ts';
import { broadcast } from '../../broadcast.ts';
import { DataExportError } from '../../data-export-error.ts';
import { log } from '../../logger.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { runDataExport } from './run-data-export.ts';

let running: { runId: string; controller: AbortController } | undefined;

/** Writes the files that the user asked for, one export at a time, and tells the pages how it goes. */
export const startDataExport = finishedBeforeQuit(async (request: DataExportRequest): Promise<DataExportResult> => {
  // This stands before the `try`, so a refused call neither reports a phase nor clears the run in
  // progress.
  if (running) throw new DataExportError('already-running');
  const { runId } = request;
  const controller = new AbortController();
  // No `await` lies between the check and this line, so two calls can't both pass.
  running = { runId, controller };
  const tell = (phase: DataExportProgress['phase'], progress: Partial<DataExportProgress> = {}) =>
    broadcast('dataExport.onProgress', {
      runId,
      phase,
      recordsWritten: 0,
      totalRecords: null,
      files: [],
      currentFile: null,
      ...progress,
    });
  try {
    tell('preparing');
    const result = await runDataExport(request, {
      signal: controller.signal,
      onState: (queryState) => tell('preparing', { queryState }),
      onProgress: (progress) => tell('writing', progress),
    });
    const { recordsWritten, files } = result;
    // What was written now serves as the total, whatever was estimated before.
    tell('done', { recordsWritten, totalRecords: recordsWritten, files });
    return result;
  } catch (error) {
    // Any other error counts as 'unknown' and names no finished files.
    const { code, files } = error instanceof DataExportError ? error : { code: 'unknown' as const, files: [] };
    if (code !== 'canceled') log.error('[data-export] run failed:', error);
    tell(code === 'canceled' ? 'canceled' : 'failed', { files: [...files], error: { code, detail: messageOf(error) } });
    throw error;
  } finally {
    running = undefined;
  }
});

/** Cancels the export of this id, or whichever runs. */
export function cancelDataExport(runId = running?.runId): void {
  // With nothing running and no id given, both sides are undefined and equal, so the second `?.`
  // is needed.
  if (running?.runId === runId) running?.controller.abort();
}
