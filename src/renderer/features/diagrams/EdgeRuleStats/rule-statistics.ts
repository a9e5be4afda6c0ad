import type { AdjacencyPair } from '../../../lib/entity-graph.ts';
import { ruleColor } from '../../../lib/palette.ts';
import { rankRules } from '../../../lib/rule-codes.ts';

export interface RuleStatistics {
  /** Those that link the most pairs first. */
  rules: RuleCount[];
  /** The number of linked pairs of records. */
  pairs: number;
  /** For each two rules, how many pairs both link; on the diagonal, how many a rule links alone. */
  matrix: number[][];
  /** The largest of these, and at least 1. */
  maxCell: number;
  /** How many pairs are linked by one rule, by two, and by three or more. */
  corroboration: { single: number; double: number; triple: number };
  /** The two rules that link the most pairs together. */
  topPair: { a: number; b: number; count: number } | null;
}

export interface RuleCount {
  id: string;
  code: string;
  label: string;
  color: string;
  count: number;
  /** Of all pairs, from 0 to 1. */
  share: number;
}

export function countRules(
  pairs: readonly Pick<AdjacencyPair, 'rules'>[],
  descriptions: ReadonlyMap<string, string>,
): RuleStatistics {
  const ids = rankRules(pairs);
  const rankOf = new Map(ids.map((id, rank) => [id, rank]));
  const matrix = ids.map(() => ids.map(() => 0));
  const counts = ids.map(() => 0);
  const corroboration = { single: 0, double: 0, triple: 0 };
  for (const { rules } of pairs) {
    const ranks = rules.map((id) => rankOf.get(id)!);
    for (const rank of ranks) counts[rank]!++;
    if (ranks.length === 1) matrix[ranks[0]!]![ranks[0]!]!++;
    else for (const a of ranks) for (const b of ranks) if (a !== b) matrix[a]![b]!++;
    corroboration[ranks.length === 1 ? 'single' : ranks.length === 2 ? 'double' : 'triple']++;
  }
  const rules = ids.map((id, rank) => ({
    id,
    code: `R${rank + 1}`,
    label: descriptions.get(id) || id,
    color: ruleColor(id),
    count: counts[rank]!,
    share: counts[rank]! / pairs.length,
  }));
  const maxCell = Math.max(1, ...matrix.flat());
  return { rules, pairs: pairs.length, matrix, maxCell, corroboration, topPair: topPairOf(matrix) };
}

function topPairOf(matrix: readonly (readonly number[])[]): RuleStatistics['topPair'] {
  let top: RuleStatistics['topPair'] = null;
  matrix.forEach((row, a) => {
    row.forEach((count, b) => {
      if (b > a && count > (top?.count ?? 0)) top = { a, b, count };
    });
  });
  return top;
}
