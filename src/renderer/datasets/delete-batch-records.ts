import i18next from 'i18next';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import { pause } from '../../shared/pause.ts';
import type { BulkEngine } from '../connection/bulk-engine.ts';
import { disassembleRecords, SETTLE_GRACE_MS, waitForAssemblyReady } from '../connection/vandrel-graphql.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { engineErrorMessage } from '../lib/ipc-error-message.ts';

export const DELETE_ATTEMPTS = 3;
const LINKING_MS = 30_000;
const IMPORT_POLL_MS = 250;
/** After the first and the second attempt. */
const PAUSES_MS = [500, 1500];

/** A record couldn't be removed. The dataset stays listed, so that its deletion can go on from there. */
export class BatchDeleteError extends Error {
  override readonly name = 'BatchDeleteError';
  /** The record's place in the given list: those before it are gone. */
  readonly failedIndex: number;

  constructor(failedIndex: number, message: string, options?: ErrorOptions) {
    super(message, options);
    this.failedIndex = failedIndex;
  }
}

/** What the engine notes about who removed a record, and why. */
export interface DeletionMeta {
  user: string;
  reason: string;
}

export interface BatchDeletion {
  engine: BulkEngine;
  profileId: string;
  batchId: string;
  recordIds: readonly string[];
  meta: DeletionMeta;
  /** Where an earlier attempt got stuck. */
  startIndex?: number | undefined;
  onProgress?: ((progress: DeletionProgress) => void) | undefined;
}

export interface DeletionProgress {
  recordIndex: number;
  recordTotal: number;
  attempt: number;
}

/** What happens before the first record goes. */
export interface DeletionWait {
  signal?: AbortSignal;
  onWaiting?: () => void;
}

/**
 * Whoever replaces a file may delete the old copy at once, but only a new one that is resolved takes on what reviewers have
 * decided. An import that goes on for longer holds up no deletion.
 */
async function isResolved(
  engine: BulkEngine,
  { profileId, batchId, signal, onWaiting }: DeletionWait & { profileId: string; batchId: string },
): Promise<boolean> {
  const end = performance.now() + LINKING_MS;
  const isImporting = async () =>
    (await vandrelBridge().batches.list(profileId)).some(
      ({ id, importState }) => importState === 'running' && id !== batchId,
    );
  try {
    // Between two of its records, the engine is ready.
    while (performance.now() < end && (await isImporting())) {
      signal?.throwIfAborted();
      onWaiting?.();
      await pause(IMPORT_POLL_MS);
    }
    const onPoll = ({ state }: { state: string }) => {
      signal?.throwIfAborted();
      if (state !== 'READY') onWaiting?.();
    };
    await waitForAssemblyReady(engine, { timeoutMs: Math.max(0, end - performance.now()), onPoll });
    return true;
  } catch {
    signal?.throwIfAborted();
    return false;
  }
}

/**
 * All records of a dataset, as it can't be known which ones the engine still holds: on a full disk, or after an engine has
 * ended, many may wait there to be linked, and those that were left would come back as direct submissions.
 */
export async function loadBatchRecordIDs(
  engine: BulkEngine,
  profileId: string,
  entry: Pick<BatchHistoryEntry, 'id' | 'fileName' | 'importState'>,
  userName?: string,
  wait: DeletionWait = {},
): Promise<{ recordIds: string[]; meta: DeletionMeta }> {
  const isReady = await isResolved(engine, { profileId, batchId: entry.id, ...wait });
  const arrived = entry.importState && isReady ? await loadArrived(profileId, entry.id) : null;
  const recordIds = arrived ?? (await vandrelBridge().batches.loadDetail(profileId, entry.id)).recordIds;
  return {
    recordIds: recordIds.filter((id) => id !== ''),
    meta: {
      user: userName || 'vandrel-amblet',
      reason: `Deleted via Vandrel Amblet · batch "${entry.fileName || entry.id}"`,
    },
  };
}

/**
 * Most records of an import that was cut off may never have been sent. Null where a full disk lets nobody write down which ones
 * the engine has: deleting them is what makes room.
 */
async function loadArrived(profileId: string, batchId: string): Promise<string[] | null> {
  await pause(SETTLE_GRACE_MS);
  const projection = await vandrelBridge()
    .batches.project(profileId, batchId)
    .catch(() => null);
  return projection && Object.keys(projection.recordToEntity);
}

/** Removes the records one by one, and only then the dataset from the list. */
export async function deleteBatchRecords(deletion: BatchDeletion): Promise<void> {
  const { engine, profileId, batchId, recordIds, meta, startIndex = 0, onProgress } = deletion;
  for (let recordIndex = startIndex; recordIndex < recordIds.length; recordIndex++) {
    const recordId = recordIds[recordIndex];
    if (!recordId) continue;
    try {
      await disassembleOne(engine, recordId, meta, (attempt) =>
        onProgress?.({ recordIndex, recordTotal: recordIds.length, attempt }),
      );
    } catch (error) {
      const message = engineErrorMessage(error) || i18next.t('batch.datasets.errors.disassemble');
      throw new BatchDeleteError(recordIndex, message, { cause: error });
    }
  }
  await vandrelBridge().batches.remove(profileId, batchId);
}

/** A record that is gone already counts as removed. */
export async function disassembleOne(
  engine: BulkEngine,
  recordId: string,
  meta: DeletionMeta,
  onAttempt?: (attempt: number) => void,
): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    onAttempt?.(attempt);
    try {
      await disassembleRecords(engine, { recordIDs: [recordId], meta });
      return;
    } catch (error) {
      if (attempt === DELETE_ATTEMPTS) throw error;
    }
    await pause(PAUSES_MS[attempt - 1]!);
  }
}
