import type { BatchHistoryEntry } from './ipc-contracts/batches.ts';
import type { Record as StoredRecord } from './record-fields.ts';

/** The records of one entity that a dataset holds. */
export interface BatchEntity {
  id: string;
  records: StoredRecord[];
}

/** Record id to entity id; records that are no longer in the engine are absent. */
export type RecordToEntity = { readonly [recordId: string]: string };

/** A dataset grouped by the entities that its records belong to now. */
export interface BatchProjection {
  entities: BatchEntity[];
  recordToEntity: RecordToEntity;
  entityIds: string[];
}

export interface BatchDetail {
  /** Of all that were imported: those without an entity are gone, or still wait in the engine to be linked. */
  recordIds: string[];
  /** With its counts as they are now. */
  entry: BatchHistoryEntry;
  /** Those that the engine still holds. */
  records: StoredRecord[];
  entities: BatchEntity[];
  recordToEntity: RecordToEntity;
  /** The records of each entity in all datasets of the profile. */
  entitySizes: { readonly [entityId: string]: number };
}

/** The records that a profile's datasets hold of each entity. */
export type EntityRecords = { readonly [entityId: string]: StoredRecord[] };
