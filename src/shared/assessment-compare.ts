import { parseDateTime } from './date-time.ts';

/** How a field of two records compares, in the words that the AI service is briefed with. */
export type AssessmentFieldStatus = 'equal' | 'similar' | 'conflict' | 'missing' | 'placeholder' | 'info';

export interface CalendarDate {
  year: number;
  month: number;
  day: number;
}

/** Dates that systems write where nobody entered one. */
const PLACEHOLDER_DATES: ReadonlySet<string> = new Set([
  '0001-01-01',
  '1000-01-01',
  '1111-11-11',
  '1899-12-30',
  '1899-12-31',
  '1900-01-01',
  '1901-01-01',
  '1970-01-01',
  '2099-12-31',
  '9999-12-31',
]);

/**
 * Refines what the engine's normalised values say (`base`) by the two values as written: dummies count for nothing, and
 * dates and codes that differ as a typing error would are only "similar". Names get no such tolerance: "Anna" and "Ana"
 * may be two people.
 */
export function assessmentStatus(
  base: 'match' | 'conflict' | 'missing' | 'info',
  a: string,
  b: string,
): AssessmentFieldStatus {
  if (base === 'info') return 'info';
  if (isPlaceholder(a) || isPlaceholder(b)) return 'placeholder';
  if (base === 'match') return 'equal';
  if (base === 'missing' || a === '' || b === '') return 'missing';

  const dateA = parseDate(a);
  const dateB = parseDate(b);
  if (dateA && dateB) {
    if (isoOf(dateA) === isoOf(dateB)) return 'equal';
    return datesLookAlike(dateA, dateB) ? 'similar' : 'conflict';
  }
  const codeA = compact(a);
  const codeB = compact(b);
  if (looksLikeCode(codeA) && looksLikeCode(codeB)) {
    if (codeA === codeB) return 'equal';
    return oneEditApart(codeA, codeB) ? 'similar' : 'conflict';
  }
  return 'conflict';
}

const DATE_FORMS = [
  /^(?<year>\d{4})-(?<month>\d\d)-(?<day>\d\d)(?:[T ][\d:.]+(?:Z|[+-]\d\d:?\d\d)?)?$/,
  /^(?<year>\d{4})\/(?<month>\d\d)\/(?<day>\d\d)$/,
  /^(?<day>\d\d)\.(?<month>\d\d)\.(?<year>\d{4})$/,
];

/** Reads 2023-02-01 (a time may follow), 2023/02/01 and 01.02.2023; null for anything else and for days that no calendar has. */
export function parseDate(value: string): CalendarDate | null {
  const text = value.trim();
  for (const form of DATE_FORMS) {
    const parts = form.exec(text)?.groups;
    if (!parts) continue;
    const date = { year: Number(parts.year), month: Number(parts.month), day: Number(parts.day) };
    const isOnCalendar = parseDateTime(isoOf(date)) !== undefined;
    return isOnCalendar ? date : null;
  }
  return null;
}

export function isoDate(value: string): string | null {
  const date = parseDate(value);
  return date && isoOf(date);
}

export function isoOf({ year, month, day }: CalendarDate): string {
  return `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`;
}

function datesLookAlike(a: CalendarDate, b: CalendarDate): boolean {
  const isDaySwappedWithMonth = a.year === b.year && a.month === b.day && a.day === b.month;
  return isDaySwappedWithMonth || oneEditApart(compact(isoOf(a)), compact(isoOf(b)));
}

/** Whether a value only fills a compulsory field: 1900-01-01, "000000", "XXXX". */
export function isPlaceholder(value: string): boolean {
  const iso = isoDate(value);
  return iso ? PLACEHOLDER_DATES.has(iso) : /^(.)\1{3,}$/u.test(compact(value));
}

/** Upper case, letters and numbers of any script only: the form in which codes compare. */
export function compact(value: string): string {
  return value.toUpperCase().replace(/[^\p{L}\p{N}]/gu, '');
}

function looksLikeCode(compactValue: string): boolean {
  return compactValue.length >= 6 && /[0-9]/.test(compactValue);
}

/** Whether one character replaced, added or removed, or two neighbours swapped, turn one text into the other. */
export function oneEditApart(a: string, b: string): boolean {
  if (a === b) return false;
  const [short, long] = a.length <= b.length ? [a, b] : [b, a];
  let at = 0;
  while (at < short.length && short[at] === long[at]) at++;
  if (long.length - short.length === 1) return short.slice(at) === long.slice(at + 1);
  if (long.length !== short.length) return false;
  if (short.slice(at + 1) === long.slice(at + 1)) return true;
  return short[at] === long[at + 1] && short[at + 1] === long[at] && short.slice(at + 2) === long.slice(at + 2);
}
