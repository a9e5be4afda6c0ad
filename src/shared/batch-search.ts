import type { BatchSearchIssue } from './batch-search-preflight.ts';
import type { SyncInfo } from './config-sync.ts';
import type { CoherenceTier } from './fingerprint.ts';
import type { FullNameMode } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import type { BatchSearchRowStatus } from './ipc-contracts/screening.ts';

/** So many entities are kept for a row. */
export const MAX_HITS_PER_ROW = 100;

/** One row of the file with what was found for it. */
export interface BatchSearchRow {
  /** Its number in the file, from 1. */
  row: number;
  /** Column name to text. */
  input: Record<string, string>;
  status: BatchSearchRowStatus;
  /** Why it was skipped. */
  reason?: SkipReason;
  /** Why the line can't be read, or why its search failed. */
  error?: string;
  /** In the engine's order. */
  hits: BatchSearchHit[];
  /** The matches that the engine counted, where it tells. */
  totalHits?: number;
  /** There are, or may be, more than were kept. */
  moreHits?: boolean;
  /** Absent for a run that was compared with none. */
  change?: RowChange;
}

export type SkipReason = 'unparseable' | 'empty-row' | 'no-searchable-value';

export type RowChangeKind = 'new-row' | 'row-changed' | 'new-match' | 'match-lost' | 'unchanged' | 'not-compared';

/** What is different from the list's run before. */
export interface RowChange {
  kind: RowChangeKind;
  /** The ids of the records that match now and didn't before. */
  newRecords: string[];
  lostRecords: string[];
  /** Records that matched both times, in another entity. */
  entityMoves: { recordId: string; from: string; to: string }[];
  /** The earlier values of a changed row. */
  previousInput?: Record<string, string>;
  /** The earlier hits with a record that was lost. */
  lostEntities?: { entityId: string; label: string }[];
}

/** One entity that was found for a row. */
export interface BatchSearchHit {
  /** Its place in the engine's answer, from 1. */
  rank: number;
  entityId: string;
  label: string;
  recordCount: number;
  sources: string[];
  score?: number;
  hitScore?: number;
  /** The rules that each record was matched by. */
  hitsByRecord?: Readonly<Record<string, readonly string[]>>;
  rulesFired?: string[];
  /** The fields in which some record has a value of the row. */
  matchedFields?: string[];
  /** How many different values the entity has in each field of its fingerprint. */
  fingerprint?: Record<string, number>;
  coherence?: CoherenceTier;
}

export interface BatchSearchRowCounts {
  rows: number;
  matched: number;
  noHit: number;
  skipped: number;
  error: number;
  notRun: number;
  filtered: number;
  hits: number;
  uniqueEntities: number;
}

/** An entity that more than one row hit. */
export interface SharedEntity {
  entityId: string;
  label: string;
  /** How many rows hit it. */
  rows: number;
  /** The three smallest row numbers. */
  rowNumbers: number[];
  recordCount: number;
  sources: string[];
  rules: string[];
  coherence?: CoherenceTier;
}

/** What the columns that weren't searched have to do with the outcome. */
export interface ContextColumn {
  column: string;
  values: { value: string; rows: number; matched: number }[];
  other: { rows: number; matched: number } | null;
}

export interface BatchSearchSummary {
  /** `to` is null for the last bin, which has no end. */
  hitsPerRow: { from: number; to: number | null; count: number }[];
  /** Null where the engine gives no hit scores. */
  topHitScore: { from: number; to: number; count: number }[] | null;
  /** `alone` counts the hits that no other rule found. */
  rules: { id: string; hits: number; rows: number; alone: number }[];
  /** The hits by how many rules found them. */
  corroboration: { one: number; two: number; threePlus: number };
  entities: SharedEntity[];
  resolution: { hits: number; uniqueEntities: number; records: number; sources: number };
  context: ContextColumn[];
  fillRates: { column: string; fieldId: string; filled: number }[];
}

/** What an engine tells about the entities that it finds. */
export interface SearchCapabilities {
  score: boolean;
  hitScore: boolean;
  hits: boolean;
  totalCount: boolean;
}

export interface BatchSearchFailure {
  code: 'connection-changed' | 'rule-set' | 'too-many-errors';
  detail: string;
}

/** All that an auditor needs to know of a run. */
export interface BatchSearchMetadata {
  runId: string;
  ambletVersion: string;
  profile: { profileId: string; name: string; tags: readonly string[]; schema: string };
  searchRules: { requested: string; used: string };
  /** Null when the engine's rules couldn't be read. */
  config: RuleConfigVersion | null;
  input: { fileName: string; sha256: string; sizeBytes: number; rows: number; columns: string[] };
  columnMapping: ColumnMapping;
  /** The columns that weren't searched. */
  contextColumns: string[];
  maxHitsPerRow: number;
  /** The fields that each rule reads. */
  ruleFields: Record<string, string[]>;
  fullName?: FullNameMode;
  capabilities: SearchCapabilities;
  startedAt: string;
  finishedAt: string;
  outcome: 'complete' | 'canceled' | 'failed';
  error?: BatchSearchFailure;
  counts: BatchSearchRowCounts;
  warnings: BatchSearchIssue[];
  /** The screening list whose file was searched. */
  list?: { listId: string; name: string; versionId: string; previousRunId?: string };
}

/** With more of the rules that were fetched from an instance. */
export type RuleConfigVersion = { sha256: string } & Partial<SyncInfo>;

/** A run that has ended. Its rows may be more than fit into memory: they are asked for page by page. */
export interface BatchSearchResult {
  metadata: BatchSearchMetadata;
  summary: BatchSearchSummary;
  /** Why its list couldn't keep it. */
  notKept?: string;
}

export interface BatchSearchProgress {
  runId: string;
  phase: 'reading' | 'searching' | 'done' | 'canceled' | 'failed';
  /** The rows of the file. */
  total: number;
  /** Those that are settled. */
  done: number;
  matched: number;
  noHit: number;
  skipped: number;
  filtered: number;
  errors: number;
  error?: BatchSearchFailure;
}

/** What can be chosen before a file is searched. */
export interface BatchSearchPlan {
  /** `ruleCount` is null when the rules of the set aren't known. */
  ruleSets: { name: string; ruleCount: number | null }[];
  ruleConfigKnown: boolean;
  canSelectRuleSet: boolean;
  capabilities: SearchCapabilities;
}
