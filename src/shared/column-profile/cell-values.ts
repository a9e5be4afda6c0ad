import { parseDateTime } from '../date-time.ts';

const DAY_MS = 86_400_000;

/** Tables show a missing value as a dash. */
export function isBlank(cell: string): boolean {
  return cell === '' || cell === '—';
}

/** The cell as a number, NaN when it is none. */
export function readNumber(cell: string): number {
  const number = Number(cell);
  if (number === 0 && cell.trim() === '') return Number.NaN;
  return Number.isFinite(number) ? number : Number.NaN;
}

/** Like `readNumber`, but "1,000" counts as a number too. */
export function numeric(cell: string): number {
  return readNumber(cell.includes(',') ? cell.replaceAll(',', '') : cell);
}

/** What stands between the first and the second "@". */
export function domainOf(cell: string): string | undefined {
  const at = cell.indexOf('@');
  if (at === -1) return undefined;
  const end = cell.indexOf('@', at + 1);
  return cell.slice(at + 1, end === -1 ? undefined : end);
}

// `parseDateTime` takes longer for 100,000 cells than all else that a profile does, so these forms have a short cut. It
// leaves out what needs a calendar: the days from the 29th on.
const DAY = /^[1-9]\d{3}-(?:0[1-9]|1[0-2])-(?:0[1-9]|1\d|2[0-8])/.source;
const TIME = /[T ](?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d(?:\.\d{3})?/.source;
const UTC_FORM = new RegExp(`${DAY}(?:${TIME}Z)?$`);
const LOCAL_FORM = new RegExp(`${DAY}${TIME}$`);
const DAY_FIRST_FORM = /^(?:0[1-9]|1\d|2[0-8])\.(?:0[1-9]|1[0-2])\.[1-9]\d{3}$/;

/** The UTC day of the date or the date and time in a cell, counted from 1970; NaN when it is none. */
export function utcDay(cell: string): number {
  if (UTC_FORM.test(cell)) return dayOf(cell, 0, 5, 8);
  if (DAY_FIRST_FORM.test(cell)) return dayOf(cell, 6, 3, 0);
  const time = LOCAL_FORM.test(cell) ? Date.parse(cell) : parseDateTime(cell);
  return time === undefined ? Number.NaN : Math.floor(time / DAY_MS);
}

function dayOf(text: string, yearAt: number, monthAt: number, dayAt: number): number {
  const year = twoDigits(text, yearAt) * 100 + twoDigits(text, yearAt + 2);
  return Date.UTC(year, twoDigits(text, monthAt) - 1, twoDigits(text, dayAt)) / DAY_MS;
}

function twoDigits(text: string, at: number): number {
  return (text.charCodeAt(at) - 48) * 10 + text.charCodeAt(at + 1) - 48;
}

/** A day of `utcDay` as YYYY-MM-DD. */
export function isoDay(day: number): string {
  return new Date(day * DAY_MS).toISOString().slice(0, 10);
}
