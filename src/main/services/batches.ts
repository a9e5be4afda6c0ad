import { mkdir, rm, stat } from 'node:fs/promises';
import type { BatchProjection, EntityRecords } from '../../shared/batch-detail.ts';
import type { BatchHistoryEntry, BatchReserve, BatchSave } from '../../shared/ipc-contracts/batches.ts';
import type { WrittenValue } from '../../shared/wire/value-slices.ts';
import { fileReader } from '../file-reader/file-reader.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { finishedBeforeQuit, finishTasks } from '../quit.ts';
import { GatheredRecords, readRecordIds, writeReconciled } from '../vandrel/datasets/batch-files.ts';
import { serialize, withBatchLock } from '../vandrel/datasets/batch-lock.ts';
import type { readProjection } from '../vandrel/datasets/batch-reads.ts';
import { dropRecordIndexCache, loadEntityRecords } from '../vandrel/datasets/batch-reads.ts';
import { listWithRecords } from '../vandrel/datasets/dataset-entries.ts';
import { entityStream } from '../vandrel/entity-stream.ts';
import { batchDir, batchesDir } from '../vandrel/profile-dirs.ts';
import { readRecordIndex } from '../vandrel/record-index-file.ts';
import { TRY_AGAIN_MS } from '../vandrel/shared-run.ts';

const filesThread = fileReader.knowing<{ readProjection: typeof readProjection }>();

// What is deleted leaves its folder first and the settings last: on a full disk nothing could be saved before, and a
// program that is killed in between still shows what is left to delete.
const removeFolder = (folder: string) => rm(folder, { recursive: true, force: true, maxRetries: 3 });

/** The datasets of a profile as they are now: one that is being imported grows faster than it is written. */
export async function listDatasets(profileId: string): Promise<BatchHistoryEntry[]> {
  const listed = persistence.listBatches(profileId);
  if (!listed.some(isBeingImported)) return listed;
  const index = await entityStream.getActiveIndex(profileId);
  if (!index) return listed;
  return listed.map((entry) =>
    isBeingImported(entry) ? { ...entry, currentRecords: index.assignedCount(entry.id) } : entry,
  );
}

const isBeingImported = ({ importState }: BatchHistoryEntry) => importState === 'running';

/** To be called before the records reach the engine: those that no dataset holds count as submitted without an import. */
export async function reserveRecords({ profileId, batchId, recordIds }: BatchReserve): Promise<void> {
  (await entityStream.getActiveIndex(profileId))?.addBatchRecords(batchId, recordIds);
}

/** Records of datasets that more are to come for. A program that ends before lists them again at its next start. */
const received = new Map<string, GatheredRecords>();

/** To be called when a page has crashed or was reloaded, which may have been importing. */
export async function giveUpImports(): Promise<void> {
  const leftAt = Date.now();
  received.clear();
  // What had come in whole is still being saved.
  const cutOff = finishTasks().then(() => persistence.cutOffImports(leftAt));
  await entityStream.giveUpReserved(
    cutOff.catch((error) => log.warn('[batches] could not write which imports were cut off', error)),
  );
}

const listedBatch = (profileId: string, batchId: string) =>
  persistence.listBatches(profileId).find(({ id }) => id === batchId);

/** Writes a dataset as soon as there is room on the disk, as it is listed then. */
function saveLater(profileId: string, batchId: string, records: GatheredRecords | undefined): void {
  const save = async () => {
    if (!listedBatch(profileId, batchId)) return; // deleted meanwhile
    await records?.write(profileId, batchId);
    dropRecordIndexCache(profileId, batchId);
    const entry = listedBatch(profileId, batchId);
    if (entry) persistence.saveBatch(entry);
  };
  setTimeout(() => {
    serialize(profileId, save).catch(() => saveLater(profileId, batchId, records));
  }, TRY_AGAIN_MS);
}

/**
 * Keeps an import, with its records where they are given, once all of them are there. That is done before the first one is
 * sent, and again when what became of them is known: an import that is cut off in between stays visible as its dataset.
 */
