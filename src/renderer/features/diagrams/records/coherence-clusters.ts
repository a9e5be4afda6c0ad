import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { comparisonKey, evidenceFieldIds, keyStatus } from '../../../lib/compare-records.ts';
import { UnionFind } from '../../../lib/union-find.ts';

/** What diagrams are coloured by to show these groups; no field has such an id. */
export const COHERENCE_COLOR_ID = '__coherence';

/** What more records share, such as a country, says nothing about two of them. */
const BLOCK_CAP = 24;
const MIN_AGREEMENTS = 2;
/** Bounds the work on large entities. */
const PAIR_CAP = 20_000;

/**
 * Groups the records that agree with each other field by field, whatever the rules say. Each record gets the number of
 * its group, from 1 for the largest; two that share nothing are in one group when others connect them.
 */
export function coherenceClusters(records: readonly EntityRecord[], config: SchemaConfig): Map<string, number> {
  const valuesOf = (fieldIds: readonly string[]) =>
    new Map(fieldIds.map((id) => [id, records.map((record) => comparisonKey(record, config, id))] as const));
  const values = valuesOf(getAttributeFields(config).map(({ id }) => id));
  const evidence = evidenceFieldIds(config).map((id) => values.get(id)!);

  const joined = new UnionFind(records.length);
  for (const [a, b] of candidatePairs(values, records.length)) {
    let [matching, conflicting] = [0, 0];
    for (const field of evidence) {
      const status = keyStatus(field[a]!, field[b]!);
      if (status === 'match') matching++;
      else if (status === 'conflict') conflicting++;
    }
    if (matching >= MIN_AGREEMENTS && matching > conflicting) joined.join(a, b);
  }
  const groups = joined.groups(records.map(({ id }) => id));
  return new Map(groups.flatMap((ids, at) => ids.map((id) => [id, at + 1] as const)));
}

/** The positions of records that share a value which few others have. */
function candidatePairs(values: ReadonlyMap<string, readonly string[]>, recordCount: number): [number, number][] {
  const blocks = new Map<string, number[]>();
  for (let at = 0; at < recordCount; at++) {
    for (const [fieldId, texts] of values) {
      if (texts[at] === '') continue;
      const key = `${fieldId}=${texts[at]}`;
      const block = blocks.get(key);
      if (block) block.push(at);
      else blocks.set(key, [at]);
    }
  }
  // As one number each: several blocks may propose the same pair.
  const pairs = new Set<number>();
  for (const block of blocks.values()) {
    if (block.length > BLOCK_CAP) continue;
    for (const [i, a] of block.entries()) {
      for (const b of block.slice(i + 1)) {
        pairs.add(a * recordCount + b);
        if (pairs.size === PAIR_CAP) return unpacked(pairs, recordCount);
      }
    }
  }
  return unpacked(pairs, recordCount);
}

function unpacked(pairs: ReadonlySet<number>, recordCount: number): [number, number][] {
  return Array.from(pairs, (pair) => [Math.floor(pair / recordCount), pair % recordCount]);
}
