import { persistence } from '../../persistence/index.ts';
import type { EntityIndex } from '../entity-index.ts';
import { recordsOfEntities } from '../reconcile.ts';
import { writeRecords } from './batch-files.ts';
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
  const entityIds = new Set(recordIds.map((id) => index.lookup(id)!));
  const found = await recordsOfEntities(endpointUrl, [...entityIds], useCaseId, {
    signal,
    onFailure(error) {
      throw error;
    },
  });
  const byId = new Map(found.map((record) => [record.id, record]));
  const records = recordIds.flatMap((id) => byId.get(id) ?? []);
  if (records.length < recordIds.length) throw new Error(`${recordIds.length - records.length} records are missing`);
  await serialize(profileId, async () => {
    if (index.recordIdsForBatch(batchId).size === 0) return; // deleted meanwhile
    await writeRecords(profileId, batchId, records);
    dropRecordIndexCache(profileId, batchId);
  });
}

/** Nothing while the profile has another folder of data, say. */
export function liveRecordIds(index: EntityIndex, batchId: string): string[] {
  return [...index.recordIdsForBatch(batchId)].filter((id) => index.lookup(id) !== undefined);
}
