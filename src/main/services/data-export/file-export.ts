import type { DataExportProgress, DataExportResult } from '../../../shared/data-export.ts';
import { datasetsExportName } from '../../../shared/export-filenames.ts';
import type { DataExportRequest } from '../../../shared/ipc-contracts/export.ts';
import { thinned } from '../../../shared/thinned.ts';
import { broadcast } from '../../broadcast.ts';
import { log } from '../../logger.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { DataExportError } from './data-export-error.ts';
import { FilePartSink } from './export-sinks.ts';
import { runDataExport } from './run-data-export.ts';

const PROGRESS_MS = 250;

let running: { runId: string; controller: AbortController } | undefined;

/** Writes the files that the user asked for, one export at a time, and tells the pages how it goes. */
export const startDataExport = finishedBeforeQuit(async (request: DataExportRequest): Promise<DataExportResult> => {
  if (running) throw new DataExportError('already-running');
  const { runId, targetDir, options, baseName = datasetsExportName(options.format) } = request;
  const controller = new AbortController();
  running = { runId, controller };
  const sink = new FilePartSink(targetDir, baseName, options.recordsPerFile);
  const tell = (phase: DataExportProgress['phase'], progress: Partial<DataExportProgress> = {}) =>
    broadcast('dataExport.onProgress', {
      runId,
      phase,
      recordsWritten: 0,
      totalRecords: null,
      files: [...sink.files],
      currentFile: null,
      ...progress,
    });
  try {
    tell('preparing');
    const result = await runDataExport(request, sink, {
      signal: controller.signal,
      onState: (queryState) => tell('preparing', { queryState }),
      onProgress: thinned(PROGRESS_MS, (progress) => tell('writing', { ...progress, currentFile: sink.currentFile })),
    });
    const { recordsWritten } = result;
    tell('done', { recordsWritten, totalRecords: recordsWritten });
    return result;
  } catch (error) {
    const code = error instanceof DataExportError ? error.code : 'unknown';
    if (code !== 'canceled') log.error('[data-export] run failed:', error);
    tell(code === 'canceled' ? 'canceled' : 'failed', { error: { code, detail: (error as Error).message } });
    throw error;
  } finally {
    running = undefined;
  }
});

/** Cancels the export of this id, or whichever runs. */
export function cancelDataExport(runId = running?.runId): void {
  if (running?.runId === runId) running?.controller.abort();
}
