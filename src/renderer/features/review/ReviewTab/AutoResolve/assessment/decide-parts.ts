import type { AssessmentResult } from '../../../../../../shared/ipc-contracts/ai.ts';
import { pairKey } from '../../../../../lib/entity-graph.ts';
import { UnionFind } from '../../../../../lib/union-find.ts';
import type { LinkVerdict } from '../../../../../review/engine.ts';
import type { CasePartition } from './case-parts.ts';

export type PairScore = AssessmentResult['pairs'][number];
export type PairCall = 'same' | 'different' | 'unsure';

/** Shares of the score, which runs from 0, surely different, to 1, surely the same. */
export interface AssessmentThresholds {
  keepAt: number;
  rejectAt: number;
}

export interface PartVerdict extends LinkVerdict {
  /** "redundant": kept without asking, since its records stay together anyway. */
  basis: 'redundant' | 'pair';
}

/** The calls are kept by the pairs of letters. */
export type PartDecision = { calls: ReadonlyMap<string, PairCall> } & (
  | {
      ok: true;
      /** One for each link of the case, in its order. */
      verdicts: PartVerdict[];
      /** The parts that end up together. */
      groups: string[][];
    }
  | { ok: false; reason: 'missing-answer' | 'unsure' | 'inconsistent' }
);

/** A score that is 0.75 but for its last digits reaches 0.75. */
const EPSILON = 1e-9;

/**
 * A mean can hide that an answer is split between both ends. So a clear call also needs little weight on the far side of
 * the middle.
 */
export function callPair({ score, distribution }: PairScore, { keepAt, rejectAt }: AssessmentThresholds): PairCall {
  const middle = (distribution.length - 1) / 2;
  const weightOf = (isWanted: (level: number) => boolean) =>
    distribution.reduce((sum, probability, level) => (isWanted(level) ? sum + probability : sum), 0);
  const below = weightOf((level) => level < middle);
  const above = weightOf((level) => level > middle);
  if (score >= keepAt - EPSILON && below <= 1 - keepAt + EPSILON) return 'same';
  if (score <= rejectAt + EPSILON && above <= rejectAt + EPSILON) return 'different';
  return 'unsure';
}

/** Only links of the case can hold two parts together, and every call has to fit the groups that they make. */
export function decideParts(
  { parts, links, pairs }: CasePartition,
  scores: readonly PairScore[],
  thresholds: AssessmentThresholds,
): PartDecision {
  const calls = new Map(scores.map((score) => [pairKey(score.a, score.b), callPair(score, thresholds)]));
  const callOf = (a: string, b: string) => calls.get(pairKey(a, b));
  if (pairs.some(([a, b]) => !callOf(a, b))) return { ok: false, reason: 'missing-answer', calls };

  const letters = parts.map(({ letter }) => letter);
  const joined = new UnionFind(letters.length);
  for (const { partA, partB } of links) {
    if (callOf(partA, partB) === 'same') joined.join(letters.indexOf(partA), letters.indexOf(partB));
  }
  const groups = joined.groups(letters);
  const groupOf = new Map(groups.flatMap((group) => group.map((letter) => [letter, group] as const)));
  const areTogether = (a: string, b: string) => groupOf.get(a) === groupOf.get(b);

  if ([...calls.values()].includes('unsure')) return { ok: false, reason: 'unsure', calls };
  if (pairs.some(([a, b]) => areTogether(a, b) !== (callOf(a, b) === 'same'))) {
    return { ok: false, reason: 'inconsistent', calls };
  }
  const verdicts = links.map(({ a, b, partA, partB, kind }) => ({
    a,
    b,
    keep: areTogether(partA, partB),
    basis: kind === 'redundant' ? ('redundant' as const) : ('pair' as const),
  }));
  return { ok: true, verdicts, groups, calls };
}
