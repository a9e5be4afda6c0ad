import type { AdjacencyPair } from './entity-graph.ts';

/** The rules of an entity's links, those that link the most pairs first. */
export function rankRules(pairs: readonly Pick<AdjacencyPair, 'rules'>[]): string[] {
  const counts = new Map<string, number>();
  for (const { rules } of pairs) for (const rule of rules) counts.set(rule, (counts.get(rule) ?? 0) + 1);
  return [...counts].sort(([a, countA], [b, countB]) => countB - countA || a.localeCompare(b)).map(([rule]) => rule);
}

/** Short names of an entity's rules, "R1" for the one that links the most pairs. */
export function ruleCodes(pairs: readonly Pick<AdjacencyPair, 'rules'>[]): Map<string, string> {
  return new Map(rankRules(pairs).map((rule, at) => [rule, `R${at + 1}`]));
}

/** Orders rules by the number in their code, those without one last. */
export function byRuleCode(codes: ReadonlyMap<string, string>): (a: string, b: string) => number {
  const numberOf = (rule: string) => Number(codes.get(rule)?.slice(1) ?? Number.MAX_SAFE_INTEGER);
  return (a, b) => numberOf(a) - numberOf(b) || a.localeCompare(b);
}
