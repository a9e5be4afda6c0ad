import type { BatchDetail, BatchEntity, BatchProjection, EntityRecords } from '../../../shared/batch-detail.ts';
import { countEntitySizes, summarizeEntitySizes } from '../../../shared/batch-summary.ts';
import type { OverlapIndex } from '../../../shared/dataset-overlap.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { Record as StoredRecord } from '../../../shared/record-fields.ts';
import { objectInTurns, Turns } from '../../../shared/turns.ts';
import { persistence } from '../../persistence/index.ts';
import { countReconciled, readReconciledMap, readStoredRecords, storedRecords } from './batch-files.ts';

// What is shown and exported of datasets comes from their files alone: it is there while no engine runs.

const KEPT_MS = 5 * 60_000;

/**
 * The records by id of datasets that were lately looked into, by profile and dataset: parsing them takes the longest, but
 * 100,000 of them take more memory than all the rest of the program.
 */
const recordIndexCache = new Map<string, Map<string, Promise<Map<string, StoredRecord>>>>();
let forgetting: NodeJS.Timeout | undefined;

export function getRecordIndex(profileId: string, batchId: string): Promise<Map<string, StoredRecord>> {
  clearTimeout(forgetting);
  forgetting = setTimeout(() => recordIndexCache.clear(), KEPT_MS).unref();
  const ofProfile = recordIndexCache.get(profileId) ?? new Map();
  recordIndexCache.set(profileId, ofProfile);
  let records = ofProfile.get(batchId);
  if (!records) {
    records = readRecordsById(profileId, batchId);
    ofProfile.set(batchId, records);
    records.catch(() => dropRecordIndexCache(profileId, batchId));
  }
  return records;
}

async function readRecordsById(profileId: string, batchId: string): Promise<Map<string, StoredRecord>> {
  const records = new Map<string, StoredRecord>();
  for await (const part of storedRecords(profileId, batchId)) for (const record of part) records.set(record.id, record);
  return records;
}

/** To be called whenever the records of a dataset are written or removed. Without a dataset: all of the profile. */
export function dropRecordIndexCache(profileId: string, batchId?: string): void {
  if (batchId === undefined) recordIndexCache.delete(profileId);
  else recordIndexCache.get(profileId)?.delete(batchId);
}

/** What `readReconciledMap` gives of a dataset: the entity of each record, or null before they are known. */
type EntityByRecord = ReadonlyMap<string, string> | null;

/** The records that the engine still holds by the dataset's own map, or all of them before their entities are known. */
export async function readLiveRecords(
  profileId: string,
  batchId: string,
  recordToEntity: EntityByRecord,
): Promise<StoredRecord[]> {
  return liveRecords(await readStoredRecords(profileId, batchId), recordToEntity);
}

const liveRecords = (records: StoredRecord[], recordToEntity: EntityByRecord) =>
  recordToEntity ? records.filter(({ id }) => recordToEntity.has(id)) : records;

