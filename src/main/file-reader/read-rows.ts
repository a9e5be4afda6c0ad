import { readFileSync } from 'node:fs';
import { basename, extname } from 'node:path';
import type { FileRow } from '../../shared/file-profile.ts';
import { csvSource } from './csv-source.ts';
import { decodeText } from './decode-text.ts';
import { jsonSource } from './json-source.ts';
import { isWorkbook, sheetSource } from './sheet-source.ts';
import { type BrokenRow, isBroken, type SourceRow, type TableSource } from './table-source.ts';

export interface FileTable {
  columns: string[];
  rows: FileRow[];
  broken: BrokenRow[];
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

/** The rows to import: without those that are blank or broken. */
export function readRawRows(path: string, maxRows?: number): FileTable {
  const extension = extname(path).toLowerCase();
  const source = openSource(readDataFile(path), extension, maxRows);
  const rows: string[][] = [];
  const broken: BrokenRow[] = [];
  for (const row of source.rows) {
    if (rows.length === maxRows) break;
    if (isBroken(row)) broken.push(row);
    // An object without a value is somebody's record; an empty line is none.
    else if (isJson(extension) || !isBlank(row)) rows.push(row);
  }
  const columns = namedColumns(source.header, rows);
  return {
    columns: rows.length === 0 ? [] : columns.map(({ name }) => name),
    rows: rows.map((cells) => toRow(columns, cells)),
    broken,
  };
}

/** Every row with its number, so that results can name the rows that the user sees in the file. */
export function readIndexedRows(
  bytes: Uint8Array,
  extension: string,
  maxRows = Number.POSITIVE_INFINITY,
): IndexedTable {
  const source = openSource(bytes, extension, maxRows + 1);
  const found = [...source.rows];
  const length = 1 + found.findLastIndex((row) => isBroken(row) || !isBlank(row));
  const rows = found.slice(0, Math.min(length, maxRows));
  const columns = namedColumns(source.header, rows);
  return {
    columns: columns.map(({ name }) => name),
    rows: rows.map((row, index) =>
      isBroken(row)
        ? { row: index + 1, values: toRow(columns, []), parseError: row.error }
        : { row: index + 1, values: toRow(columns, row) },
    ),
    truncated: length > maxRows,
  };
}

const isJson = (extension: string) => extension === '.json' || extension === '.jsonl';
const isBlank = (cells: readonly string[]) => cells.every((cell) => cell.trim() === '');

function openSource(bytes: Uint8Array, extension: string, maxRows?: number): TableSource {
  if (isJson(extension)) return jsonSource(decodeText(bytes));
  if (extension !== '.csv' && isWorkbook(bytes)) return sheetSource(bytes, maxRows);
  return csvSource([decodeText(bytes)]);
}

const REASONS: Readonly<Record<string, string>> = {
  ENOENT: 'is no longer there',
  EISDIR: 'is a folder',
  ERR_FS_FILE_TOO_LARGE: 'is too large',
};

/** Says what is wrong with a file that can't be read, in words for people. */
export function readDataFile(path: string): Buffer {
  try {
    return readFileSync(path);
  } catch (error) {
    const reason =
      REASONS[(error as NodeJS.ErrnoException).code ?? ''] ?? "can't be read. Is it open in another program?";
    throw new Error(`"${basename(path)}" ${reason}.`, { cause: error });
  }
}

interface Column {
  name: string;
  position: number;
}

/** Gives each column a name of its own. Those with neither a name nor a value, which many sheets have, are left out. */
function namedColumns(header: readonly string[], rows: readonly SourceRow[]): Column[] {
  const names = header.map((name) => name.trim());
  const isUsed = names.map((name) => name !== '');
  if (isUsed.includes(false)) {
    for (const cells of rows) {
      if (isBroken(cells)) continue;
      for (const [position, cell] of cells.entries()) if (cell?.trim()) isUsed[position] = true;
    }
  }
  // Rows are objects, in which a value of this name would get lost.
  const taken = new Set(['__proto__']);
  return names.flatMap((given, position) => {
    if (!isUsed[position]) return [];
    const base = given || `Column ${position + 1}`;
    let name = base;
    for (let copy = 2; taken.has(name); copy++) name = `${base} (${copy})`;
    taken.add(name);
    return [{ name, position }];
  });
}

function toRow(columns: readonly Column[], cells: readonly string[]): FileRow {
  const row: FileRow = {};
  for (const { name, position } of columns) row[name] = cells[position] ?? '';
  return row;
}
