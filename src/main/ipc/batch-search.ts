/*
 * Connects the page to the batch search service and adds what needs the desktop: a save dialog and
 * progress sent to the windows. Later calls name a run by its runId.
 */
import { batchSearchExportName } from '../../shared/export-filenames.ts';
import type { BatchSearchSave } from '../../shared/ipc-contracts/screening.ts';
import { broadcast } from '../broadcast.ts';
import { desktop } from '../desktop.ts';
import { rememberFile, startPath } from '../dialog-folder.ts';
import { t } from '../i18n.ts';
import {
  batchSearchTextForPage,
  cancelBatchSearch,
  discardBatchSearch,
  getBatchSearchResult,
  getBatchSearchRows,
  planBatchSearch,
  preflightBatchSearchRequest,
  runBatchSearch,
  writeBatchSearch,
} from '../services/batch-search/batch-search.ts';
import type { Registry } from './registry.ts';

async function save({ runId, format }: BatchSearchSave): Promise<string | null> {
  // The return value is dropped. If this lookup throws, the save fails before a dialog opens.
  getBatchSearchResult(runId);
  const path = await desktop().dialogs.save({
    title: t('main.dialog.saveBatchSearch'),
    startPath: await startPath(batchSearchExportName(format)),
    filters: [{ name: format.toUpperCase(), extensions: [format] }],
  });
  // No path was chosen: nothing is written and the remembered folder stays as it was.
  if (path === null) return null;
  rememberFile(path);
  await writeBatchSearch(path, runId, { format });
  return path;
}

export function registerBatchSearchHandlers({ handle }: Registry): void {
  handle('batchSearch.plan', planBatchSearch);
  handle('batchSearch.preflight', preflightBatchSearchRequest);
  // Progress is broadcast to the open windows, not only to the page that started the run.
  handle('batchSearch.start', (request) =>
    runBatchSearch(request, { onProgress: (progress) => broadcast('batchSearch.onProgress', progress) }),
  );
  handle('batchSearch.cancel', (runId) => {
    cancelBatchSearch(runId);
    return null;
  });
  handle('batchSearch.rows', getBatchSearchRows);
  handle('batchSearch.csv', (runId) => batchSearchTextForPage(runId, { format: 'csv' }));
  handle('batchSearch.save', save);
  handle('batchSearch.discard', async (runId) => {
    // Awaited, so null is answered only once the discard has finished, and a failure rejects the
    // call.
    await discardBatchSearch(runId);
    return null;
  });
}
