import { callingCodeOf, comparable, domainOf, isBlank } from './cell-values.ts';
import { COLUMN_TYPES, type ColumnKind } from './column-kind.ts';
import type { MatchMode } from './filter-chip.ts';
import { dateHistogram, type HistogramChart, numericHistogram } from './histogram.ts';
import { countTexts, TextColumn, type TextCounts } from './text-column.ts';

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
  return profileColumn(TextColumn.of(cells, isBlank), kind, match);
}

/** Profiles a column whose cells are sets, their members separated by blanks: counts rows, and charts members. */
export function buildTokenProfile(cells: readonly string[]): ColumnProfile {
  return profileSetColumn(TextColumn.of(cells, isBlank));
}

/** Profiles the cells at the given positions, or all, of a column that leaves out blanks. */
export function profileColumn(
  column: TextColumn,
  kind: ColumnKind,
  match: MatchMode,
  positions?: ArrayLike<number>,
): ColumnProfile {
  const total = positions?.length ?? column.codes.length;
  return profileCounts(column, countTexts(column, positions), total, kind, match);
}

export function profileSetColumn(column: TextColumn, positions?: ArrayLike<number>): ColumnProfile {
  const sets = countTexts(column, positions);
  const members: string[] = [];
  const weights: number[] = [];
  let valid = 0;
  for (const code of sets.codes) {
    const count = sets.counts[code]!;
    const membersHere = new Set(column.textOf(code).split(/\s+/));
    membersHere.delete('');
    if (membersHere.size > 0) valid += count;
    for (const member of membersHere) {
      members.push(member);
      weights.push(count);
    }
  }
  const memberColumn = TextColumn.of(members);
  const memberCounts = countTexts(memberColumn, undefined, weights);
  const { distinct, chart } = profileCounts(memberColumn, memberCounts, sum(weights), 'enum', 'eq');
  if (chart.kind === 'topN') for (const bucket of chart.data) if (!bucket.other) bucket.match = 'token';
  const total = positions?.length ?? column.codes.length;
  return { total, valid, empty: total - valid, distinct, chart };
}

function profileCounts(
  column: TextColumn,
  values: TextCounts,
  total: number,
  kind: ColumnKind,
  match: MatchMode,
): ColumnProfile {
  const valid = sum(values.counts);
  const counts = { total, valid, empty: total - valid, distinct: values.codes.length };
  const chart = histogramOf(column, values, kind) ?? uniformChart(counts) ?? topChart(column, values, valid, match);
  return { ...counts, chart };
}

function histogramOf(column: TextColumn, values: TextCounts, kind: ColumnKind): HistogramChart | undefined {
  const { chart } = COLUMN_TYPES[kind];
  if (chart === 'top values') return undefined;
  return chart === 'dates'
    ? dateHistogram(column, values)
    : numericHistogram(column, values, chart === 'whole numbers');
}

function uniformChart({ empty, valid, distinct }: Omit<ColumnProfile, 'chart'>): UniformChart | undefined {
  if (empty > 0 || valid < 2 || distinct < valid) return undefined;
  return { kind: 'uniform', caption: `all unique · ${distinct} distinct` };
}

/** Values with the same text here are found together by a filter, and so they share a bar. */
export function groupingOf(match: MatchMode): (value: string) => string {
  return match === 'domain' ? domainGroup : match === 'prefix' ? phoneGroup : comparable;
}

const domainGroup = (value: string) => comparable(domainOf(value) || value);
const phoneGroup = (value: string) => callingCodeOf(value) ?? comparable(value);

/** The bar of a value, named as the value is written. */
function bucketOf(value: string, n: number, match: MatchMode): ProfileBucket {
  if (match === 'domain') {
    const domain = domainOf(value) || value;
    return { label: domain, n, fval: domain, match };
  }
  const callingCode = match === 'prefix' ? callingCodeOf(value) : undefined;
  if (callingCode) return { label: `${callingCode} …`, n, fval: callingCode, match };
  return { label: value, n, fval: value, match: 'eq' };
}

/** The most frequent values; e-mail addresses count by their domain, phone numbers by their country. */
function topChart(column: TextColumn, values: TextCounts, valid: number, match: MatchMode): TopChart {
  const groups = column.groupedBy(groupingOf(match));
  const { codes, counts } = countTexts(groups, values.codes, values.counts);

  /** The most frequent first and equal ones in the order of the rows. */
  const top: number[] = [];
  for (const code of codes) {
    if (top.length === MOST_BUCKETS && counts[code]! <= counts[top.at(-1)!]!) continue;
    const place = top.findIndex((other) => counts[other]! < counts[code]!);
    top.splice(place === -1 ? top.length : place, 0, code);
    top.length = Math.min(top.length, MOST_BUCKETS);
  }
  const data = top.map((group) => {
    const first = values.codes.find((code) => groups.codes[code] === group)!;
    return bucketOf(column.textOf(first), counts[group]!, match);
  });
  const others = codes.length - data.length;
  if (others > 0) {
    data.push({ label: `+${others} others`, n: valid - sum(data.map(({ n }) => n)), other: true });
  }
  return { kind: 'topN', data };
}

function sum(numbers: Iterable<number>): number {
  let total = 0;
  for (const number of numbers) total += number;
  return total;
}
