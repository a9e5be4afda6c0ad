/*
 * Writes and reads the values of a number filter, with `boundsOf` taking them apart both for
 * display and for matching.
 */
import { numeric } from './cell-values.ts';

// The values of a number filter: "7", "2..5" without the 5, "2..5]" with it.
const END_INCLUDED = ']';
const BETWEEN = '..';

export function rangeValue(from: number, to: number, includesEnd: boolean): string {
  return `${from}${BETWEEN}${to}${includesEnd ? END_INCLUDED : ''}`;
}

/** The smallest and the largest number that a value names. */
export function span(value: string): [from: number, to: number] | undefined {
  // A lone "7" gives [7, 7]; "1..2..3" gives nothing.
  const [from = Number.NaN, to = from, ...more] = boundsOf(value);
  return Number.isNaN(from) || Number.isNaN(to) || more.length > 0 ? undefined : [from, to];
}

export function isInRange(value: string): (number: number) => boolean {
  const [from, to, ...more] = boundsOf(value);
  // "7" has no second bound and is compared as one number; NaN equals nothing.
  if (from === undefined || to === undefined || more.length > 0) {
    const single = numeric(value);
    return (number) => number === single;
  }
  // Without the bracket, "2..5" and "5..8" don't both take 5.
  return value.endsWith(END_INCLUDED)
    ? (number) => number >= from && number <= to
    : (number) => number >= from && number < to;
}

function boundsOf(value: string): number[] {
  const text = value.endsWith(END_INCLUDED) ? value.slice(0, -END_INCLUDED.length) : value;
  return text.split(BETWEEN).map(numeric);
}
