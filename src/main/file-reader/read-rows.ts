import { extname } from 'node:path';
import type { FileRow } from '../../shared/file-profile.ts';
import type { FailedRow } from '../../shared/ipc-contracts/common.ts';
import { csvSource } from './csv-source.ts';
import { type DataBytes, fileBytes } from './data-bytes.ts';
import { textBlocks } from './decode-text.ts';
import { FileProblem } from './file-problem.ts';
import { jsonSource } from './json-source.ts';
import { isWorkbook, sheetSource } from './sheet-source.ts';
import { isBlank, isFailed, type ReadRow, type SourceRow, type TableSource } from './table-source.ts';

export interface PlacedRow {
  /** Where the user finds it in the file. */
  place: number;
  values: FileRow;
}

export interface FileTable {
  columns: string[];
  rows: PlacedRow[];
  failed: FailedRow[];
  /** The sheet that was read, when it isn't the first of its workbook. */
  sheet: string | undefined;
}

export interface IndexedRow {
  /** Its number in the file, from 1. */
  row: number;
  values: FileRow;
  /** Why nobody can read it. */
  parseError?: string;
}

export interface IndexedTable {
  columns: string[];
  rows: IndexedRow[];
  /** There were more rows than were wanted. */
  truncated: boolean;
}

/** The rows to import, or the first of them. */
export function readRawRows(path: string, maxRows?: number): FileTable {
  const extension = extname(path).toLowerCase();
  const source = openSource(fileBytes(path), extension, maxRows);
  const rows: ReadRow[] = [];
  const failed: FailedRow[] = [];
  for (const row of filledRows(source, extension)) {
    if (rows.length === maxRows) break;
    if (isFailed(row)) failed.push(row);
    else rows.push(row);
  }
  if (rows.length === 0 && failed[0]) throw new FileProblem('noRows', failed[0]);
  const columns = usedColumns(source.header, rows);
  return {
    columns: rows.length === 0 ? [] : columns.map(({ name }) => name),
    rows: rows.map(({ place, cells }) => ({ place, values: toRow(columns, cells) })),
    failed,
    sheet: source.sheet,
  };
}

/** The rows to import, one by one: there may be more than the memory can hold. */
export function* eachRawRow(path: string): Generator<PlacedRow | FailedRow, undefined> {
  const extension = extname(path).toLowerCase();
  const source = openSource(fileBytes(path), extension);
  let columns: Column[] = [];
  for (const row of filledRows(source, extension)) {
    // Those of JSON come up with its rows.
    if (columns.length !== source.header.length) columns = namedColumns(source.header);
    yield isFailed(row) ? row : { place: row.place, values: toRow(columns, row.cells) };
  }
}

/** Every row with its number, so that results can name the rows that the user sees in the file. */
export function readIndexedRows(
  bytes: Uint8Array,
  extension: string,
  maxRows = Number.POSITIVE_INFINITY,
): IndexedTable {
  const source = openSource(bytes, extension, maxRows + 1);
  const found: SourceRow[] = [];
  let length = 0;
  for (const row of source.rows) {
    found.push(row);
    if (isFailed(row) || !isBlank(row.cells)) length = found.length;
    if (length > maxRows) break;
  }
  const rows = found.slice(0, Math.min(length, maxRows));
  const columns = usedColumns(source.header, rows);
  return {
    columns: columns.map(({ name }) => name),
    rows: rows.map((row, index) =>
      isFailed(row)
        ? { row: index + 1, values: toRow(columns, []), parseError: row.error }
        : { row: index + 1, values: toRow(columns, row.cells) },
    ),
    truncated: length > maxRows,
  };
}

const isJson = (extension: string) => ['.json', '.jsonl', '.ndjson'].includes(extension);

function openSource(bytes: DataBytes, extension: string, maxRows?: number): TableSource {
  if (isJson(extension)) return jsonSource(bytes);
  const isSheet = extension !== '.csv' && isWorkbook(bytes.subarray(0, 100));
  const table = isSheet ? sheetSource(bytes, maxRows) : csvSource(textBlocks(bytes));
  return withFirstRow({ ...table, rows: withoutFailures(table.rows) });
}

const EMAIL_ADDRESS = /^\s*[^\s@]+@[^\s@]+\.[^\s@.]+\s*$/;

/** Nobody calls a column by an email address: a table with one in its first row has no header, and that is somebody. */
function withFirstRow(table: TableSource): TableSource {
  const { header, headerPlace: place, rows } = table;
  if (place === undefined || !header.some((cell) => EMAIL_ADDRESS.test(cell))) return table;
  return { ...table, header: header.map(() => ''), rows: startingWith({ place, cells: [...header] }, rows) };
}

function* startingWith(first: SourceRow, others: Iterable<SourceRow>): Generator<SourceRow, undefined> {
  yield first;
  yield* others;
}

/** What a formula that failed leaves in a table that was saved as text. It is no value, though many rows may share it. */
const FAILED_FORMULA = /^(?:#(?:N\/A|NV|NULL!|DIV\/0!|VALUE!|WERT!|REF!|BEZUG!|NAME\?|NUM!|ZAHL!)|Err:5\d\d)$/;

function* withoutFailures(rows: Iterable<SourceRow>): Generator<SourceRow, undefined> {
  for (const row of rows) {
    if (isFailed(row)) yield row;
    else yield { ...row, cells: row.cells.map((cell) => (FAILED_FORMULA.test(cell) ? '' : cell)) };
  }
}

function* filledRows({ rows }: TableSource, extension: string): Generator<SourceRow, undefined> {
  for (const row of rows) {
    // An object without a value is somebody's record; an empty line is none.
    if (isFailed(row) || isJson(extension) || !isBlank(row.cells)) yield row;
  }
}

interface Column {
  name: string;
  position: number;
}

/** Gives each column a name of its own. */
function namedColumns(header: readonly string[]): Column[] {
  // Rows are objects, in which a value of this name would get lost.
  const taken = new Set(['__proto__']);
  return header.map((given, position) => {
    const base = given.trim() || `Column ${position + 1}`;
    let name = base;
    for (let copy = 2; taken.has(name); copy++) name = `${base} (${copy})`;
    taken.add(name);
    return { name, position };
  });
}

/** Without those that have neither a name nor a value, of which many sheets have some. */
function usedColumns(header: readonly string[], rows: readonly SourceRow[]): Column[] {
  const isUsed = header.map((name) => name.trim() !== '');
  if (isUsed.includes(false)) {
    for (const row of rows) {
      if (isFailed(row)) continue;
      for (const [position, cell] of row.cells.entries()) if (cell?.trim()) isUsed[position] = true;
    }
  }
  return namedColumns(header).filter(({ position }) => isUsed[position]);
}

function toRow(columns: readonly Column[], cells: readonly string[]): FileRow {
  const row: FileRow = {};
  for (const { name, position } of columns) row[name] = cells[position] ?? '';
  return row;
}
