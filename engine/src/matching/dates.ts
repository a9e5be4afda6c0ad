import type { Texts } from './texts.ts';
import { areDigitsNear } from './typing-errors.ts';

/** From the same day to another generation. */
export const dateLevels = ['same', 'near', 'close', 'other', 'apart'] as const;
export type DateLevel = (typeof dateLevels)[number];

const GENERATION_YEARS = 15;

const yearOf = (date: string) => Number(date.slice(0, 4));
const dayOfYear = (date: string) => 30.5 * (Number(date.slice(5, 7)) - 1) + Number(date.slice(8));

function levelOf(a: string, b: string): DateLevel {
  if (a === b) return 'same';
  if (areDigitsNear(a, b, 1)) return 'near';
  const years = Math.abs(yearOf(a) - yearOf(b));
  // Where only the year is known, files have the first of January.
  if (years === 0 && (a.endsWith('-01-01') || b.endsWith('-01-01'))) return 'close';
  const days = Math.abs(dayOfYear(a) - dayOfYear(b));
  const isSomeWeeksOff = Math.min(days, 365 - days) <= 40 && (years < 2 || years === 10 || a.slice(4) === b.slice(4));
  if (isSomeWeeksOff || (years < GENERATION_YEARS && areDigitsNear(a, b, 2))) return 'close';
  return years < GENERATION_YEARS ? 'other' : 'apart';
}

/** Of all dates that two sides hold, the closest two count; undefined where one side has none. */
export function compareDates(a: Texts, b: Texts): DateLevel | undefined {
  let closest: number | undefined;
  for (const date of a) {
    for (const other of b) {
      const level = dateLevels.indexOf(levelOf(date, other));
      if (closest === undefined || level < closest) closest = level;
    }
  }
  return closest === undefined ? undefined : dateLevels[closest];
}
