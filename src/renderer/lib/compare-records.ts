import {
  type Record as EntityRecord,
  fieldById,
  getDisplayFieldValue,
  getPreferredFieldValue,
} from '../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../shared/use-cases.ts';

/** One field of two records, side by side. */
export interface FieldComparison {
  id: string;
  /** As it is shown. */
  a: string;
  b: string;
  /** "info" is context and speaks neither for nor against a link. */
  status: 'match' | 'conflict' | 'missing' | 'info';
}

export interface ComparisonSummary {
  matching: number;
  conflicting: number;
}

type FormatValue = (record: EntityRecord, config: SchemaConfig, fieldId: string) => string;

const SKIP_FIELD_IDS: ReadonlySet<string> = new Set(['source']);
const INFO_FIELD_ID = 'recordedAt';

/** The fields that speak for or against a link, in schema order. */
export function evidenceFieldIds(config: SchemaConfig): string[] {
  return getAttributeFields(config).flatMap(({ id }) => (SKIP_FIELD_IDS.has(id) || id === INFO_FIELD_ID ? [] : [id]));
}

/** The rows of a comparison: the evidence, then the time of recording as context. */
export function comparedFieldIds(config: SchemaConfig): string[] {
  return [...evidenceFieldIds(config), ...(fieldById(config, INFO_FIELD_ID) ? [INFO_FIELD_ID] : [])];
}

/** The form in which two values are the same or not: nothing is taken for nearly the same. */
export function comparisonKey(record: EntityRecord, config: SchemaConfig, fieldId: string): string {
  return getPreferredFieldValue(record, config, fieldId).trim().toLowerCase();
}

/** How two values compare, by their comparison keys. */
export function keyStatus(a: string, b: string): 'match' | 'conflict' | 'missing' {
  if (a === '' || b === '') return 'missing';
  return a === b ? 'match' : 'conflict';
}

/** Null when neither record has the value: such a row would state nothing. */
export function compareField(
  a: EntityRecord,
  b: EntityRecord,
  config: SchemaConfig,
  fieldId: string,
  format: FormatValue = getDisplayFieldValue,
): FieldComparison | null {
  const [textA, textB] = [format(a, config, fieldId), format(b, config, fieldId)];
  if (textA === '' && textB === '') return null;
  const status = keyStatus(comparisonKey(a, config, fieldId), comparisonKey(b, config, fieldId));
  return { id: fieldId, a: textA, b: textB, status };
}

export function compareRecords(
  a: EntityRecord,
  b: EntityRecord,
  config: SchemaConfig,
  format?: FormatValue,
): FieldComparison[] {
  return comparedFieldIds(config).flatMap((fieldId) => {
    const row = compareField(a, b, config, fieldId, format);
    if (!row) return [];
    return fieldId === INFO_FIELD_ID ? { ...row, status: 'info' as const } : row;
  });
}

export function comparisonSummary(rows: readonly FieldComparison[]): ComparisonSummary {
  const count = (wanted: FieldComparison['status']) => rows.filter(({ status }) => status === wanted).length;
  return { matching: count('match'), conflicting: count('conflict') };
}