/** Entities in the order of their first records; records that belong to none are left out. */
export async function groupRecordsByEntityId(
  records: readonly StoredRecord[],
  recordToEntity: EntityByRecord,
): Promise<BatchEntity[]> {
  if (!recordToEntity) return [];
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

/** A dataset as it was last projected; null when it has no records. */
export async function readProjection(profileId: string, batchId: string): Promise<BatchProjection | null> {
  const records = await readStoredRecords(profileId, batchId);
  if (records.length === 0) return null;
  const recordToEntity = await readReconciledMap(profileId, batchId);
  const entities = await groupRecordsByEntityId(records, recordToEntity);
  return {
    entities,
    recordToEntity: await objectInTurns(recordToEntity ?? []),
    entityIds: entities.map(({ id }) => id),
  };
}

/** The entity of each record, by dataset and in all of them; a record of two datasets counts once. */
export async function loadProfileRecordToEntity(
  profileId: string,
  entries: readonly { id: string }[],
): Promise<{ perBatch: Map<string, EntityByRecord>; merged: Map<string, string> }> {
  const perBatch = new Map<string, EntityByRecord>();
  const merged = new Map<string, string>();
  const turns = new Turns();
  for (const { id } of entries) {
    const recordToEntity = await readReconciledMap(profileId, id);
    perBatch.set(id, recordToEntity);
    for (const [recordId, entityId] of recordToEntity ?? []) {
      if (turns.isOver) await turns.next();
      merged.set(recordId, entityId);
    }
  }
  return { perBatch, merged };
}

export async function loadProfileEntitySizes(profileId: string): Promise<Map<string, number>> {
  return countEntitySizes((await loadProfileRecordToEntity(profileId, persistence.listBatches(profileId))).merged);
}

function requireBatch(profileId: string, batchId: string): BatchHistoryEntry {
  const entry = persistence.listBatches(profileId).find(({ id }) => id === batchId);
  if (!entry) throw new Error(`Batch ${batchId} not found in profile ${profileId}.`);
  return entry;
}

/** For whoever needs no entities: their sizes are counted over all datasets of the profile. */
export async function loadBatchRecords(
  profileId: string,
  batchId: string,
): Promise<Pick<BatchDetail, 'entry' | 'records'>> {
  const entry = requireBatch(profileId, batchId);
  return { entry, records: await readLiveRecords(profileId, batchId, await readReconciledMap(profileId, batchId)) };
}

export async function loadBatchDetail(profileId: string, batchId: string): Promise<BatchDetail> {
  const entry = requireBatch(profileId, batchId);
  const recordToEntity = await readReconciledMap(profileId, batchId);
  const stored = await readStoredRecords(profileId, batchId);
  const records = liveRecords(stored, recordToEntity);
  const entities = await groupRecordsByEntityId(records, recordToEntity);
  return {
    recordIds: stored.map(({ id }) => id),
    entry: { ...entry, ...summarizeEntitySizes(entities), currentRecords: records.length },
    records,
    entities,
    recordToEntity: await objectInTurns(recordToEntity ?? []),
    entitySizes: await objectInTurns(await loadProfileEntitySizes(profileId)),
  };
}

/**
 * Each record once for its entity, as the newest of its datasets has it. They come in the order of `recordIds`: where
 * values are equally common, the first one names the entity.
 */
export async function loadEntityRecords(
  profileId: string,
  entityIds: readonly string[],
  recordIds: Iterable<string>,
): Promise<EntityRecords> {
  const wanted = new Set(entityIds);
  if (wanted.size === 0) return {};
  const found = new Map<string, { entityId: string; record: StoredRecord }>();
  for (const { id: batchId } of persistence.listBatches(profileId)) {
    const recordToEntity = (await readReconciledMap(profileId, batchId)) ?? new Map<string, string>();
    const entityByRecord = [...recordToEntity.entries().filter(([, entityId]) => wanted.has(entityId))];
    if (entityByRecord.length === 0) continue;
    const stored = await getRecordIndex(profileId, batchId);
    for (const [recordId, entityId] of entityByRecord) {
      const record = stored.get(recordId);
      if (record && !found.has(recordId)) found.set(recordId, { entityId, record });
    }
  }
  const records = new Map<string, StoredRecord[]>();
  const take = (recordId: string) => {
    const { entityId, record } = found.get(recordId) ?? {};
    if (!entityId || !record) return;
    found.delete(recordId);
    const ofEntity = records.get(entityId);
    if (ofEntity) ofEntity.push(record);
    else records.set(entityId, [record]);
  };
  for (const recordId of recordIds) take(recordId);
  for (const recordId of found.keys()) take(recordId);
  return Object.fromEntries(records);
}

/** How many records of each entity a dataset holds. */
export async function loadOverlapIndex(profileId: string): Promise<OverlapIndex> {
  const index: { [batchId: string]: OverlapIndex[string] } = {};
  for (const { id } of persistence.listBatches(profileId)) index[id] = await countReconciled(profileId, id);
  return index;
}
