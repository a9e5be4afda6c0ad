import type { Texts } from './texts.ts';

/** From the same day to another generation. */
export const dateLevels = ['same', 'near', 'close', 'other', 'apart'] as const;
export type DateLevel = (typeof dateLevels)[number];

const GENERATION_YEARS = 15;
const YEAR_MS = 365.25 * 24 * 3600 * 1000;

const yearOf = (date: string) => Number(date.slice(0, 4));

/** None could be the date of a father, and another one that of his child. */
export function areOfOneGeneration(dates: Texts): boolean {
  const years = dates.map(yearOf);
  return Math.max(...years) - Math.min(...years) < GENERATION_YEARS;
}
/** Nobody of that age is addressed as Herr or Frau. */
export const isOfChild = (date: string) => Date.now() - Date.parse(date) < GENERATION_YEARS * YEAR_MS;
const dayOfYear = (date: string) => 30.5 * (Number(date.slice(5, 7)) - 1) + Number(date.slice(8));

/** Day and month may also have changed places. */
function countWrongDigits(a: string, b: string): number {
  let wrong = 0;
  for (let at = 0; at < a.length; at++) if (a[at] !== b[at]) wrong++;
  // The month counts once: 9 and 10 are one key apart.
  if (a[5] !== b[5] && a[6] !== b[6]) wrong--;
  return wrong > 1 && `${a.slice(0, 4)}-${a.slice(8)}-${a.slice(5, 7)}` === b ? 1 : wrong;
}

export const isOnlyYear = (date: string) => date.length === 4;
/** Where only the year is known, some files have the first of January. */
const mayBeYear = (date: string) => date.endsWith('-01-01');

function levelOf(a: string, b: string): DateLevel {
  const years = Math.abs(yearOf(a) - yearOf(b));
  const mayBeWrongYear = years < 2 || years === 10;
  const otherYear = years < GENERATION_YEARS ? 'other' : 'apart';
  if (isOnlyYear(a) || isOnlyYear(b)) {
    if (years === 0) return 'near';
    return mayBeWrongYear ? 'close' : otherYear;
  }
  if (a === b) return 'same';
  // That the rest of them agrees tells nothing.
  if (mayBeYear(a) && mayBeYear(b)) return mayBeWrongYear ? 'close' : otherYear;
  const wrongDigits = countWrongDigits(a, b);
  if (wrongDigits === 1) return 'near';
  if (years === 0 && (mayBeYear(a) || mayBeYear(b))) return 'close';
  const days = Math.abs(dayOfYear(a) - dayOfYear(b));
  const isSomeWeeksOff = Math.min(days, 365 - days) <= 40 && mayBeWrongYear;
  if (isSomeWeeksOff || (years < GENERATION_YEARS && wrongDigits === 2)) return 'close';
  return otherYear;
}

/** Of all dates that two sides hold, the closest two count; undefined where one side has none. */
export function compareDates(a: Texts, b: Texts): DateLevel | undefined {
  let closest: number | undefined;
  for (const date of a) {
    for (const other of b) {
      if (date === other && !isOnlyYear(date)) return 'same';
      const level = dateLevels.indexOf(levelOf(date, other));
      if (closest === undefined || level < closest) closest = level;
    }
  }
  return closest === undefined ? undefined : dateLevels[closest];
}
