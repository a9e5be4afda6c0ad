import { rm } from 'node:fs/promises';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { Record as StoredRecord } from '../../../shared/record-fields.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { persistence } from '../../persistence/index.ts';
import type { EntityIndex } from '../entity-index.ts';
import { batchDir } from '../profile-dirs.ts';
import { appendRecords, hasRecords, writeRecords } from './batch-files.ts';
import { serialize } from './batch-lock.ts';
import { dropRecordIndexCache } from './batch-reads.ts';
import { listWithRecords } from './dataset-entries.ts';

/** Records that came outside any import on one day. */
export interface DirectGroup {
  /** As `localDay` writes it. */
  day: string;
  /** When the first of them came, in milliseconds since the epoch. */
  ms: number;
  records: StoredRecord[];
}

/** The calendar day where the user is, as in 2026-09-28. */
export function localDay(ms: number): string {
  const date = new Date(ms);
  const padded = (value: number, length = 2) => String(value).padStart(length, '0');
  return [padded(date.getFullYear(), 4), padded(date.getMonth() + 1), padded(date.getDate())].join('-');
}

/** Files the records into the datasets of their days, and gives those that were made or have grown. */
export function upsertDirectRecords(
  useCaseId: UseCaseId,
  index: EntityIndex,
  groups: readonly DirectGroup[],
): Promise<string[]> {
  return serialize(index.profileId, async () => {
    const changed: string[] = [];
    for (const group of groups) changed.push(...(await upsertOne(useCaseId, index, group)));
    return changed;
  });
}

async function upsertOne(useCaseId: UseCaseId, index: EntityIndex, group: DirectGroup): Promise<string[]> {
  const { profileId } = index;
  const existing = persistence
    .listBatches(profileId)
    .find(
      (batch) => batch.kind === 'direct' && batch.useCaseId === useCaseId && localDay(batch.startedAt) === group.day,
    );
  const id = existing?.id ?? crypto.randomUUID();

  const known = index.recordIdsForBatch(id);
  const added = group.records.filter((record) => !known.has(record.id));
  if (added.length === 0) return [];
  const isNew = !hasRecords(profileId, id);
  // Nothing registered: the file could not be read when the engine started, and must not get worse.
  if (!isNew && known.size === 0) throw new Error(`the records of dataset ${id} can't be read`);
  const total = known.size + added.length;
  await listWithRecords(directEntry({ id, profileId, useCaseId, group, existing, total }), async () => {
    await (isNew ? writeRecords : appendRecords)(profileId, id, added);
    dropRecordIndexCache(profileId, id);
    index.addBatchRecords(
      id,
      added.map((record) => record.id),
    );
  }).catch(async (error) => {
    // The records are filed again later, then in a dataset of their own.
    if (!existing) {
      index.unregisterBatch(id);
      await rm(batchDir(profileId, id), { recursive: true, force: true, maxRetries: 3 });
    }
    throw error;
  });
  persistence.addProfileRecords(profileId, added.length);
  return [id];
}

interface DirectBatch {
  id: string;
  profileId: string;
  useCaseId: UseCaseId;
  group: DirectGroup;
  existing: BatchHistoryEntry | undefined;
  total: number;
}

function directEntry({ id, profileId, useCaseId, group, existing, total }: DirectBatch): BatchHistoryEntry {
  return {
    duplicateGroups: 0,
    singletons: 0,
    ...existing,
    id,
    profileId,
    useCaseId,
    kind: 'direct',
    fileName: `Direct submissions — ${group.day}`,
    fileExtension: '',
    fileSize: 0,
    columnMapping: {},
    startedAt: existing?.startedAt ?? group.ms,
    completedAt: Date.now(),
    totalRecords: total,
    recordsAdded: total,
    recordsFailed: 0,
  };
}
