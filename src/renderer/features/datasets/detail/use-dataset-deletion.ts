/*
 * Drives the removal of a dataset as a small state machine that a view can draw. Removing it with
 * its records first loads their ids and then deletes them from a start index on; removing just the
 * entry is a single call over the bridge. The loaded ids stay in a ref after a failure, so that
 * the next call for the same entry goes on instead of starting over. Both ways end in a reset
 * followed by the caller's callback, or in the error state.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { thinned } from '../../../../shared/thinned.ts';
import { useBulkWork } from '../../../connection/use-bulk-work.ts';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import {
  BatchDeleteError,
  type DeletionProgress,
  deleteBatchRecords,
  loadBatchRecordIDs,
} from '../../../datasets/delete-batch-records.ts';
import { seedFromOtherDatasets } from '../../../datasets/seed-recent-entities.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { track } from '../../../lib/track.ts';
import { isEntityBusy } from '../../../review/refusals.ts';

export type DatasetDeletion =
  | { at: 'idle' }
  | { at: 'loading-detail' }
  /** For an import: nothing is deleted yet. */
  | { at: 'waiting' }
  | ({ at: 'running' } & DeletionProgress)
  /** Without `recordTotal` it was no record that failed. */
  | { at: 'error'; failedIndex: number; recordTotal?: number; message: string };

type Records = Awaited<ReturnType<typeof loadBatchRecordIDs>>;

const PROGRESS_MS = 100;

/** Removes a dataset with its records; after a failure it can go on from the record that failed. */
export function useDatasetDeletion(profileId: string, onDeleted: () => void) {
  const { t } = useTranslation();
  const { activeProfile } = useVandrel();
  const bulkWork = useBulkWork();
  const [state, setState] = useState<DatasetDeletion>({ at: 'idle' });
  // The entry's id is kept with the ids of its records, so that one dataset is never resumed with
  // the records of another.
  const loaded = useRef<{ entryId: string; records: Records } | null>(null);
  const waiting = useRef<AbortController | null>(null);

  // The signal reaches only the loading of the ids; deleteBatchRecords isn't given one, so a
  // deletion that is already running goes on.
  const reset = () => {
    waiting.current?.abort();
    loaded.current = null;
    setState({ at: 'idle' });
  };
  const fail = (error: unknown, fallback: string, recordTotal?: number) => {
    console.error('[batches] could not delete the dataset', error);
    const stated = ipcErrorMessage(error) || t(fallback);
    // Only a BatchDeleteError tells at which record it stopped. After any other error the next try
    // starts at 0.
    if (!(error instanceof BatchDeleteError)) return setState({ at: 'error', failedIndex: 0, message: stated });
    // The case that the Review tab shows holds its entity also while another tab is in front.
    const message = isEntityBusy(error.cause) ? t('batch.datasets.errors.underReview') : stated;
    setState({ at: 'error', failedIndex: error.failedIndex, message, ...(recordTotal && { recordTotal }) });
  };
  const loadRecords = async (entry: BatchHistoryEntry) => {
    setState({ at: 'loading-detail' });
    waiting.current = new AbortController();
    const wait = { signal: waiting.current.signal, onWaiting: () => setState({ at: 'waiting' }) };
    const records = await bulkWork((engine) => loadBatchRecordIDs(engine, profileId, entry, activeProfile?.name, wait));
    // An abort that came while the ids were on their way is raised here, before they are kept:
    // otherwise they would be stored again after a reset.
    wait.signal.throwIfAborted();
    loaded.current = { entryId: entry.id, records };
    return records;
  };

  return {
    state,
    reset,
    async removeRecords(entry: BatchHistoryEntry) {
      track('Dataset Deleted', { scope: 'records' });
      // Only a try that follows a failure reuses the ids: with 100 of them and a failedIndex of
      // 40, the same list is passed on with startIndex 40. In every other state they are loaded
      // anew.
      const known = state.at === 'error' && loaded.current?.entryId === entry.id ? loaded.current.records : undefined;
      const startIndex = known && state.at === 'error' ? state.failedIndex : 0;
      let records: Records;
      try {
        records = known ?? (await loadRecords(entry));
      } catch (error) {
        // reset() has already gone back to idle, so an abort mustn't end as an error.
        if (error instanceof DOMException && error.name === 'AbortError') return;
        return fail(error, 'batch.datasets.errors.loadDetail');
      }
      const tell = (progress: DeletionProgress) => setState({ at: 'running', ...progress });
      const tellSome = thinned(PROGRESS_MS, tell);
      tell({ recordIndex: startIndex, recordTotal: records.recordIds.length, attempt: 1 });
      try {
        await bulkWork((engine) =>
          deleteBatchRecords({
            engine,
            profileId,
            batchId: entry.id,
            ...records,
            startIndex,
            // The first attempt at a record is told through the thinned function, which spares
            // renders; a repeated attempt goes straight to the state.
            onProgress: (progress) => (progress.attempt > 1 ? tell : tellSome)(progress),
          }),
        );
      } catch (error) {
        return fail(error, 'batch.datasets.errors.disassemble', records.recordIds.length);
      }
      // Not awaited: a failure here is only logged, and doesn't hold up onDeleted.
      seedFromOtherDatasets(profileId).catch((error) => {
        console.error('[batches] could not suggest other entities', error);
      });
      reset();
      onDeleted();
    },
    /** Leaves its records in the engine. */
    async removeEntryOnly(entry: BatchHistoryEntry) {
      track('Dataset Deleted', { scope: 'local-only' });
      try {
        await vandrelBridge().batches.remove(profileId, entry.id);
      } catch (error) {
        return fail(error, 'batch.datasets.errors.unknown');
      }
      reset();
      onDeleted();
    },
  };
}
