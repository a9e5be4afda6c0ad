import type { BatchSearchSummary } from '../../../shared/batch-search.ts';

/** Short names of a run's rules: "R1" is the one that fired on the most rows. */
export function runRuleCodes(rules: BatchSearchSummary['rules']): ReadonlyMap<string, string> {
  const ranked = rules.toSorted((a, b) => b.rows - a.rows || a.id.localeCompare(b.id));
  return new Map(ranked.map(({ id }, at) => [id, `R${at + 1}`]));
}
