import {
  type HistogramChart,
  numberBarStart,
  type ProfileBucket,
  rangeValue,
  readableDatePrefix,
} from '../../../shared/column-profile.ts';
import { formattersOf } from '../../../shared/format.ts';

/** What a bar hands on when it is picked, and its value in words. */
export function barOf(
  chart: HistogramChart,
  index: number,
  locale = 'en',
): { bucket: ProfileBucket; words: string } | undefined {
  const { key, n } = chart.data[index]!;
  if (!chart.numeric) {
    return { bucket: { label: key, n, fval: key, match: 'dateprefix' }, words: dateWords(key, locale) };
  }
  const bin = numericBin(chart, index);
  return bin && { bucket: { label: bin.words, n, fval: bin.value, match: 'num' }, words: bin.words };
}

function dateWords(key: string, locale: string): string {
  if (locale === 'en') return readableDatePrefix(key);
  if (key.length === 'YYY'.length) return `${key}0–${key}9`;
  if (key.length !== 'YYYY-MM'.length) return key;
  return formattersOf(locale).formatDateTime(key, { year: 'numeric', month: 'long', timeZone: 'UTC' });
}

/** What a bar of a number chart stands for: the value of its filter, and the same in words. */
export function numericBin(
  { data, bounds, step }: Pick<HistogramChart, 'data' | 'bounds' | 'step'>,
  index: number,
): { value: string; words: string } | undefined {
  if (!bounds) return undefined;
  const [min, max] = bounds;
  if (min === max) return { value: rangeValue(min, max, true), words: shown(min) };
  // Twelve bars may be a number wide too, and hold the fractions between.
  const isOneNumber = step === 1 && data.length === max - min + 1;
  if (isOneNumber) return { value: String(min + index), words: String(min + index) };
  const from = numberBarStart(bounds, data.length, index);
  const isLast = index === data.length - 1;
  const to = isLast ? max : numberBarStart(bounds, data.length, index + 1);
  return { value: rangeValue(from, to, isLast), words: `${shown(from)} – ${shown(to)}` };
}

function shown(number: number): string {
  return Number.isInteger(number) ? String(number) : number.toFixed(2);
}
