import { parseDateTime } from '../date-time.ts';
import { isBlank } from './cell-values.ts';
import type { MatchMode } from './filter-chip.ts';

export type ColumnKind = 'id' | 'enum' | 'string' | 'email' | 'phone' | 'date' | 'uuid' | 'float' | 'int';

interface ColumnType {
  /** Stands in a column's header. */
  sign: string;
  /** How a filter compares the values, unless the table says otherwise. */
  match: MatchMode;
  sortedBy: 'text' | 'number';
  /** Of numbers and dates the largest and the newest come first. */
  firstSort: 'asc' | 'desc';
  chart: 'top values' | 'whole numbers' | 'numbers' | 'dates';
}

const TEXT = { match: 'eq', sortedBy: 'text', firstSort: 'asc', chart: 'top values' } as const;
const NUMBER = { match: 'num', sortedBy: 'number', firstSort: 'desc' } as const;

/** All that tables know of the kinds of columns. */
export const COLUMN_TYPES: Readonly<Record<ColumnKind, ColumnType>> = {
  id: { ...TEXT, sign: '#' },
  enum: { ...TEXT, sign: '≡' },
  string: { ...TEXT, sign: 'Aa' },
  email: { ...TEXT, sign: '@', match: 'domain' },
  phone: { ...TEXT, sign: '☎', match: 'prefix' },
  date: { ...TEXT, sign: '▦', match: 'dateprefix', firstSort: 'desc', chart: 'dates' },
  uuid: { ...TEXT, sign: '#' },
  float: { ...NUMBER, sign: '1.0', chart: 'numbers' },
  int: { ...NUMBER, sign: '123', chart: 'whole numbers' },
};

const SAMPLE_SIZE = 200;

/** The first kind whose form at least so large a share of the sample has. */
const KIND_FORMS: readonly { kind: ColumnKind; share: number; test: (value: string) => boolean }[] = [
  { kind: 'uuid', share: 0.9, test: form(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i) },
  // Only the first dot is tried, or a cell of 100,000 dots would take seconds.
  { kind: 'email', share: 0.8, test: form(/^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/) },
  { kind: 'int', share: 0.95, test: form(/^-?\d+$/) },
  { kind: 'float', share: 0.95, test: form(/^-?\d+(\.\d+)?$/) },
  { kind: 'date', share: 0.9, test: (value) => /[-/:.]/.test(value) && parseDateTime(value) !== undefined },
  {
    kind: 'phone',
    share: 0.8,
    test: (value) => /^(\+|\d)[\d\s().-]{5,}$/.test(value) && value.replace(/\D/g, '').length >= 6,
  },
];

function form(pattern: RegExp): (value: string) => boolean {
  return (value) => pattern.test(value);
}

/** Judges a column by its first values that aren't blank. */
export function inferKind(values: readonly string[]): ColumnKind {
  const sample: string[] = [];
  for (const value of values) {
    if (!isBlank(value)) sample.push(value);
    if (sample.length === SAMPLE_SIZE) break;
  }
  if (sample.length === 0) return 'string';
  return KIND_FORMS.find(({ share, test }) => sample.filter(test).length / sample.length >= share)?.kind ?? 'string';
}

export function deriveMatch(kind: ColumnKind): MatchMode {
  return COLUMN_TYPES[kind].match;
}
