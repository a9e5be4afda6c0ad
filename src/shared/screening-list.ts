import type {
  BatchSearchHit,
  BatchSearchMetadata,
  BatchSearchRow,
  BatchSearchRowCounts,
  RowChange,
  RowChangeKind,
} from './batch-search.ts';
import { baseName, fileStem } from './file-names.ts';
import { cellOf, type FileRow } from './file-profile.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { type BatchSearchRowStatus, MAX_LIST_NAME_LENGTH, type ScreeningRowFilter } from './ipc-contracts/screening.ts';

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

/** The name of a file's list: it can't be as long as a file's, nor blank. */
export const listNameFor = (path: string): string =>
  (fileStem(path).trim() || baseName(path)).slice(0, MAX_LIST_NAME_LENGTH);

/**
 * What a screening reads and the file doesn't have. A search leaves such columns out: by a last name alone, it would
 * find people whom nobody has asked for.
 */
export function missingColumns(
  columns: readonly string[],
  { columnMapping, rowFilter }: Pick<ScreeningList, 'columnMapping' | 'rowFilter'>,
): string[] {
  const wanted = new Set(Object.keys(columnMapping).filter((column) => columnMapping[column]));
  if (rowFilter) wanted.add(rowFilter.column);
  return [...wanted].filter((column) => !columns.includes(column));
}

/** The list once the columns of its file have other names: what it says of them holds for those in their places. */
export function withColumnNames(list: ScreeningList, columns: readonly string[]): ScreeningList {
  const version = list.versions.at(-1);
  if (version?.columns.length !== columns.length) return list;
  const nameOf = (column: string) => columns[version.columns.indexOf(column)] ?? column;
  return {
    ...list,
    keyColumn: list.keyColumn === null ? null : nameOf(list.keyColumn),
    columnMapping: Object.fromEntries(
      Object.entries(list.columnMapping).map(([column, field]) => [nameOf(column), field]),
    ),
    rowFilter: list.rowFilter && { ...list.rowFilter, column: nameOf(list.rowFilter.column) },
    versions: [...list.versions.slice(0, -1), { ...version, columns: [...columns] }],
  };
}

const KEY_NAMES: readonly string[] = ['id', 'key', 'uid', 'entity_id', 'entityid', 'record_id', 'recordid'];

/** The column that looks like one with an id for each row. */
export function guessKeyColumn(columns: readonly string[]): string | null {
  return columns.find((column) => KEY_NAMES.includes(column.trim().toLowerCase())) ?? null;
}

/** How rows are told from each other, and what counts as a change of one. */
export type RowIdentity = Pick<ScreeningList, 'keyColumn' | 'columnMapping'>;

/** A row's searched values as one text: equal ones find the same. */
export function mappedValues(columnMapping: ColumnMapping): (input: FileRow) => string {
  const columns = Object.keys(columnMapping)
    .filter((column) => columnMapping[column])
    .sort();
  return (input) => JSON.stringify(columns.map((column) => cellOf(input, column).trim()));
}

/** What each row is known by in every version of a file: its key, or else its searched values. No two share one. */
export function rowKeys(inputs: readonly FileRow[], { keyColumn, columnMapping }: RowIdentity): string[] {
  const valuesOf = mappedValues(columnMapping);
  const keys = inputs.map((input) => {
    const key = keyColumn === null ? '' : cellOf(input, keyColumn).trim();
    return key ? `k:${key}` : `v:${valuesOf(input)}`;
  });
  // The second "a" becomes "a#2", but never where that is some row's own key.
  const taken = new Set(keys);
  const copies = new Map<string, number>();
  return keys.map((key) => {
    let copy = (copies.get(key) ?? 0) + 1;
    while (copy > 1 && taken.has(`${key}#${copy}`)) copy++;
    copies.set(key, copy);
    return copy === 1 ? key : `${key}#${copy}`;
  });
}

/** Compares the rows of a newer file with those of the list's. */
export function diffVersions(
  earlier: readonly FileRow[],
  newer: readonly FileRow[],
  identity: RowIdentity,
): VersionDiff {
  const valuesOf = mappedValues(identity.columnMapping);
  const earlierKeys = rowKeys(earlier, identity);
  const earlierValues = new Map(earlierKeys.map((key, at) => [key, valuesOf(earlier[at]!)]));
  const diff: VersionDiff = { added: 0, removed: 0, changed: 0, unchanged: 0 };
  for (const [at, key] of rowKeys(newer, identity).entries()) {
    const values = earlierValues.get(key);
    if (values === undefined) diff.added++;
    else diff[values === valuesOf(newer[at]!) ? 'unchanged' : 'changed']++;
  }
  diff.removed = earlier.length - diff.changed - diff.unchanged;
  return diff;
}

/** Whether a search, or the lack of one, came to a result that can be compared. */
export const isFinalStatus = (status: BatchSearchRowStatus): boolean => status !== 'error' && status !== 'not-run';

/** The records that a row matched, each with its entity. A hit that names no records stands for itself. */
function matchedRecords(hits: readonly BatchSearchHit[]): Map<string, string> {
  return new Map(hits.flatMap((hit) => recordsOf(hit).map((recordId) => [recordId, hit.entityId])));
}

function recordsOf({ entityId, hitsByRecord }: BatchSearchHit): string[] {
  return hitsByRecord ? Object.keys(hitsByRecord) : [`entity:${entityId}`];
}

export const matchedRecordCount = ({ hits }: BatchSearchRow): number => matchedRecords(hits).size;

/** What became of a row since the run before, in which it may not have been. */
export function changeOfRow(
  row: BatchSearchRow,
  previous: BatchSearchRow | undefined,
  valuesOf: (input: FileRow) => string,
): RowChange {
  const nothing = { newRecords: [], lostRecords: [], entityMoves: [] };
  if (!previous) return { kind: 'new-row', ...nothing };
  if (valuesOf(row.input) !== valuesOf(previous.input)) {
    return { kind: 'row-changed', ...nothing, previousInput: previous.input };
  }
  if (!isFinalStatus(row.status) || !isFinalStatus(previous.status)) return { kind: 'not-compared', ...nothing };

  const now = matchedRecords(row.hits);
  const before = matchedRecords(previous.hits);
  const newRecords = [...now.keys()].filter((id) => !before.has(id));
  const lostRecords = [...before.keys()].filter((id) => !now.has(id));
  // One that was beyond the hits that are kept looks new as soon as another one is gone.
  if ((row.moreHits || previous.moreHits) && newRecords.length + lostRecords.length > 0) {
    return { kind: 'not-compared', ...nothing };
  }
  const entityMoves = [...now].flatMap(([recordId, to]) => {
    const from = before.get(recordId);
    return from === undefined || from === to ? [] : [{ recordId, from, to }];
  });
  const lost = new Set(lostRecords);
  const lostEntities = previous.hits
    .filter((hit) => recordsOf(hit).some((id) => lost.has(id)))
    .map(({ entityId, label }) => ({ entityId, label }));
  return {
    kind: newRecords.length > 0 ? 'new-match' : lostRecords.length > 0 ? 'match-lost' : 'unchanged',
    newRecords,
    lostRecords,
    entityMoves,
    ...(lost.size > 0 && { lostEntities }),
  };
}
