import { comparable } from '../../../../shared/column-profile/cell-values.ts';
import {
  capitalizeFieldValue,
  type Record as EntityRecord,
  entityValueReader,
} from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { groupColor, UNKNOWN_COLOR } from '../../../lib/palette.ts';
import { COHERENCE_COLOR_ID, coherenceClusters } from './coherence-clusters.ts';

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

/** Colours records by a field, or by which of them agree with each other: those with the same value alike. */
export function colorRecords(
  records: readonly EntityRecord[],
  colorBy: string,
  config: SchemaConfig,
  unknownLabel: string,
  groupLabel = (index: string) => index,
): RecordColors {
  const values = valuesOf(records, colorBy, config);
  const labelOf = (value: string) => {
    if (colorBy === COHERENCE_COLOR_ID) return groupLabel(value);
    return colorBy === 'source' ? value : capitalizeFieldValue(colorBy, value);
  };
  const counts = new Map<string, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  const unknown = counts.get('');
  counts.delete('');
  const buckets = [...counts]
    .sort(([, x], [, y]) => y - x)
    .map(([id, count], rank) => ({ id, label: labelOf(id), color: groupColor(rank), count }));
  if (unknown) buckets.push({ id: '', label: unknownLabel, color: UNKNOWN_COLOR, count: unknown });
  const colorOf = new Map(buckets.map(({ id, color }) => [id, color]));
  return { buckets, values, colors: values.map((value) => colorOf.get(value)!) };
}

/** Those that a filter finds together, such as "CRM" and "crm", are one value. */
function valuesOf(records: readonly EntityRecord[], colorBy: string, config: SchemaConfig): string[] {
  if (colorBy === COHERENCE_COLOR_ID) {
    const groups = coherenceClusters(records, config);
    return records.map(({ id }) => String(groups.get(id) ?? ''));
  }
  const forms = new Map<string, string>();
  const readValue = entityValueReader(records, config, colorBy);
  return records.map((record) => {
    const value = readValue(record);
    const key = comparable(value);
    if (!forms.has(key)) forms.set(key, value);
    return forms.get(key)!;
  });
}
