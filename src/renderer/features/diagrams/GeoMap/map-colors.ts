/*
 * Gives each record a text value that decides the colour of its pin, and sums up such values as a
 * legend. The map passes the reader from pinValueBy on to pinLegend, and both colour by ruleColor
 * of the value, so the legend matches the pins.
 */
import {
  type Record as EntityRecord,
  entityValueReader,
  getDisplayFieldValue,
} from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { NO_VALUE } from '../../../lib/entity-graph.ts';
import { ruleColor } from '../../../lib/palette.ts';
import { COHERENCE_COLOR_ID, coherenceClusters } from '../records/coherence-clusters.ts';

const LONGEST_LEGEND = 12;

/** What a record's pin is coloured by: a value of the field, or the group of records that agree with it. */
export type PinValue = (record: EntityRecord) => string;

export function pinValueBy(
  colorBy: string,
  records: readonly EntityRecord[],
  config: SchemaConfig,
  groupLabel: (index: number) => string,
): PinValue {
  if (colorBy !== COHERENCE_COLOR_ID) return entityValueReader(records, config, colorBy);
  const groups = coherenceClusters(records, config);
  // A record that is in no cluster gets the empty value.
  return ({ id }) => (groups.has(id) ? groupLabel(groups.get(id)!) : '');
}

/** The most frequent values of the field that colours the pins. */
export function pinLegend(
  records: readonly EntityRecord[],
  fieldId: string,
  config: SchemaConfig,
  pinValue: PinValue = entityValueReader(records, config, fieldId),
) {
  const entries = new Map<string, { label: string; color: string; count: number }>();
  for (const record of records) {
    const value = pinValue(record);
    const known = entries.get(value);
    if (known) known.count++;
    else {
      // Entries are counted by their raw value, but labelled as the first record with that value
      // displays it.
      const label = value === '' ? NO_VALUE : getDisplayFieldValue(record, config, fieldId) || value;
      entries.set(value, { label, color: ruleColor(value), count: 1 });
    }
  }
  // The sort is stable, so values with equal counts stay in the order in which they were first
  // met.
  return [...entries.values()]
    .sort((x, y) => y.count - x.count)
    .slice(0, LONGEST_LEGEND)
    .map(({ label, color }) => ({ label, color }));
}
