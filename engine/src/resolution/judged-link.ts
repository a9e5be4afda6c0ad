import type { Evidence, Marks } from '../matching/rule-book.ts';
import type { Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';

/** Records that say the same. They are judged as one. */
export interface Row {
  readonly number: number;
  readonly members: readonly Member[];
  group: Group;
  /** Those for which enough speaks. */
  links: JudgedLink[];
  /** Records that people have put together, whatever they say: one of this row, and one of another. */
  ties: [Member, Member][];
}

/** Rows of one party, as far as is known by now. */
export interface Group {
  readonly rows: Row[];
  marks: Marks;
  /** It may be of either of two others, and reviewers are asked about it. */
  isTorn?: boolean;
  isAsked?: boolean;
}

export interface JudgedLink {
  readonly a: Row;
  readonly b: Row;
  evidence: Evidence;
  /** It has brought two groups together. */
  hasJoined: boolean;
  /** What the records of the two groups say keeps them apart. */
  isRefused: boolean;
  /** The records of the two rows are written the same. */
  isOfEquals?: boolean;
  /** Those who are with the two have all of it in common, too, and are rather two. */
  isOfOthers?: boolean;
}

/** Links of one row that a reviewer should see together. */
export interface Question {
  readonly row: Row;
  readonly links: readonly JudgedLink[];
  /** It asks whose name the row is: whoever is new, it is about this one. */
  readonly isOfName?: boolean;
}

/** Records of one party. */
export interface Party {
  readonly members: readonly Member[];
  readonly rows: readonly Row[];
}

/** A record of each row, unless a reviewer has rejected a link between the rows: that holds for all who say the same. */
export function linkablePair(verdicts: PairTable<Verdict>, a: Row, b: Row): [Member, Member] | undefined {
  const [fewer, others] = a.members.length < b.members.length ? [a, b] : [b, a];
  for (const { id } of fewer.members)
    for (const [otherID, verdict] of verdicts.of(id))
      if (isLinkRejected(verdict) && others.members.some((other) => other.id === otherID)) return undefined;
  return [a.members[0]!, b.members[0]!];
}

/** Half a point more decides nothing. */
export const strengthOf = ({ evidence }: JudgedLink) => Math.round(2 * evidence.points);
/** Of two that are as strong, the one with the rarer values is first: somebody's street tells more than his town. */
function orderOf(link: JudgedLink): number {
  let rarity = 0;
  for (const finding of link.evidence.findings) rarity += finding.rarity;
  return 100 * strengthOf(link) + Math.min(99, Math.round(rarity));
}
const byNumbers = (one: JudgedLink, other: JudgedLink) =>
  one.a.number - other.a.number || one.b.number - other.b.number;
export const byStrength = (one: JudgedLink, other: JudgedLink) =>
  orderOf(other) - orderOf(one) || byNumbers(one, other);
/** Of hundreds of thousands, each is looked at once. */
export function byStrengthOfAll(links: readonly JudgedLink[]): JudgedLink[] {
  const ordered = links.map((link) => ({ link, order: orderOf(link) }));
  ordered.sort((one, other) => other.order - one.order || byNumbers(one.link, other.link));
  return ordered.map(({ link }) => link);
}
export const countSame = ({ evidence }: JudgedLink) => countNamed('same', evidence);
export const countOthers = (evidence: Evidence) => countNamed('other', evidence);
function countNamed(name: string, { findings }: Evidence): number {
  let count = 0;
  for (const { level } of findings) if (level.name === name) count++;
  return count;
}
export const fieldsShared = ({ evidence }: JudgedLink): string[] =>
  evidence.findings.flatMap(({ level }) => (level.name === 'same' ? level.field : []));
export const otherOf = (row: Row, { a, b }: JudgedLink): Row => (a === row ? b : a);
export const isDoubted = (row: Row, group: Group) =>
  row.links.some((link) => otherOf(row, link).group === group && link.evidence.isDoubtful);

export function isLinkedWithAll(row: Row, group: Group): boolean {
  let count = 0;
  for (const link of row.links) if (otherOf(row, link).group === group) count++;
  return count >= group.rows.length;
}
