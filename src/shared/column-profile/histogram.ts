import { readNumber, utcDay } from './cell-values.ts';
import { chooseGranularity, DATE_BUCKETS } from './date-buckets.ts';
import type { DistinctTexts } from './distinct-texts.ts';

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
export function buildNumericHistogram(values: DistinctTexts, areWholeNumbers: boolean): HistogramChart | undefined {
  const { numbers, min, max } = readAll(values.texts, readNumber);
  if (min > max) return undefined;
  const span = max - min;
  const hasBarPerNumber = span === 0 || (areWholeNumbers && span < MOST_NUMBER_BARS);
  const count = hasBarPerNumber ? span + 1 : MOST_NUMBER_BARS;
  const bars = countBars(count, numbers, values.counts, (number) =>
    hasBarPerNumber ? Math.round(number - min) : Math.floor(((number - min) / span) * count),
  );
  return {
    kind: 'histogram',
    data: bars.map((n, i) => ({ key: String(i), n })),
    axis: [axisNumber(min), axisNumber(max)],
    numeric: true,
    bounds: [min, max],
    step: hasBarPerNumber ? 1 : span / count,
  };
}

function axisNumber(number: number): string {
  if (Number.isInteger(number)) return String(number);
  const size = Math.abs(number);
  return number.toFixed(size >= 100 ? 0 : size >= 1 ? 1 : 2);
}

/** One bar for each day, month, year or decade from the first to the last date; nothing when no value is a date. */
export function buildDateHistogram(values: DistinctTexts): HistogramChart | undefined {
  const { numbers: days, min, max } = readAll(values.texts, utcDay);
  if (min > max) return undefined;
  const { numberOf, keyOf } = DATE_BUCKETS[chooseGranularity(min, max)];
  const first = numberOf(min);
  const bars = countBars(numberOf(max) - first + 1, days, values.counts, (day) => numberOf(day) - first);
  const data = bars.map((n, i) => ({ key: keyOf(first + i), n }));
  return { kind: 'histogram', data, axis: [data[0]!.key, data.at(-1)!.key] };
}

/** Texts that `read` can't read give NaN, and no text at all a minimum above the maximum. */
function readAll(texts: readonly string[], read: (text: string) => number) {
  const numbers = new Float64Array(texts.length);
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < texts.length; i++) {
    const number = read(texts[i]!);
    numbers[i] = number;
    if (number < min) min = number;
    if (number > max) max = number;
  }
  return { numbers, min, max };
}

function countBars(
  length: number,
  numbers: Float64Array,
  counts: Int32Array,
  barOf: (number: number) => number,
): number[] {
  const bars = new Array<number>(length).fill(0);
  for (let i = 0; i < numbers.length; i++) {
    // The largest value belongs to the last bar, not to one of its own.
    if (!Number.isNaN(numbers[i])) bars[Math.min(barOf(numbers[i]!), length - 1)]! += counts[i]!;
  }
  return bars;
}
