/*
 * Compares the two records of each hop field by field and collects the ids of matching fields for
 * both. A record in the middle gathers those of both its hops in one set; a record that matches
 * nowhere has no entry.
 */
import { type Record as EntityRecord, getPreferredFieldValue } from '../../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import type { MatchHop } from './match-path.ts';

/** For each record of a connection, the fields in which it agrees with one beside it. */
export function sharedFields(
  hops: readonly Pick<MatchHop, 'from' | 'to'>[],
  records: ReadonlyMap<string, EntityRecord>,
  config: SchemaConfig,
): Map<string, Set<string>> {
  const shared = new Map<string, Set<string>>();
  // Set.add returns the set, so a new and a known one are stored alike.
  const mark = (recordId: string, fieldId: string) =>
    shared.set(recordId, (shared.get(recordId) ?? new Set()).add(fieldId));
  const comparable = (record: EntityRecord, fieldId: string) =>
    getPreferredFieldValue(record, config, fieldId).trim().toLowerCase();
  for (const { from, to } of hops) {
    const [a, b] = [records.get(from), records.get(to)];
    if (!a || !b) continue;
    for (const { id } of getAttributeFields(config)) {
      const value = comparable(a, id);
      // Two blanks are no agreement.
      if (value === '' || value !== comparable(b, id)) continue;
      mark(from, id);
      mark(to, id);
    }
  }
  return shared;
}
