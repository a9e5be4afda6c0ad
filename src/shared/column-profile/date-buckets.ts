import { isoDay } from './cell-values.ts';

export type DateGranularity = 'day' | 'month' | 'year' | 'decade';

/**
 * The bars of a date histogram, numbered along the calendar. A bar's key is the beginning of its days' ISO form, "199"
 * for the 1990s, so that a filter finds the days by it.
 */
interface DateBuckets {
  /** With more bars than this the next coarser granularity is better to read. */
  mostBars: number;
  numberOf: (day: number) => number;
  keyOf: (bucket: number) => string;
}

export const DATE_BUCKETS: Readonly<Record<DateGranularity, DateBuckets>> = {
  day: { mostBars: 31, numberOf: (day) => day, keyOf: isoDay },
  month: {
    mostBars: 12,
    numberOf: (day) => yearOf(day) * 12 + dateOf(day).getUTCMonth(),
    keyOf: (month) => `${padded(Math.floor(month / 12), 4)}-${padded((month % 12) + 1, 2)}`,
  },
  year: { mostBars: 20, numberOf: yearOf, keyOf: (year) => padded(year, 4) },
  decade: {
    mostBars: Number.POSITIVE_INFINITY,
    numberOf: (day) => Math.floor(yearOf(day) / 10),
    keyOf: (decade) => padded(decade, 3),
  },
};

export function chooseGranularity(firstDay: number, lastDay: number): DateGranularity {
  const granularities: DateGranularity[] = ['day', 'month', 'year'];
  const isReadable = (granularity: DateGranularity) => {
    const { numberOf, mostBars } = DATE_BUCKETS[granularity];
    return numberOf(lastDay) - numberOf(firstDay) < mostBars;
  };
  return granularities.find(isReadable) ?? 'decade';
}

function dateOf(day: number): Date {
  return new Date(day * 86_400_000);
}

function yearOf(day: number): number {
  return dateOf(day).getUTCFullYear();
}

function padded(number: number, length: number): string {
  return String(number).padStart(length, '0');
}

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

/** The key of a date bar in words: "the 1990s", "March 2020". */
export function readableDatePrefix(key: string): string {
  if (/^\d{3}$/.test(key)) return `the ${key}0s`;
  const [, year, month] = /^(\d{4})-(\d\d)$/.exec(key) ?? [];
  return month ? `${MONTHS[Number(month) - 1] ?? month} ${year}` : key;
}
