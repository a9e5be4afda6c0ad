import { type HistogramChart, rangeValue } from '../../../shared/column-profile.ts';

/** What a bar of a number chart stands for: the value of its filter, and the same in words. */
export function numericBin(
  { data, bounds, step }: Pick<HistogramChart, 'data' | 'bounds' | 'step'>,
  index: number,
): { value: string; words: string } | undefined {
  if (!bounds) return undefined;
  const [min, max] = bounds;
  if (data.length === 1 || min === max) return { value: rangeValue(min, max, true), words: shown(min) };
  const width = step ?? (max - min) / data.length;
  const from = rounded(min + width * index);
  if (width === 1 && Number.isInteger(from)) return { value: String(from), words: String(from) };
  const isLast = index === data.length - 1;
  const to = rounded(isLast ? max : min + width * (index + 1));
  return { value: rangeValue(from, to, isLast), words: `${shown(from)} – ${shown(to)}` };
}

/** Without what adding fractions leaves behind, or two bars would not meet. */
function rounded(number: number): number {
  return Math.round(number * 1e6) / 1e6;
}

function shown(number: number): string {
  return Number.isInteger(number) ? String(number) : number.toFixed(2);
}
