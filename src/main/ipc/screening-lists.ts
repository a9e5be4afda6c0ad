/*
 * Binds each screening list channel to the function that answers it. Where a service takes the
 * whole payload it is handed over directly; where it takes separate arguments, a small arrow
 * unpacks the payload into them in order. The retention setting goes straight to persistence. A
 * run has two ways back: its result answers the call, while its progress is broadcast.
 */
import { broadcast } from '../broadcast.ts';
import { persistence } from '../persistence/index.ts';
import { findScreeningListForFile } from '../services/screening-lists/find-list.ts';
import { getScreeningRunDiff, openScreeningListRun, runScreeningList } from '../services/screening-lists/list-runs.ts';
import {
  createScreeningList,
  deleteScreeningList,
  getScreeningList,
  listScreeningLists,
  previewScreeningListUpdate,
  renameScreeningList,
  setScreeningListKey,
  setScreeningListPermanent,
  updateScreeningList,
} from '../services/screening-lists/screening-lists.ts';
import type { Registry } from './registry.ts';

export function registerScreeningListHandlers({ handle }: Registry): void {
  handle('screeningLists.list', listScreeningLists);
  handle('screeningLists.get', getScreeningList);
  handle('screeningLists.create', createScreeningList);
  handle('screeningLists.previewUpdate', ({ listId, filePath }) => previewScreeningListUpdate(listId, filePath));
  handle('screeningLists.update', ({ listId, filePath }) => updateScreeningList(listId, filePath));
  handle('screeningLists.rename', ({ listId, name }) => renameScreeningList(listId, name));
  handle('screeningLists.setPermanent', ({ listId, permanent }) => setScreeningListPermanent(listId, permanent));
  handle('screeningLists.setKey', ({ listId, keyColumn }) => setScreeningListKey(listId, keyColumn));
  handle('screeningLists.getRetention', persistence.getScreeningRetentionDays);
  handle('screeningLists.setRetention', persistence.setScreeningRetentionDays);
  // The payload here is the bare id, not an object as in the channels above. Waiting for the
  // deletion lets its failure reject the call; null is answered only after it succeeded.
  handle('screeningLists.remove', async (listId) => {
    await deleteScreeningList(listId);
    return null;
  });
  // Progress goes out on the batch search's channel, so whatever listens there hears list runs as
  // well.
  handle('screeningLists.run', ({ listId, runId }) =>
    runScreeningList(listId, runId, { onProgress: (progress) => broadcast('batchSearch.onProgress', progress) }),
  );
  handle('screeningLists.openRun', ({ listId, runId }) => openScreeningListRun(listId, runId));
  handle('screeningLists.runDiff', getScreeningRunDiff);
  handle('screeningLists.findForFile', findScreeningListForFile);
}
