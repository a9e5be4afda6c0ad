import { parseWallClock } from '../date-time.ts';

const DAY_MS = 86_400_000;

/** Tables show a missing value as a dash. */
export function isBlank(cell: string): boolean {
  return cell === '' || cell === '—';
}

/** Pages show several blanks as one, and case makes no difference: in this form texts compare. */
export function comparable(text: string): string {
  const shown = /\s\s|[^\S ]|^ | $/.test(text) ? text.replace(/\s+/g, ' ').trim() || text : text;
  return shown.toLowerCase();
}

const WITH_THOUSANDS = /^\s*[-+]?[1-9]\d{0,2}(?:,\d{2,3})*,\d{3}(?:\.\d+)?\s*$/;

/** The cell as a number, NaN when it is none: "1,000" is one, and "52,5" isn't 525. */
export function numeric(cell: string): number {
  const number = Number(cell.includes(',') && WITH_THOUSANDS.test(cell) ? cell.replaceAll(',', '') : cell);
  if (number === 0 && cell.trim() === '') return Number.NaN;
  return Number.isFinite(number) ? number : Number.NaN;
}

/** What stands between the first and the second "@". */
export function domainOf(cell: string): string | undefined {
  const at = cell.indexOf('@');
  if (at === -1) return undefined;
  const end = cell.indexOf('@', at + 1);
  return cell.slice(at + 1, end === -1 ? undefined : end);
}

/** The country's code of a phone number that is written with one. No code is the beginning of another. */
export function callingCodeOf(cell: string): string | undefined {
  return /^\+(?:[17]|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})/.exec(cell.trimStart())?.[0];
}

// `parseWallClock` takes longer for 100,000 cells than all else that a profile does, so these forms have a short cut. It
// leaves out what needs a calendar: the days from the 29th on.
const ISO_FORM =
  /^[1-9]\d{3}-(?:0[1-9]|1[0-2])-(?:0[1-9]|1\d|2[0-8])(?:[T ](?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d(?:\.\d{3})?Z?)?$/;
const DAY_FIRST_FORM = /^(?:0[1-9]|1\d|2[0-8])\.(?:0[1-9]|1[0-2])\.[1-9]\d{3}$/;

/** The day that a cell names, as it is written there, counted from 1970; NaN when it names none. */
export function writtenDay(cell: string): number {
  if (ISO_FORM.test(cell)) return dayOf(cell, 0, 5, 8);
  if (DAY_FIRST_FORM.test(cell)) return dayOf(cell, 6, 3, 0);
  const time = parseWallClock(cell);
  return time === undefined ? Number.NaN : Math.floor(time / DAY_MS);
}

function dayOf(text: string, yearAt: number, monthAt: number, dayAt: number): number {
  const year = twoDigits(text, yearAt) * 100 + twoDigits(text, yearAt + 2);
  return Date.UTC(year, twoDigits(text, monthAt) - 1, twoDigits(text, dayAt)) / DAY_MS;
}

function twoDigits(text: string, at: number): number {
  return (text.charCodeAt(at) - 48) * 10 + text.charCodeAt(at + 1) - 48;
}

/** A day of `writtenDay` as YYYY-MM-DD. */
export function isoDay(day: number): string {
  return new Date(day * DAY_MS).toISOString().slice(0, 10);
}
