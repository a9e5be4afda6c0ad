/** Why there is no list of an instance's entities. */
export type DatasetsErrorCode =
  'not-ready' | 'unsupported' | 'unauthorized' | 'sql-failed' | 'download-failed' | 'unknown';

/** How far the list of all entities of a cloud instance is. */
export interface DatasetsStatus {
  /** Null when there is no list yet. */
  instanceId: string | null;
  phase: 'idle' | 'checking' | 'running' | 'downloading' | 'ready' | 'failed' | 'analytics-disabled';
  /** The entities in the list, once it is there. */
  totalCount: number | null;
  /** While the query runs. */
  sqlState?: 'QUEUED' | 'RUNNING';
  /** The entities so far, while they are downloaded. */
  downloadedRows?: number;
  /** When the service had the answer ready, in its own words. */
  resultTime?: string | null;
  /** Whether the list tells the sources of each entity. */
  hasSourceField?: boolean;
  error?: { code: DatasetsErrorCode; detail: string };
}

/** Anything can be a source's name, "__proto__" too: make these with `Object.fromEntries`, and read their entries. */
export type CountBySource = { readonly [source: string]: number };

export interface EntityListRow {
  entityId: string;
  /** How many records it has. */
  size: number;
  /** How many of them come from each source; absent where none is known. */
  sources?: CountBySource;
}

export interface EntityListPage {
  offset: number;
  dir: 'asc' | 'desc';
  rows: EntityListRow[];
  /** Of a region: at least so many. */
  totalCount: number;
  hasMore: boolean;
}

export interface EntityListMatches {
  rows: EntityListRow[];
  /** There are more than were asked for. */
  truncated: boolean;
}

/** How the sources of an instance's entities overlap. */
export interface SourceOverlapAggregate {
  /** Each set of sources that entities have, and how many have exactly it; in the order of their first entity. */
  combos: { sources: string[]; count: number }[];
  /** The entities with records of each source. */
  sourceSizes: CountBySource;
  /** The records of each source. */
  sourceRecords: CountBySource;
  /** Rare combinations were left out. */
  truncated: boolean;
}

export interface ExternalSourceOverlap {
  /** There is a list that tells sources. */
  available: boolean;
  /** Null when it can't be read. */
  aggregate: SourceOverlapAggregate | null;
  resultTime?: string | null;
}
