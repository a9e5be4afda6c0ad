/*
 * Colours map pins by the value of one field and builds the legend to match. Both use the
 * preferred value for the colour, so a pin and its legend entry agree.
 */
import {
  type Record as EntityRecord,
  getDisplayFieldValue,
  getPreferredFieldValue,
} from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { NO_VALUE } from '../../../lib/entity-graph.ts';
import { ruleColor } from '../../../lib/palette.ts';

const LONGEST_LEGEND = 12;

export function pinColor(record: EntityRecord, fieldId: string, config: SchemaConfig): string {
  return ruleColor(getPreferredFieldValue(record, config, fieldId));
}

/** The most frequent values of the field that colours the pins. */
export function pinLegend(records: readonly EntityRecord[], fieldId: string, config: SchemaConfig) {
  // Keyed by the raw value, not the label: two values displayed alike keep separate entries and
  // colours. The label comes from the first record with the value.
  const entries = new Map<string, { label: string; color: string; count: number }>();
  for (const record of records) {
    const value = getPreferredFieldValue(record, config, fieldId);
    const known = entries.get(value);
    if (known) known.count++;
    else {
      const label = value === '' ? NO_VALUE : getDisplayFieldValue(record, config, fieldId) || value;
      entries.set(value, { label, color: ruleColor(value), count: 1 });
    }
  }
  // The sort is stable, so equally frequent values stay in the order in which they first appeared.
  return [...entries.values()]
    .sort((x, y) => y.count - x.count)
    .slice(0, LONGEST_LEGEND)
    .map(({ label, color }) => ({ label, color }));
}
