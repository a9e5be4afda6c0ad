import {
  capitalizeFieldValue,
  type Record as EntityRecord,
  getFieldValue,
  getPreferredFieldValue,
} from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { groupColor, UNKNOWN_COLOR } from '../../../lib/palette.ts';

/** The records with one value of the field that colours them. */
export interface ColorBucket {
  /** The value; empty for the records without one. */
  id: string;
  label: string;
  color: string;
  count: number;
}

export interface RecordColors {
  /** As the legend lists them: the most frequent first, the records without a value last. */
  buckets: ColorBucket[];
  /** One for each record, in their order. */
  colors: string[];
  values: string[];
}

/** Colours records by a field: those with the same value alike. */
export function colorRecords(
  records: readonly EntityRecord[],
  fieldId: string,
  config: SchemaConfig,
  unknownLabel: string,
): RecordColors {
  const values = records.map((record) =>
    fieldId === 'source' ? getFieldValue(record, fieldId) : getPreferredFieldValue(record, config, fieldId),
  );
  const counts = new Map<string, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  const unknown = counts.get('');
  counts.delete('');
  const buckets = [...counts]
    .sort(([, x], [, y]) => y - x)
    .map(([id, count], rank) => ({
      id,
      label: fieldId === 'source' ? id : capitalizeFieldValue(fieldId, id),
      color: groupColor(rank),
      count,
    }));
  if (unknown) buckets.push({ id: '', label: unknownLabel, color: UNKNOWN_COLOR, count: unknown });
  const colorOf = new Map(buckets.map(({ id, color }) => [id, color]));
  return { buckets, values, colors: values.map((value) => colorOf.get(value)!) };
}