export const saveBatch = finishedBeforeQuit(async (save: BatchSave): Promise<BatchHistoryEntry> => {
  const { entry, sourceFilePath } = save;
  const { id, profileId } = entry;
  const records = received.get(id) ?? (save.records && new GatheredRecords());
  records?.add(save.records ?? []);
  if (save.hasMore && records) {
    received.set(id, records);
    return entry;
  }
  received.delete(id);
  const isRunning = isBeingImported(entry);
  // The file may be on a stick that was pulled out; its records are in the engine and have to be listed.
  const fileSize = await stat(sourceFilePath).then(
    ({ size }) => size,
    () => entry.fileSize,
  );
  const settle = async (recordIds: readonly string[]) =>
    (await entityStream.getActive(profileId))?.settleReserved(id, recordIds);
  const saved = await serialize(profileId, async () => {
    // An import may end after its profile has been removed: what it left then would stay for good.
    if (!persistence.getProfile(profileId)) throw new Error(`Profile ${profileId} not found`);
    if (records) {
      return listWithRecords({ ...entry, fileSize }, async () => {
        // Without it, all records would count as the engine's.
        if (isRunning) await writeReconciled(profileId, id, []);
        await records.write(profileId, id);
        dropRecordIndexCache(profileId, id);
      });
    }
    await mkdir(batchDir(profileId, id), { recursive: true });
    return persistence.saveBatch({ ...entry, fileSize });
  }).catch(async (error) => {
    const listed = listedBatch(profileId, id);
    // Its records were written before the first one was sent: all that is told of it now can wait for room on the disk.
    if (listed && isBeingImported(listed)) {
      log.warn(`[batches] what became of the import of batch ${id} can't be saved yet`, error);
      saveLater(profileId, id, records);
      return persistence.holdBatch({ ...entry, fileSize });
    }
    // The engine may hold its records all the same: they are filed again, in the dataset of their day.
    if (!listed) {
      await removeFolder(batchDir(profileId, id)).catch(() => {});
      await settle([]);
    }
    throw error;
  });
  if (records && !isRunning) await settle(records.ids);
  // The events of its records are long over: whoever read the list after them has read it without this one.
  entityStream.notifyBatchesChanged();
  return saved;
});

/** Groups a dataset by its entities; null unless the profile's engine runs. */
export async function projectSavedBatch(
  profileId: string,
  batchId: string,
): Promise<WrittenValue<BatchProjection | null> | null> {
  const active = await entityStream.getActive(profileId);
  if (!active) return null;
  const { index, projections } = active;
  if (index.recordIdsForBatch(batchId).size === 0) {
    const recordIds = await readRecordIds(profileId, batchId).catch((error) => {
      log.warn(`[batches] failed to read records.json for batch ${batchId}`, error);
      return [];
    });
    index.registerBatchRecords(batchId, recordIds);
  }
  const failures = await projections.project([batchId]);
  if (failures.has(batchId)) throw failures.get(batchId);
  entityStream.notifyBatchesChanged();
  return filesThread.forPage('readProjection', profileId, batchId);
}

/** What the datasets hold of some entities: each as the engine would list it, or did when it last ran. */
export async function entityRecords(profileId: string, entityIds: readonly string[]): Promise<EntityRecords> {
  const known = entityStream.recordIds(profileId);
  const recordIds = known ?? (await readRecordIndex(profileId).catch(() => new Map<string, unknown>())).keys();
  return loadEntityRecords(profileId, entityIds, recordIds);
}

/** Forgets a dataset. Its records stay in the engine: who wants them gone removes them first. */
export const removeBatchById = finishedBeforeQuit(async (profileId: string, batchId: string): Promise<void> => {
  // Refuses ids that are no folder's name before anything is deleted.
  const folder = batchDir(profileId, batchId);
  const index = await entityStream.getActiveIndex(profileId);
  await serialize(profileId, async () => {
    index?.unregisterBatch(batchId);
    dropRecordIndexCache(profileId, batchId);
    await withBatchLock(profileId, batchId, () => removeFolder(folder));
    persistence.removeBatch(profileId, batchId);
  });
  entityStream.notifyBatchesChanged();
});

export const clearBatches = finishedBeforeQuit(async (profileId: string): Promise<void> => {
  const folder = batchesDir(profileId);
  const index = await entityStream.getActiveIndex(profileId);
  await serialize(profileId, async () => {
    const batchIds = index?.batchIds() ?? [];
    for (const batchId of batchIds) index?.unregisterBatch(batchId);
    dropRecordIndexCache(profileId);
    for (const id of batchIds) await withBatchLock(profileId, id, () => removeFolder(batchDir(profileId, id)));
    await removeFolder(folder);
    persistence.clearBatches(profileId);
  });
});

/** Deletes the files of all datasets of a profile that is being removed; its engine has stopped by then. */
export async function wipeBatchesForProfile(profileId: string): Promise<void> {
  const folder = batchesDir(profileId);
  await entityStream.written();
  dropRecordIndexCache(profileId);
  await removeFolder(folder);
}
