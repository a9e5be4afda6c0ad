import { type CellObject, type DenseWorkSheet, read, utils, type WorkBook } from '@e965/xlsx';
import type { TableSource } from './table-source.ts';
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

/** The first sheet of a workbook, or so many rows of it below the header. */
export function sheetSource(bytes: Uint8Array, maxRows?: number): TableSource {
  const workbook = readWorkbook(bytes, maxRows === undefined ? 0 : maxRows + 1);
  const sheet = workbook.Sheets[workbook.SheetNames[0] ?? ''] as DenseWorkSheet | undefined;
  const firstYear = workbook.Workbook?.WBProps?.date1904 ? 1904 : 1900;
  const rows = Array.from(sheet?.['!data'] ?? [], (cells) =>
    Array.from(cells ?? [], (cell) => cellText(cell, firstYear)),
  );
  const start = rows.findIndex((cells) => cells.some((cell) => cell.trim() !== ''));
  // Below a title that stands alone, each column still has its values.
  const width = rows.reduce((widest, cells) => Math.max(widest, cells.length), 0);
  const header = Array.from({ length: width }, (_, position) => rows[start]?.[position] ?? '');
  return { header, rows: rows.slice(start + 1) };
}

function readWorkbook(bytes: Uint8Array, sheetRows: number): WorkBook {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  try {
    if (file.toString('latin1', 0, 2) === 'PK') checkZip(file);
    return read(file, {
      sheetRows,
      sheets: 0,
      dense: true,
      raw: true,
      cellNF: true,
      cellText: false,
      cellHTML: false,
      cellFormula: false,
    });
  } catch (error) {
    const isProtected = error instanceof Error && /password/i.test(error.message);
    throw new Error(`This spreadsheet is ${isProtected ? 'protected by a password' : 'damaged'}.`, { cause: error });
  }
}

/**
 * What the cell shows, save for numbers and dates that a sheet cuts short: 1.23457E+11, 1/15/25. A formula that failed,
 * such as #N/A, has no value, only the number of its error.
 */
function cellText(cell: CellObject | undefined, firstYear: number): string {
  if (cell?.v === undefined || cell.t === 'e') return '';
  const format = String(cell.z ?? 'General');
  if (typeof cell.v === 'number') {
    const isDate = hasDay(format) && cell.v >= 1;
    if (format === 'General' || (isDate && cell.v > LAST_DAY)) return numberText(cell.v);
    if (isDate) return dateText(cell.v, firstYear);
  }
  return utils.format_cell(cell);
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
