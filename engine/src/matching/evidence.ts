import type { Values } from './texts.ts';
import type { Handle } from './value-index.ts';

/** What a comparison finds of one field. */
export interface Level {
  readonly field: string;
  readonly name: string;
  /** The rule that users know it by; none where it speaks against a link, or where the rule is switched off. */
  readonly ruleID: string | undefined;
  /** The rule that is switched off. */
  readonly offRuleID?: string | undefined;
  /** Powers of ten against each of the others whom two records may be of. */
  readonly weights: Weights;
  /** False for a rule that is switched off: however rare a value is, sharing it speaks for nothing. */
  readonly counts: boolean;
}

/**
 * Two records that agree may still be of two parties: of strangers, by chance; of two who are close, such as relatives in
 * one house; or of two with one name, such as father and son.
 */
export type Weights = readonly [stranger: number, close: number, namesake: number];

export interface Finding {
  readonly level: Level;
  /** How few strangers have what both share, in powers of ten. */
  readonly rarity: number;
  /** The same among those who are close. */
  readonly rarityNearby?: number;
}

/** Nothing rare is shared. */
export const plain = (level: Level): Finding => ({ level, rarity: 0 });

/** What can be found of each field: the configuration has a weight for each of these levels. */
export type Fields = Readonly<Record<string, readonly string[]>>;
export type Levels<F extends Fields> = {
  readonly [Name in keyof F]: { readonly [Found in F[Name][number]]: Level };
};

/** The rules that say why two records are linked. */
export const rulesIn = (findings: readonly Finding[]): string[] => [
  ...new Set(findings.flatMap(({ level }) => level.ruleID ?? [])),
];

/** Why two records that say the same are one: whatever is switched off, they aren't two for that. */
export function rulesOfEquals(findings: readonly Finding[]): string[] {
  const inUse = rulesIn(findings);
  return inUse.length > 0 ? inUse : [...new Set(findings.flatMap(({ level }) => level.offRuleID ?? []))];
}

/** Strangers who agree by chance are the likelier the more records there are. */
const IMAGINED_RECORDS = 5000;
export const strangersAmong = (recordCount: number) => -Math.log10(recordCount + IMAGINED_RECORDS);

/** What speaks against the likeliest of the others: it decides whether two records are linked. */
export function pointsOf(findings: readonly Finding[], start: Weights, recordCount: number): number {
  if (findings.length === 0) return Number.NEGATIVE_INFINITY;
  let [stranger, close, namesake] = start;
  stranger += strangersAmong(recordCount);
  for (const { level, rarity, rarityNearby = 0 } of findings) {
    // A rule that is switched off joins nothing, but what speaks against a link still does.
    const most = level.counts ? Number.POSITIVE_INFINITY : 0;
    stranger += Math.min(most, level.weights[0] + rarity);
    close += Math.min(most, level.weights[1] + rarityNearby);
    namesake += Math.min(most, level.weights[2]);
  }
  return Math.min(stranger, close, namesake);
}

/**
 * Tells most people apart by a few numbers. Their records lie scattered in memory: a look at one takes longer than what
 * there is to compare.
 */
export interface FirstSight<V> {
  add(handle: Handle, values: V): void;
  remove(handle: Handle): void;
  /** A whole comparison would find nothing. */
  areOthers(a: Handle, b: Handle): boolean;
  /** Of two who have a first name and a year or a place in common, nothing else speaks for one person. */
  areNamesakes(a: Handle, b: Handle): boolean;
}

/** How people or companies are compared. */
export interface Comparison<V = Values> {
  /** Each field once; nothing where a glance tells that the two are others. */
  compare(a: V, b: V): Finding[];
  readonly firstSight?: FirstSight<V>;
  /** Whoever searches for Frau Berger doesn't mean Otto. */
  isSearchedOtherwise?(search: V, record: V): boolean;
  /** All fields but the names, whatever these are. */
  compareDetails(a: V, b: V): Finding[];
  /** Two records are compared when they share a value of these resolvers, */
  readonly keyResolvers: readonly (keyof V)[];
  /** or one of these texts, */
  strongKeysOf(values: V): string[];
  /** or one of these that few entities hold. */
  weakKeysOf(values: V): string[];
  /** Records that begin alike in these are next to each other: see `content-order.ts`. */
  readonly orderResolvers: readonly [keyof V, keyof V, keyof V];
  /** What `exclude` and `against` read: records that are equal in it say the same. */
  readonly markResolvers: readonly (keyof V)[];
  /** What alone tells parties apart that are called alike. */
  readonly tellingResolvers: readonly (keyof V)[];
  /** What a record may take over from others of its party, which know more of him. */
  readonly sharedResolvers: readonly (keyof V)[];
  /** What hardly two who are called alike have in common. */
  readonly identifyingResolvers: readonly (keyof V)[];
  /** By whose initials he is known all the same, also misspelt. */
  readonly nameResolvers: readonly (keyof V)[];
  /** What tells where he lives. */
  readonly homeResolvers: readonly (keyof V)[];
  /** His name with each of his homes: hardly two are called alike in one. */
  namesAtHome?(values: V): string[];
  /** What two of one name and town have in common, too. */
  readonly vague?: readonly Level[];
  /** What a reviewer should see, however much speaks for a link. */
  readonly doubtful: readonly Level[];
  /** Whether so little is told of a party that reviewers are asked whose name it is. */
  isBare?(values: V): boolean;
  /** Whether two entities are two parties, whatever speaks for a link, and a reviewer for it. */
  exclude(a: readonly V[], b: readonly V[]): boolean;
  /** Whether both have a number that is of one party alone; without it, there is no such number. */
  haveOneNumber?(a: readonly V[], b: readonly V[]): boolean;
  /** Points that all records of two entities take from a link between them; infinitely many keep the two apart. */
  against(a: readonly V[], b: readonly V[], findings: readonly Finding[]): number;
}
