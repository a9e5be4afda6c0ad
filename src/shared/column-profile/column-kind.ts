import { parseDateTime } from '../date-time.ts';
import { isBlank } from './cell-values.ts';
import type { MatchMode } from './filter-chip.ts';

export type ColumnKind = 'id' | 'enum' | 'string' | 'email' | 'phone' | 'date' | 'uuid' | 'float' | 'int';

/** The sign of a kind in a column's header. */
export const KIND_GLYPH: Readonly<Record<ColumnKind, string>> = {
  id: '#',
  enum: '≡',
  string: 'Aa',
  email: '@',
  phone: '☎',
  date: '▦',
  uuid: '#',
  float: '1.0',
  int: '123',
};

/** What stands beside the sign. */
export const KIND_LABEL = Object.fromEntries(Object.keys(KIND_GLYPH).map((kind) => [kind, kind])) as Readonly<
  Record<ColumnKind, string>
>;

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

/** How a filter compares the values of such a column, unless the table says otherwise. */
export function deriveMatch(kind: ColumnKind): MatchMode {
  if (kind === 'email') return 'domain';
  if (kind === 'phone') return 'prefix';
  return kind === 'int' || kind === 'float' ? 'num' : 'eq';
}
