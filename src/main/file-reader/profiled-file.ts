/*
 * Reads a table file once, works out the kind of each column, and answers questions about filtered
 * rows from memory. One result is kept in `latest`, so looking at another file replaces it.
 * profileFile and previewRows get it through profiled and narrow it down with matching; eachRow
 * reuses it only while the file is unchanged and was read to its end.
 */
import { statSync } from 'node:fs';
import {
  type ColumnKind,
  deriveMatch,
  type FilterChip,
  type IndexedField,
  inferKind,
  TableIndex,
} from '../../shared/column-profile.ts';
import type { FileProfile, FileRow, PreviewRows } from '../../shared/file-profile.ts';
import type { FailedRow } from '../../shared/ipc-contracts/common.ts';
import { eachRawRow, type PlacedRow, readRawRows } from './read-rows.ts';

const MAX_PROFILE_ROWS = 100_000;
const PREVIEW_ROWS = 200;

interface Column extends IndexedField<FileRow> {
  kind: ColumnKind;
}

interface ProfiledFile {
  filePath: string;
  /** Changes with the file. */
  stamp: string;
  columns: readonly Column[];
  index: TableIndex<FileRow>;
  /** Of each row of the index. */
  places: readonly number[];
  failed: readonly FailedRow[];
  truncatedAt100k: boolean;
  sheet: string | undefined;
}

/** Filters, kinds and pages change many times while a user looks at one file. */
let latest: ProfiledFile | undefined;

/**
 * Size and time of change stand for the content. A file that is gone has no stamp.
 */
function stampOf(filePath: string): string | undefined {
  const found = statSync(filePath, { throwIfNoEntry: false });
  return found && `${found.size} ${found.mtimeMs}`;
}

function profiled(filePath: string): ProfiledFile {
  // Taken before the file is read: if it changes in between, the old stamp no longer fits and the
  // next call reads it again.
  const stamp = stampOf(filePath);
  // A file that is gone by now can still be looked at; only its import has to fail.
  if (latest?.filePath === filePath && (!stamp || latest.stamp === stamp)) return latest;

  // One row more than is profiled tells a full file from a cut one: 100,000 rows are complete,
  // 100,001 are not.
  const { columns, rows: found, failed, sheet } = readRawRows(filePath, MAX_PROFILE_ROWS + 1);
  const rows = found.slice(0, MAX_PROFILE_ROWS).map(({ values }) => values);
  latest = {
    filePath,
    stamp: stamp ?? '',
    columns: columns.map((id) => {
      // Each row has every column, with '' where the file has no cell. Kinds, filters and profiles
      // see trimmed values; the preview shows them as they were read.
      const getValue = (row: FileRow) => row[id]!.trim();
      return { id, getValue, kind: inferKind(rows.map(getValue)) };
    }),
    index: new TableIndex(rows),
    places: found.map(({ place }) => place),
    failed,
    truncatedAt100k: found.length > MAX_PROFILE_ROWS,
    sheet,
  };
  return latest;
}

/** Every row of a file. Most imports follow a look at the same file, and a workbook takes seconds to read. */
export function* eachRow(filePath: string): Generator<PlacedRow | FailedRow, undefined> {
  // A file that is gone has no stamp to match, so it is read anew and fails here, while profiled
  // would still show it.
  if (latest?.filePath !== filePath || latest.stamp !== stampOf(filePath) || latest.truncatedAt100k) {
    return yield* eachRawRow(filePath);
  }
  const { index, places, failed } = latest;
  // Failed rows come first, out of the order of the file; `place` tells where each belongs.
  yield* failed;
  for (const [position, values] of index.rows.entries()) yield { place: places[position]!, values };
}

/** The positions of the rows that pass every filter. */
function matching({ index, columns }: ProfiledFile, chips: readonly FilterChip[]): Int32Array {
  const searched = columns.map(({ getValue }) => getValue);
  const passes = index.passing({ chips, term: '', fields: columns, searched });
  // Positions ascend, so filtered rows keep the order of the file: passes of 1, 0, 1 leave
  // positions 0 and 2.
  const all = Int32Array.from(index.rows.keys());
  return passes ? all.filter((position) => passes[position] === 1) : all;
}

export function profileFile(
  filePath: string,
  filters: readonly FilterChip[] = [],
  kindOverrides: Readonly<Record<string, ColumnKind>> = {},
): FileProfile {
  const file = profiled(filePath);
  const { columns, index, truncatedAt100k, sheet } = file;
  const shown = matching(file, filters);
  const profiles = columns.map(({ id, getValue, kind: inferred }) => {
    // A column may be called "constructor"; without hasOwn, it would find the member that every
    // object inherits. The kind chosen here shapes the profile alone: matching has already used
    // the inferred one.
    const kind = (Object.hasOwn(kindOverrides, id) && kindOverrides[id]) || inferred;
    const match = deriveMatch(kind);
    return [id, { ...index.profile(getValue, kind, match, shown), kind, match }] as const;
  });
  return {
    filePath,
    columns: columns.map(({ id }) => id),
    preview: Array.from(shown.subarray(0, PREVIEW_ROWS), (position) => index.rows[position]!),
    totalRows: shown.length,
    truncatedAt100k,
    ...(sheet !== undefined && { sheet }),
    sizeBytes: statSync(filePath, { throwIfNoEntry: false })?.size ?? 0,
    profiles: Object.fromEntries(profiles),
  };
}

export function previewRows(
  filePath: string,
  filters: readonly FilterChip[],
  offset: number,
  limit: number,
): PreviewRows {
  const file = profiled(filePath);
  const shown = matching(file, filters);
  // A negative offset starts at the first row and a negative limit gives no rows. Of 450 rows,
  // offset 400 with limit 100 gives the last 50, and totalRows stays 450.
  const start = Math.max(0, offset);
  const page = shown.subarray(start, start + Math.max(0, limit));
  return { rows: Array.from(page, (position) => file.index.rows[position]!), totalRows: shown.length };
}
