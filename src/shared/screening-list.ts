import type { BatchSearchMetadata, BatchSearchRowCounts } from './batch-search.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import type { ScreeningRowFilter } from './ipc-contracts/screening.ts';

/** A file that is screened again and again, with its last runs. */
export interface ScreeningList {
  id: string;
  name: string;
  createdAt: string;
  updatedAt: string;
  /** Tells a row from the others in every version of the file. */
  keyColumn: string | null;
  columnMapping: ColumnMapping;
  searchRules: string;
  rowFilter: ScreeningRowFilter | null;
  /** The oldest first. Only the file of the last one is kept. */
  versions: ScreeningListVersion[];
  /** The oldest first. */
  runs: ScreeningListRun[];
  /** A list without it is pinned too. */
  permanent?: boolean;
}

export interface ScreeningListVersion {
  versionId: string;
  fileName: string;
  sha256: string;
  sizeBytes: number;
  importedAt: string;
  rows: number;
  columns: string[];
}

export interface ScreeningListRun {
  runId: string;
  versionId: string;
  startedAt: string;
  finishedAt: string;
  outcome: BatchSearchMetadata['outcome'];
  counts: BatchSearchRowCounts;
  configSha256: string | null;
}

/** What a newer file would change, row by row. */
export interface VersionDiff {
  added: number;
  removed: number;
  changed: number;
  unchanged: number;
}

export interface ScreeningListUpdatePreview {
  /** The file is no newer version of the list's. */
  columnsChanged: boolean;
  rows: VersionDiff;
}

/** The list that a file belongs to. */
export interface ScreeningListMatch {
  list: ScreeningList;
  /** The rows of the file whose key the list knows. */
  sharedKeys: number;
  rows: VersionDiff;
}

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

export interface RemovedRow {
  key: string;
  input: Record<string, string>;
  /** How many records it matched. */
  records: number;
}

export interface ScreeningRunDiff {
  previousRunId: string;
  /** The rules were others. */
  configChanged: boolean;
  counts: Record<RowChangeKind | 'removed-row', number>;
}

/** Pinned lists stay until they are deleted. */
export const isPinned = ({ permanent }: Pick<ScreeningList, 'permanent'>): boolean => permanent !== false;

const DAY_MS = 86_400_000;

/** When a list leaves the history: some days after its last run. Null for one that is pinned. */
export function screeningExpiresAt(
  list: Pick<ScreeningList, 'permanent' | 'createdAt' | 'runs'>,
  retentionDays: number,
): Date | null {
  if (isPinned(list)) return null;
  return new Date(Date.parse(list.runs.at(-1)?.finishedAt ?? list.createdAt) + retentionDays * DAY_MS);
}

/** With a second version, rows have been compared by their keys. */
export const keyColumnEditable = ({ versions }: Pick<ScreeningList, 'versions'>): boolean => versions.length <= 1;

const KEY_NAMES: readonly string[] = ['id', 'key', 'uid', 'entity_id', 'entityid', 'record_id', 'recordid'];

/** The column that looks like one with an id for each row. */
export function guessKeyColumn(columns: readonly string[]): string | null {
  return columns.find((column) => KEY_NAMES.includes(column.trim().toLowerCase())) ?? null;
}
