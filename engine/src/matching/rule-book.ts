import type { NormalizedContent, RecordContent, SearchParameters, UseCase } from '../record.ts';

/** The values that matching compares: one list of texts for each resolver of the configuration, in its order. */
export type Values = readonly (readonly string[])[];

/** A record's place in memory: a small number that is never used twice while the engine runs. */
export type Handle = number;

export interface ReviewPolicy {
  joinStrategy: 'merge' | 'defer';
  minRules: number;
  sufficientRuleIDs: ReadonlySet<string>;
  /** A join that rests on nothing else is always weak. */
  doubtfulRuleIDs: ReadonlySet<string>;
}

/** A configuration file, checked and compiled once at the start. */
export interface RuleBook {
  readonly useCase: UseCase;
  /** Absent: no join is ever weak. */
  readonly review: ReviewPolicy | null;
  normalized(content: RecordContent): NormalizedContent;
  values(content: RecordContent | SearchParameters): Values;
  /** Values that records of one entity hold for the configuration's consistency keys; null without such keys. */
  consistencyValues(values: readonly Values[]): { key: string; value: string; count: number }[] | null;
  /** Both sides have values for a doubtful resolver and share none. */
  isDoubtful(a: Values, b: Values): boolean;
  /** Rules that hold with a typing error only score 0.8 in a review case, the others 1. */
  reviewScore(ruleID: string): number;
  /** It only counts where no other rule holds. */
  isLastResort(ruleID: string): boolean;
  /** Order of the link set, for edges and hits. */
  readonly linkRuleIDs: readonly string[];
  createIndex(entityOf: (handle: Handle) => number): RecordIndex;
}

export interface Consistency {
  marksOf(values: Values): Marks;
  merge(a: Marks, b: Marks): Marks;
  fits(a: Marks, b: Marks): boolean;
  /** A reviewer may join what differs in a way that has no name: a first name, say, that no list knows as another's. */
  fitsByHand(a: Marks, b: Marks): boolean;
  /** A text by which entities that exclude each other are always sorted the same way. */
  leastOf(marks: Marks): string;
}
/** Values of the entity's records, one for each difference that counts. */
export type Marks = readonly Values[];

/** The records in memory, found by their values. */
export interface RecordIndex {
  /** Takes the values over: lists that other records hold too are replaced by theirs, to save memory. */
  add(handle: Handle, values: Values): void;
  remove(handle: Handle): void;
  valuesOf(handle: Handle): Values;
  /** The records that a rule of the link set links with this one, each with its rules in the set's order. */
  partnersOf(handle: Handle): Map<Handle, readonly string[]>;
  /** Rules of the link set that hold between two records, whatever the index knows. */
  rulesBetween(a: Values, b: Values): readonly string[];
  /** Null: there is no set of this name. */
  search(parameters: SearchParameters, ruleSetName: string): SearchHits | null;
  readonly searchRuleSetNames: readonly string[];
  /** What keeps two entities apart: marks are gathered over their records. */
  readonly consistency: Consistency;
}

export interface SearchHits {
  rulesByRecord: { keys(): Iterable<Handle>; has(handle: Handle): boolean; get(handle: Handle): readonly string[] };
  /** Of a record that agrees in everything. */
  bestScore: number;
  /** Scores of an entity by its hit records; `all` are all of its records. */
  scoreOf(hit: readonly Handle[], all: readonly Handle[]): { score: number; hitScore: number };
}
