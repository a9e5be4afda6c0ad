import {
  capitalizeFieldValue,
  fieldById,
  formatFieldValue,
  getFieldValue,
  getNormalizedValue,
  type Record,
} from './record-fields.ts';
import type { FieldDef, SchemaConfig } from './use-cases.ts';

export interface RecordColumn {
  readonly id: string;
  readonly label: string;
  readonly getValue: (record: Record) => string;
  /** Shown in a monospaced face. */
  readonly mono?: boolean;
  /** Holds the source of the record. */
  readonly source?: boolean;
}

export interface RecordColumnLabels {
  readonly recordId?: string;
  readonly source?: string;
  readonly normalizedSuffix?: string;
  readonly field: (field: FieldDef) => string;
}

/** Lead the table of a dataset's records: the entity of each, and how many records that has. */
export const BATCH_SYNTHETIC_COLUMN_IDS = ['_entity', '_count'] as const;

/** The columns of records as rows: the same in tables, in exported files and for agents. */
export function buildRecordColumns(
  config: SchemaConfig,
  labels: RecordColumnLabels = { field: (field) => field.label },
  { includeNormalized = false } = {},
): RecordColumn[] {
  // The underscore keeps these two apart from the fields of a foreign schema.
  const columns: RecordColumn[] = [
    { id: '_id', label: labels.recordId ?? 'Record ID', getValue: (record) => getFieldValue(record, 'id'), mono: true },
  ];
  if (fieldById(config, 'source')) {
    columns.push({
      id: '_source',
      label: labels.source ?? 'Source',
      getValue: (record) => getFieldValue(record, 'source'),
      source: true,
    });
  }
  const fields = config.fields.filter(({ id }) => id !== 'id' && id !== 'source');
  for (const field of fields) {
    columns.push({
      id: field.id,
      label: labels.field(field),
      getValue: (record) => shown(field, getFieldValue(record, field.id)),
    });
  }
  if (!includeNormalized) return columns;
  for (const field of fields.filter(({ normalized }) => normalized)) {
    columns.push({
      id: `normalized.${field.id}`,
      label: `${labels.field(field)} (${labels.normalizedSuffix ?? 'Normalized'})`,
      getValue: (record) => shown(field, getNormalizedValue(record, field.id)),
    });
  }
  return columns;
}

function shown(field: FieldDef, value: string): string {
  return capitalizeFieldValue(field.id, formatFieldValue(field, value));
}

/** The header of a record column in a CSV file, by which an import finds the same field again. */
export function exportHeaderFor(columnId: string, config: SchemaConfig): string {
  if (columnId === '_id') return 'id';
  if (columnId === '_source') return 'source';
  return fieldById(config, columnId)?.csvAliases?.[0] ?? columnId;
}
