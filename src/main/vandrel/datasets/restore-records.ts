/*
 * Rewrites the record file of one dataset with the help of the engine: restoreRecords builds it
 * from nothing but the engine's records, addCleanedValues only fills in normalized values that
 * stored records lack. Both map record ids to entities through the index and fetch those entities
 * first, outside serialize. Only then do they enter the profile's queue, check that the dataset
 * still has records, write, and drop the cached record index.
 */
import { persistence } from '../../persistence/index.ts';
import type { EntityIndex } from '../entity-index.ts';
import { recordsOfEntities } from '../reconcile.ts';
import { readStoredRecords, storedRecords, writeRecords } from './batch-files.ts';
import { serialize } from './batch-lock.ts';
import { dropRecordIndexCache } from './batch-reads.ts';

/** Writes the records of a dataset anew whose file is lost or damaged: the engine holds all that were not removed. */
export async function restoreRecords(
  index: EntityIndex,
  batchId: string,
  { endpointUrl, signal }: { endpointUrl: string; signal: AbortSignal },
): Promise<void> {
  const { profileId } = index;
  const useCaseId = persistence.listBatches(profileId).find(({ id }) => id === batchId)?.useCaseId ?? 'person';
  const recordIds = liveRecordIds(index, batchId);
  // The lookup can't miss: liveRecordIds has just kept the ids that have an entity, and nothing is
  // awaited in between.
  const entityIds = new Set(recordIds.map((id) => index.lookup(id)!));
  const found = await recordsOfEntities(endpointUrl, [...entityIds], useCaseId, {
    signal,
    // Throws, unlike in addCleanedValues: a file written from part of the records would lose the
    // others.
    onFailure(error) {
      throw error;
    },
  });
  const byId = new Map(found.map((record) => [record.id, record]));
  // Keeps the index's order and leaves out fetched records that aren't of this dataset. With r1,
  // r2, r3 wanted and r1, r3, r9 found, two remain, and the check below reports one as missing.
  const records = recordIds.flatMap((id) => byId.get(id) ?? []);
  if (records.length < recordIds.length) throw new Error(`${recordIds.length - records.length} records are missing`);
  await serialize(profileId, async () => {
    if (index.recordIdsForBatch(batchId).size === 0) return; // deleted meanwhile
    await writeRecords(profileId, batchId, records);
    dropRecordIndexCache(profileId, batchId);
  });
}

/** The engine's cleaned values, which an import that was cut off could not add to its records any more. */
export async function addCleanedValues(
  index: EntityIndex,
  batchId: string,
  { endpointUrl, signal }: { endpointUrl: string; signal: AbortSignal },
): Promise<void> {
  const { profileId } = index;
  const useCaseId = persistence.listBatches(profileId).find(({ id }) => id === batchId)?.useCaseId ?? 'person';
  const entityIds = new Set<string>();
  for await (const part of storedRecords(profileId, batchId)) {
    for (const { id, normalized } of part) {
      // Records that have their values, or no entity, ask for nothing; several of one entity ask
      // once.
      const entityId = normalized ? undefined : index.lookup(id);
      if (entityId !== undefined) entityIds.add(entityId);
    }
  }
  if (entityIds.size === 0) return;
  // Failures are ignored, since a record without an answer is simply written back as it was.
  const found = await recordsOfEntities(endpointUrl, [...entityIds], useCaseId, { signal, onFailure() {} });
  const cleaned = new Map(found.map(({ id, normalized }) => [id, normalized]));
  await serialize(profileId, async () => {
    // Read again inside the queue, because the file may have changed during the fetch.
    const stored = await readStoredRecords(profileId, batchId);
    if (stored.length === 0) return; // deleted meanwhile
    const records = stored.map((record) => {
      // A stored value wins over a fetched one.
      const normalized = record.normalized ?? cleaned.get(record.id);
      return normalized ? { ...record, normalized } : record;
    });
    await writeRecords(profileId, batchId, records);
    dropRecordIndexCache(profileId, batchId);
  });
}

/** Nothing while the profile has another folder of data, say. */
export function liveRecordIds(index: EntityIndex, batchId: string): string[] {
  return [...index.recordIdsForBatch(batchId)].filter((id) => index.lookup(id) !== undefined);
}
