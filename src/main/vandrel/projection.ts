import type { BatchEntity, BatchProjection } from '../../shared/batch-detail.ts';
import { summarizeSizes } from '../../shared/batch-summary.ts';
import type { Record as StoredRecord } from '../../shared/record-fields.ts';
import { objectInTurns, Turns } from '../../shared/turns.ts';
import { persistence } from '../persistence/index.ts';
import { hasRecords, readReconciledMap, readStoredRecords, writeReconciled } from './batch-files.ts';
import { withBatchLock } from './batch-lock.ts';
import type { EntityIndex } from './entity-index.ts';

/**
 * Writes down which entity each record of a dataset belongs to now, and counts them. Its registered ids are all that is
 * needed for that, so it costs little even when thousands of events ask for it. False while its import still runs.
 */
export function reconcileBatch(batchId: string, index: EntityIndex): Promise<boolean> {
  const { profileId } = index;
  return withBatchLock(profileId, batchId, async () => {
    const recordIds = index.recordIdsForBatch(batchId);
    if (recordIds.size === 0 || !hasRecords(profileId, batchId)) return false;
    const sizes = new Map<string, number>();
    // Looked up as they are written, in slices. Events that come meanwhile ask for another run.
    await writeReconciled(profileId, batchId, assignedTo(recordIds, index, sizes));
    const currentRecords = sizes.values().reduce((sum, size) => sum + size, 0);
    persistence.patchBatchCounts(profileId, batchId, { ...summarizeSizes(sizes.values()), currentRecords });
    return true;
  });
}

function* assignedTo(
  recordIds: Iterable<string>,
  index: EntityIndex,
  sizes: Map<string, number>,
): Generator<readonly [recordId: string, entityId: string]> {
  for (const recordId of recordIds) {
    const entityId = index.lookup(recordId);
    if (entityId === undefined) continue;
    sizes.set(entityId, (sizes.get(entityId) ?? 0) + 1);
    yield [recordId, entityId];
  }
}

/** The same with the records themselves, for a view that shows them. */
export async function projectBatch(batchId: string, index: EntityIndex): Promise<BatchProjection | null> {
  const { profileId } = index;
  if (!(await reconcileBatch(batchId, index))) return null;
  const recordToEntity = await readReconciledMap(profileId, batchId);
  const entities = await groupRecordsByEntityId(await readStoredRecords(profileId, batchId), recordToEntity);
  return {
    entities,
    recordToEntity: await objectInTurns(recordToEntity),
    entityIds: entities.map(({ id }) => id),
  };
}

/** Entities in the order of their first records; records that belong to none are left out. */
export async function groupRecordsByEntityId(
  records: readonly StoredRecord[],
  recordToEntity: ReadonlyMap<string, string>,
): Promise<BatchEntity[]> {
  const groups = new Map<string, BatchEntity>();
  const turns = new Turns();
  for (const record of records) {
    if (turns.isOver) await turns.next();
    const id = recordToEntity.get(record.id);
    if (id === undefined) continue;
    const group = groups.get(id);
    if (group) group.records.push(record);
    else groups.set(id, { id, records: [record] });
  }
  return [...groups.values()];
}
