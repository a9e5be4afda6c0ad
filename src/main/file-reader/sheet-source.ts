import { type CellObject, type DenseWorkSheet, read, utils, type WorkBook } from '@e965/xlsx';
import { type DataBytes, MAX_TEXT_BYTES } from './data-bytes.ts';
import { FileProblem } from './file-problem.ts';
import { headingBelowTitle, TITLE_ROWS } from './heading.ts';
import { isBlank, type ReadRow, type TableSource } from './table-source.ts';
import { checkZip } from './zip-check.ts';

/** Of workbooks, old and new. */
const FIRST_BYTES = ['PK\x03\x04', '\xd0\xcf\x11\xe0', '\t\x00', '\t\x02', '\t\x04', '\t\x08'];
const DAY_MS = 86_400_000;
/** Of the year 9999: what has the format of a date and lies behind it is none. */
const LAST_DAY = 2_958_465;

export function isWorkbook(bytes: Uint8Array): boolean {
  const start = String.fromCharCode(...bytes.subarray(0, 100));
  // Web pages offer tables of their own kind under the name of a workbook.
  return FIRST_BYTES.some((first) => start.startsWith(first)) || /^(?:\xef\xbb\xbf)?\s*</.test(start);
}

/** The first sheet of a workbook, or so many rows of it below the header. An empty one is the cover of the next. */
export function sheetSource(file: DataBytes, maxRows?: number): TableSource {
  if (file.length > MAX_TEXT_BYTES) throw new FileProblem('largeSheet');
  const bytes = file.subarray(0, file.length);
  const sheetRows = maxRows === undefined ? 0 : TITLE_ROWS + 1 + maxRows;
  const tableOf = (workbook: WorkBook, position: number): SheetTable => {
    const table = tableIn(workbook, position);
    // Blank rows have taken the place of others.
    const lacksRows = table.isCut && table.rows.filter(({ cells }) => !isBlank(cells)).length < maxRows!;
    return lacksRows ? tableIn(readWorkbook(bytes, position, 0), position) : table;
  };
  const first = readWorkbook(bytes, 0, sheetRows);
  const cover = tableOf(first, 0);
  if (hasRows(cover)) return cover;
  for (const [position, sheet] of first.SheetNames.entries()) {
    if (position === 0 || first.Workbook?.Sheets?.[position]?.Hidden) continue;
    const table = tableOf(readWorkbook(bytes, position, sheetRows), position);
    if (hasRows(table)) return { ...table, sheet };
  }
  return cover;
}

interface SheetTable extends TableSource {
  rows: ReadRow[];
  /** The sheet has more rows than were read. */
  isCut: boolean;
}

const hasRows = ({ rows }: SheetTable) => rows.some(({ cells }) => !isBlank(cells));

function tableIn(workbook: WorkBook, position: number): SheetTable {
  const sheet = workbook.Sheets[workbook.SheetNames[position] ?? ''] as DenseWorkSheet | undefined;
  const firstYear = workbook.Workbook?.WBProps?.date1904 ? 1904 : 1900;
  const rows = Array.from(sheet?.['!data'] ?? [], (cells) =>
    Array.from(cells ?? [], (cell) => cellText(cell, firstYear)),
  );
  const top = rows.findIndex((cells) => !isBlank(cells));
  const start = top + headingBelowTitle(rows.slice(Math.max(0, top), top + TITLE_ROWS));
  // Below a title that stands alone, each column still has its values.
  const width = rows.reduce((widest, cells) => Math.max(widest, cells.length), 0);
  const header = Array.from({ length: width }, (_, column) => rows[start]?.[column] ?? '');
  const placed = rows.map((cells, index) => ({ place: index + 1, cells }));
  return {
    header,
    headerPlace: start + 1,
    rows: placed.slice(start + 1),
    isCut: sheet !== undefined && '!fullref' in sheet,
  };
}

function readWorkbook(bytes: Uint8Array, sheet: number, sheetRows: number): WorkBook {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  try {
    if (file.toString('latin1', 0, 2) === 'PK') checkZip(file);
    return read(file, {
      sheetRows,
      sheets: sheet,
      dense: true,
      raw: true,
      cellNF: true,
      cellText: false,
      cellHTML: false,
      cellFormula: false,
    });
  } catch (error) {
    if (error instanceof FileProblem) throw error;
    const isProtected = error instanceof Error && /password/i.test(error.message);
    throw new FileProblem(isProtected ? 'protectedSheet' : 'damagedSheet');
  }
}

/**
 * What the cell shows, save for numbers and dates that a sheet cuts short: 1.23457E+11, 1/15/25. A formula that failed,
 * such as #N/A, has no value, only the number of its error.
 */
function cellText(cell: CellObject | undefined, firstYear: number): string {
  if (cell?.v === undefined || cell.t === 'e') return '';
  const { v: value, z: format = 'General' } = cell;
  if (typeof value !== 'number') return utils.format_cell(cell);
  if (format === 'General') return numberText(value);
  if (hasDay(String(format)) && value >= 1) return value > LAST_DAY ? numberText(value) : dateText(value, firstYear);
  const shown = utils.format_cell(cell);
  if (isCutShort(shown, value)) return numberText(value);
  // The usual format of numbers has two decimals. Those of a phone number would be dialled.
  return Number.isInteger(value) ? shown.replace(/\.0+$/, '') : shown;
}

/** A phone number in a column of text is shown as 4.91711E+11, as are many others; a latitude may be rounded to 54.3. */
function isCutShort(shown: string, value: number): boolean {
  if (!/^[-+.,\d\sE]+$/.test(shown)) return false; // with a unit, such as 13% among others, it has to stay one
  const digitsOf = (text: string) => text.replace(/\D/g, '').replace(/^0+|0+$/g, '');
  return shown.includes('E') || !digitsOf(shown).includes(digitsOf(numberText(value)));
}

function numberText(value: number): string {
  // A sheet reckons with 15 digits, so that 0.1 + 0.2 is 0.3 there.
  return String(Number.isSafeInteger(value) ? value : Number(value.toPrecision(15)));
}

function hasDay(format: string): boolean {
  return /[dy]/i.test(format.replace(/"[^"]*"|\[[^\]]*\]|\\./g, ''));
}

/** Sheets count days from the start of 1900, which they take for a leap year, or of 1904. */
function dateText(days: number, firstYear: number): string {
  const dayBefore1900 = days < 60 ? Date.UTC(1899, 11, 31) : Date.UTC(1899, 11, 30);
  const start = firstYear === 1904 ? Date.UTC(1904, 0, 1) : dayBefore1900;
  const seconds = Math.round((days * DAY_MS) / 1000);
  const [day, time] = new Date(start + seconds * 1000).toISOString().split(/[T.]/);
  return time === '00:00:00' ? day! : `${day} ${time}`;
}
