import type { NormalizedContent, RecordContent, SearchParameters, UseCase } from '../record.ts';
import type { Finding } from './evidence.ts';
import type { EntityNumbers } from './rarity.ts';
import type { SearchScore } from './searches/search.ts';
import type { Values } from './texts.ts';
import type { Handle } from './value-index.ts';

/** A configuration file, checked and compiled once at the start. */
export interface RuleBook {
  readonly useCase: UseCase;
  /** Doubtful joins wait for a reviewer. */
  readonly isDeferring: boolean;
  /** The rules that link records, but for those that are switched off. */
  readonly linkRuleIDs: ReadonlySet<string>;
  normalized(content: RecordContent): NormalizedContent;
  values(content: RecordContent | SearchParameters): Values;
  /** Values on their way from one thread to another: as a text, they take half as long. */
  textOf(values: Values): string;
  valuesIn(text: string): Values;
  /** Values that records of one entity hold for the configuration's consistency keys; null without such keys. */
  consistencyValues(values: readonly Values[]): { key: string; value: string; count: number }[] | null;
  createIndex(entities: EntityNumbers): RecordIndex;
}

/** What speaks for two records being of one party. */
export interface Evidence {
  /** Enough for a link. */
  readonly isEnough: boolean;
  /** Powers of ten against the likeliest other explanation. */
  readonly points: number;
  /** Too little to bring groups of records together that are each sure of themselves. */
  readonly isGuess: boolean;
  /** So little that a reviewer should see it. */
  readonly isDoubtful: boolean;
  readonly findings: readonly Finding[];
}

/** The records of an entity, as far as they differ in what keeps entities apart. */
export type Marks = readonly Values[];

/** Two rows of `JudgedRows`, the first one in front. */
export interface RowPair {
  readonly a: number;
  readonly b: number;
  readonly evidence: Evidence;
}

/**
 * Records that are judged together, by what they say and nothing else: not by the order in which they came. Those that say
 * the same are one row.
 */
export interface JudgedRows {
  readonly rows: readonly (readonly Handle[])[];
  /** Whether what is found between two rows takes in what the others of their groups say. */
  readonly isOfGroups: boolean;
  /** -1 if the record isn't judged. */
  rowOf(handle: Handle): number;
  /** While `work` runs, the groups tell how many parties hold a value, and not the entities that there are. */
  withGroups<T>(work: () => T): T;
  /** Tells which rows are one party by now; a group has the number of one of its rows. At first, each is of its own. */
  regroup(groupNumberOf: (row: number) => number): void;
  /** The pairs that are linked, or nearly so, each once. Undefined where somebody else may have the thread. */
  nearPairs(): Iterable<RowPair | undefined>;
  /** Those who share what has turned out to be of few parties. */
  furtherPairs(): Iterable<RowPair | undefined>;
  evidenceBetween(a: number, b: number): Evidence;
  /** All that a row says is true of several other parties, as the mere name Jean Martin. */
  mayBeOfSeveral(row: number): boolean;
}

/** The records in memory, found by their values. */
export interface RecordIndex {
  /** Takes the values over: lists that other records hold too are replaced by theirs, to save memory. */
  add(handle: Handle, values: Values): void;
  remove(handle: Handle): void;
  valuesOf(handle: Handle): Values;
  /**
   * The records that this one is linked with, or nearly so. Where those are enough to whom it surely belongs, fewer are
   * compared: all are judged later.
   */
  partnersOf(handle: Handle, options?: { areSureEnough: boolean }): Map<Handle, Evidence>;
  /** The others that say the same. They may be thousands: whoever needs one of them stops there. */
  equalsOf(handle: Handle): Iterable<Handle>;
  /** Those who say the same are one row, unless `divide` makes several of them. Nothing may come or go meanwhile. */
  judge(handles: readonly Handle[], divide: (equals: Handle[]) => Handle[][]): JudgedRows;
  /** Texts by which whoever has this record is known, also when his name is misspelt: his mailbox or the like. */
  knownNamesOf(handle: Handle): readonly string[];
  /** Whether the two surely are one although several people are known by these. */
  areSureWithout(names: readonly string[], a: Handle, b: Handle): boolean;
  /** Whatever their entities say. */
  evidenceBetween(a: Handle, b: Handle): Evidence;
  /** Reviewers are asked who the record is, if few have its name. */
  isBare(handle: Handle): boolean;
  /** Those of whom nothing is told but a name that this record has, too. */
  bareNamesakesOf(handle: Handle): Handle[];
  merge(a: Marks, b: Marks): Marks;
  /** Nothing in the records of two entities keeps them apart; without `evidence`, nothing that speaks for them is known. */
  fits(a: Marks, b: Marks, evidence?: Evidence): boolean;
  /** A reviewer may join what differs in its names only. */
  fitsByHand(a: Marks, b: Marks): boolean;
  /** Whether a third record says all that the two have in common. */
  sharesNoMore(a: Handle, b: Handle, known: Handle): boolean;
  /** Whether nothing speaks for a link but, say, a name and a town. */
  isVague(evidence: Evidence): boolean;
  /** Whether something speaks for two, however much they have in common: different dates, or a sister's name. */
  mayBeTwo(evidence: Evidence): boolean;
  /** Whether both have a number that is of one party alone, wherever it moves to and whatever name it takes. */
  haveOneNumber(a: Marks, b: Marks): boolean;
  /** Whether the one entity says something by which it may exclude others, and the other doesn't. */
  tellsMore(a: Marks, b: Marks): boolean;
  /** A text by which entities that exclude each other are always sorted the same way. */
  leastOf(marks: Marks): string;
  /** Null: there is no set of this name. */
  search(parameters: SearchParameters, ruleSetName: string): SearchHits | null;
  readonly searchRuleSetNames: readonly string[];
}

export interface SearchHits {
  hits: ReadonlySet<Handle>;
  /** Of an entity that agrees in everything. */
  mostPoints: number;
  /** All hits among an entity's records have half of the name, and the others tell another one, or nothing else agrees. */
  isSomebodyElse(members: readonly { handle: Handle }[]): boolean;
  /** Of an entity by its hit records. */
  scoreOf(hits: readonly Handle[]): SearchScore;
  rulesOf(handle: Handle): readonly string[];
}
