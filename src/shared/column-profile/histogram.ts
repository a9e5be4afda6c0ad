import { numeric, writtenDay } from './cell-values.ts';
import { chooseGranularity, DATE_BUCKETS } from './date-buckets.ts';
import { countTexts, TextColumn, type TextCounts } from './text-column.ts';

export interface HistogramChart {
  kind: 'histogram';
  data: HistogramBar[];
  /** The texts under the first and the last bar. */
  axis: [string, string];
  /** Set for numbers, together with the two below. */
  numeric?: true;
  bounds?: [min: number, max: number];
  /** The width of a bar. */
  step?: number;
}

export interface HistogramBar {
  key: string;
  n: number;
}

const MOST_NUMBER_BARS = 12;

/** Whole numbers that lie close together get a bar each; all others share twelve. Nothing when no value is a number. */
export function buildNumericHistogram(values: readonly string[], areWholeNumbers: boolean): HistogramChart | undefined {
  const column = TextColumn.of(values);
  return numericHistogram(column, countTexts(column), areWholeNumbers);
}

/** One bar for each day, month, year or decade from the first to the last date; nothing when no value is a date. */
export function buildDateHistogram(values: readonly string[]): HistogramChart | undefined {
  const column = TextColumn.of(values);
  return dateHistogram(column, countTexts(column));
}

export function numericHistogram(
  column: TextColumn,
  values: TextCounts,
  areWholeNumbers: boolean,
): HistogramChart | undefined {
  const numbers = column.read(numeric);
  const [min, max] = extent(numbers, values);
  if (min > max) return undefined;
  const span = max - min;
  // A column of whole numbers may still hold a few others.
  const isWhole = (code: number) => Number.isNaN(numbers[code]) || Number.isInteger(numbers[code]);
  const hasBarPerNumber = span === 0 || (areWholeNumbers && span < MOST_NUMBER_BARS && values.codes.every(isWhole));
  const length = hasBarPerNumber ? span + 1 : MOST_NUMBER_BARS;
  const bounds: [number, number] = [min, max];
  const ends = Array.from({ length: length - 1 }, (_, bar) => numberBarStart(bounds, length, bar + 1));
  const barAt = (number: number) => {
    const bar = ends.findIndex((end) => number < end);
    return bar === -1 ? ends.length : bar;
  };
  const bars = countBars(length, numbers, values, hasBarPerNumber ? (number) => number - min : barAt);
  return {
    kind: 'histogram',
    data: bars.map((n, i) => ({ key: String(i), n })),
    axis: [axisNumber(min), axisNumber(max)],
    numeric: true,
    bounds,
    step: hasBarPerNumber ? 1 : span / length,
  };
}

/**
 * Where one of the bars begins that share a span, and the one before it ends. Counting and filtering have to go by the
 * same number, or a click on a bar finds other rows than it stands for.
 */
export function numberBarStart([min, max]: readonly [number, number], bars: number, bar: number): number {
  if (bar === 0) return min;
  const decimals = Math.max(6, 3 - Math.floor(Math.log10((max - min) / bars)));
  // Filters show these numbers, so they lose what adding fractions leaves behind.
  return Number((min * (1 - bar / bars) + max * (bar / bars)).toFixed(Math.min(decimals, 100)));
}

function axisNumber(number: number): string {
  if (Number.isInteger(number)) return String(number);
  const size = Math.abs(number);
  return number.toFixed(size >= 100 ? 0 : size >= 1 ? 1 : 2);
}

export function dateHistogram(column: TextColumn, values: TextCounts): HistogramChart | undefined {
  const days = column.read(writtenDay);
  const [min, max] = extent(days, values);
  if (min > max) return undefined;
  const { numberOf, keyOf } = DATE_BUCKETS[chooseGranularity(min, max)];
  const first = numberOf(min);
  const data = Array.from({ length: numberOf(max) - first + 1 }, (_, i) => ({ key: keyOf(first + i), n: 0 }));
  // Asking the calendar once a day instead of once a value.
  countBars(max - min + 1, days, values, (day) => day - min).forEach((n, i) => {
    if (n > 0) data[numberOf(min + i) - first]!.n += n;
  });
  return { kind: 'histogram', data, axis: [data[0]!.key, data.at(-1)!.key] };
}

/** The smallest and the largest number of the values that occur; the wrong way round when none is a number. */
function extent(numbers: Float64Array, { codes }: TextCounts): [min: number, max: number] {
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  for (const code of codes) {
    const number = numbers[code]!;
    if (number < min) min = number;
    if (number > max) max = number;
  }
  return [min, max];
}

function countBars(
  length: number,
  numbers: Float64Array,
  { codes, counts }: TextCounts,
  barOf: (number: number) => number,
): number[] {
  const bars = new Array<number>(length).fill(0);
  for (const code of codes) {
    const number = numbers[code]!;
    if (!Number.isNaN(number)) bars[barOf(number)]! += counts[code]!;
  }
  return bars;
}
