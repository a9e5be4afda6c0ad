import { bareRecordId, type RecordLink } from '../../../../../review/impact.ts';

/** What an entity falls into without the links of a case. */
export interface CasePart {
  letter: string;
  recordIds: readonly string[];
}

export interface PlacedLink extends RecordLink {
  partA: string;
  partB: string;
  /** "redundant": the two records are held together by other links anyway. */
  kind: 'crossing' | 'redundant';
}

/** The links of a case among the parts of its entity. */
export interface CasePartition {
  /** The largest first. */
  parts: readonly CasePart[];
  /** The letters by bare record ids. */
  partOf: ReadonlyMap<string, string>;
  links: readonly PlacedLink[];
  /** Every two parts, in their order. */
  pairs: readonly (readonly [string, string])[];
}

/** "single": nothing comes apart. "leave": nobody can say from the parts whether the links hold. */
export type CasePlacement =
  | { kind: 'split' | 'single'; parts: CasePartition }
  | { kind: 'leave'; reason: 'records-missing' | 'too-many-parts' | 'unexplained-part' };

const MOST_PARTS = 6;

export function caseParts(
  parts: readonly CasePart[],
  links: readonly RecordLink[],
  maxParts = MOST_PARTS,
): CasePlacement {
  const partOf = new Map(
    parts.flatMap(({ letter, recordIds }) => recordIds.map((id) => [bareRecordId(id), letter] as const)),
  );
  const placed: PlacedLink[] = [];
  for (const { a, b } of links) {
    const [partA, partB] = [partOf.get(bareRecordId(a)), partOf.get(bareRecordId(b))];
    if (partA === undefined || partB === undefined) return { kind: 'leave', reason: 'records-missing' };
    placed.push({ a, b, partA, partB, kind: partA === partB ? 'redundant' : 'crossing' });
  }
  const letters = parts.map(({ letter }) => letter);
  const pairs = letters.flatMap((a, at) => letters.slice(at + 1).map((b) => [a, b] as const));
  const partition: CasePartition = { parts, partOf, links: placed, pairs };
  if (parts.length <= 1) return { kind: 'single', parts: partition };
  if (parts.length > maxParts) return { kind: 'leave', reason: 'too-many-parts' };
  const ends = new Set(placed.flatMap(({ kind, partA, partB }) => (kind === 'crossing' ? [partA, partB] : [])));
  if (letters.some((letter) => !ends.has(letter))) return { kind: 'leave', reason: 'unexplained-part' };
  return { kind: 'split', parts: partition };
}
