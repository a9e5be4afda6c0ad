import { BATCH_SYNTHETIC_COLUMN_IDS } from './record-columns.ts';

type FieldAliases = Readonly<Record<string, string>>;

/** What people call the fields that every table of records has. */
export const BASE_FIELD_ALIASES: FieldAliases = {
  source: '_source',
  src: '_source',
  recordid: '_id',
  record_id: '_id',
  rid: '_id',
  id: '_id',
  first: 'firstName',
  firstname: 'firstName',
  first_name: 'firstName',
  last: 'lastName',
  lastname: 'lastName',
  last_name: 'lastName',
  updated: 'recordedAt',
  recorded_at: 'recordedAt',
  recordedat: 'recordedAt',
};

const [ENTITY, ENTITY_SIZE] = BATCH_SYNTHETIC_COLUMN_IDS;

/** In the table of a dataset. */
export const BATCH_FIELD_ALIASES: FieldAliases = {
  ...BASE_FIELD_ALIASES,
  entity: ENTITY,
  entityid: ENTITY,
  entity_id: ENTITY,
  entitysize: ENTITY_SIZE,
  entity_size: ENTITY_SIZE,
  size: ENTITY_SIZE,
  count: ENTITY_SIZE,
};

/** Finds a record together with those that are linked to it. */
export const LINKED = 'linked';

/** In the table of an entity. */
export const ENTITY_FIELD_ALIASES: FieldAliases = {
  ...BASE_FIELD_ALIASES,
  linked: LINKED,
  linkedrecords: LINKED,
  linked_records: LINKED,
  linkedrecord: LINKED,
  cluster: LINKED,
};
