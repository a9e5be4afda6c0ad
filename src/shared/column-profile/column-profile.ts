import { domainOf, isBlank } from './cell-values.ts';
import type { ColumnKind } from './column-kind.ts';
import { countDistinct, type DistinctTexts } from './distinct-texts.ts';
import type { MatchMode } from './filter-chip.ts';
import { buildDateHistogram, buildNumericHistogram, type HistogramChart } from './histogram.ts';

/** What the head of a column shows of its values. */
export interface ColumnProfile {
  total: number;
  valid: number;
  empty: number;
  distinct: number;
  chart: ProfileChart;
}

export type ProfileChart = HistogramChart | TopChart | UniformChart;

export interface TopChart {
  kind: 'topN';
  data: ProfileBucket[];
}

/** Stands for a column whose values are all different. */
export interface UniformChart {
  kind: 'uniform';
  caption: string;
}

export interface ProfileBucket {
  label: string;
  n: number;
  /** The filter value that finds the rows of this bucket. */
  fval?: string;
  match?: MatchMode;
  /** Sums up the buckets that have no place. */
  other?: true;
}

const MOST_BUCKETS = 4;

export function buildProfileFromValues(cells: readonly string[], kind: ColumnKind, match: MatchMode): ColumnProfile {
  const values = countDistinct(cells, (position) => (isBlank(cells[position]!) ? 0 : 1));
  const valid = values.counts.reduce((sum, count) => sum + count, 0);
  const counts = { total: cells.length, valid, empty: cells.length - valid, distinct: values.texts.length };
  return { ...counts, chart: histogramOf(values, kind) ?? uniformChart(counts) ?? topChart(values, valid, match) };
}

/** Profiles a column whose cells are sets, their members separated by blanks: counts rows, and charts members. */
export function buildTokenProfile(cells: readonly string[]): ColumnProfile {
  const sets = cells.map((cell) => (isBlank(cell) ? [] : cell.split(/\s+/).filter((member) => member !== '')));
  const { distinct, chart } = buildProfileFromValues(sets.flat(), 'enum', 'eq');
  if (chart.kind === 'topN') for (const bucket of chart.data) if (!bucket.other) bucket.match = 'token';
  const empty = sets.filter((members) => members.length === 0).length;
  return { total: cells.length, valid: cells.length - empty, empty, distinct, chart };
}

function histogramOf(values: DistinctTexts, kind: ColumnKind): HistogramChart | undefined {
  if (kind === 'date') return buildDateHistogram(values);
  return kind === 'int' || kind === 'float' ? buildNumericHistogram(values, kind === 'int') : undefined;
}

function uniformChart({ empty, valid, distinct }: Omit<ColumnProfile, 'chart'>): UniformChart | undefined {
  if (empty > 0 || valid < 2 || distinct < valid) return undefined;
  return { kind: 'uniform', caption: `all unique · ${distinct} distinct` };
}

/** The most frequent values; e-mail addresses count by their domain, phone numbers by their country code. */
function topChart(values: DistinctTexts, valid: number, match: MatchMode): TopChart {
  const { texts, counts } =
    match === 'domain' || match === 'prefix'
      ? countDistinct(
          values.texts.map((value) => bucketValue(value, match)),
          (position) => values.counts[position]!,
        )
      : values;

  /** Positions in `texts`, the most frequent first and equal ones in the order of the rows. */
  const top: number[] = [];
  for (let i = 0; i < texts.length; i++) {
    if (top.length === MOST_BUCKETS && counts[i]! <= counts[top.at(-1)!]!) continue;
    const place = top.findIndex((other) => counts[other]! < counts[i]!);
    top.splice(place === -1 ? top.length : place, 0, i);
    top.length = Math.min(top.length, MOST_BUCKETS);
  }
  const data: ProfileBucket[] = top.map((i) => {
    const fval = texts[i]!;
    return { label: match === 'prefix' ? `${fval} …` : fval, n: counts[i]!, fval, match };
  });
  const others = texts.length - data.length;
  if (others > 0) {
    const n = valid - data.reduce((sum, bucket) => sum + bucket.n, 0);
    data.push({ label: `+${others} others`, n, other: true });
  }
  return { kind: 'topN', data };
}

function bucketValue(value: string, match: 'domain' | 'prefix'): string {
  return (match === 'domain' ? domainOf(value) : /^\+\d{1,3}/.exec(value)?.[0]) ?? value;
}
