/*
 * Checks how filter chips change through each way in: typed text, quick filters, chart bars,
 * changes from outside and an agent's expressions. The cases share one set of columns and names,
 * build their starting chips by typing, and compare chips as short texts. Such a text is the
 * chip's expression followed by its match mode, if it has one.
 */
import { expect, it } from 'vitest';
import type { FilterChip, PickedBucket } from '../../../shared/column-profile.ts';
import { BASE_FIELD_ALIASES } from '../../../shared/record-filter-names.ts';
import { columnMatch } from './column.ts';
import {
  chipsOfExpressions,
  chipToExpression,
  type FilterNames,
  looksLikeExpression,
  withExpression,
  withFilterChange,
  withPickedBucket,
  withQuickChip,
} from './filter-changes.ts';
import type { FilterChange } from './props.ts';
import { searchNames } from './search-setup.ts';

/**
 * The label "Size" of `note` collides with the id `size` on purpose, to show that ids win over
 * labels.
 */
const columns = (
  [
    ['_source', 'Source', 'enum'],
    ['mail', 'E-Mail', 'email'],
    ['size', 'Entity Size', 'int'],
    ['name', 'Name', 'string'],
    ['created', 'Created', 'date'],
    ['note', 'Size', 'string'],
  ] as const
).map(([id, label, kind]) => ({ id, label, kind, match: columnMatch({ kind }) }));
/**
 * Has no column, so its match can only come from the search names.
 */
const rule = { id: 'rules', label: 'Rules', getValue: () => '', match: 'token' as const };
const names: FilterNames = { columns, ...searchNames(columns, { fields: [rule], aliases: BASE_FIELD_ALIASES }) };

/**
 * Text that yields nothing leaves the chips as they were, since `withExpression` then returns
 * undefined.
 */
const typed = (...texts: string[]) =>
  texts.reduce<readonly FilterChip[]>((chips, text) => withExpression(chips, text, names) ?? chips, []);
/**
 * Ids are left out of the text, as each new chip gets its own.
 */
const shown = (chips: readonly FilterChip[]) =>
  chips.map(({ match, ...chip }) => `${chipToExpression(chip)}${match ? ` ${match}` : ''}`);

it.each([
  ['an e-mail domain, by the label of its column', ['E-Mail = @nordhaf.example'], ['mail=nordhaf.example domain']],
  ['numbers between two ends', ['size=3 - 5'], ['size=3..5] num']],
  ['a comparison of numbers', ['Entity Size >= 3'], ['size>=3 num']],
  ['a comparison of texts as a search', ['name>3'], ['name>3']],
  ['a field that nobody knows as a search', ['colour=red'], ['colour=red']],
  ['the id of a column before the label of another', ['size=2'], ['size=2 num']],
  ['an alias, and quotes round a comma', ["source=[a, 'b,c']"], ['_source=a,b,c']],
  ['a decade', ['created=198'], ['created=198 dateprefix']],
  ['a field without a column', ['rules=r1'], ['rules=r1 token']],
  ['the last filter on a field alone', ['name=alpha', 'name!=beta'], ['name!=beta']],
  ['equal searches once', ['anna berg', 'anna berg', ' anna berg '], ['anna berg']],
  ['nothing without a text', ['  '], []],
])('takes %s', (_case, texts, expected) => {
  expect(shown(typed(...texts))).toEqual(expected);
});

// A name before "=" is enough, known or not, if it starts with a letter or underscore. Before "<"
// or ">" the name must belong to a known field, so "a <b" remains a search.
it.each([
  ['berg', false],
  ['colour =', true],
  ['colour > 3', false],
  ['entity size >', true],
  ['a <b', false],
  ['2=3', false],
])('reads %j as an expression: %s', (text, expected) => {
  expect(looksLikeExpression(text, names)).toBe(expected);
});

it('sets and takes back a quick filter, in place of what was typed on its field', () => {
  // An `eq` match isn't stored on the chip, which is why no mode follows "name=anna" below. The
  // second click finds the chip by field, operator and value.
  const filter = { field: 'name', value: 'anna', match: 'eq' as const };
  const on = withQuickChip(typed('name=ben', 'size=3'), filter);
  expect(shown(on)).toEqual(['size=3 num', 'name=anna']);
  expect(shown(withQuickChip(on, filter))).toEqual(['size=3 num']);
});

it('pins, widens, narrows and lets go of the bars of a chart', () => {
  const bar = (...values: string[]): PickedBucket => ({ values, match: 'num' });
  const pick = (...bars: PickedBucket[]) =>
    shown(bars.reduce<readonly FilterChip[]>((chips, next) => withPickedBucket(chips, 'size', next), []));
  expect(pick(bar('2..4'))).toEqual(['size=2..4 num']);
  expect(pick(bar('2..4'), bar('2..4'))).toEqual([]);
  // A bar outside the pinned range widens it to span both: 2..4 and 8..9 become 2..9.
  expect(pick(bar('2..4'), bar('8..9'))).toEqual(['size=2..9] num']);
  // 3..4 lies within the widened range and differs from it, so it replaces the range instead of
  // extending it.
  expect(pick(bar('2..4'), bar('8..9'), bar('3..4'))).toEqual(['size=3..4 num']);
  // The bar for other values has none of its own to pin, so the range stays.
  expect(pick(bar('2..4'), { other: true, match: 'num' })).toEqual(['size=2..4 num']);
});

// Each case starts from "size=3" and "name=b". "Name" finds its field in spite of the capital, and
// empty values are dropped before anything else is decided. The mail case has no mode, unlike the
// typed one above, because the column's own match is used only for typed text.
it.each<[string, FilterChange, string[]]>([
  ['beside filters on other fields', { field: 'Name', values: ['x', ''] }, ['size=3 num', 'name=x']],
  ['as the only one', { field: 'name', values: ['x'], replace: true }, ['name=x']],
  [
    'by the match of a field without a column',
    { field: 'rules', values: ['r'] },
    ['size=3 num', 'name=b', 'rules=r token'],
  ],
  ['as a whole value', { field: 'mail', values: ['x.org'] }, ['size=3 num', 'name=b', 'mail=x.org']],
  ['not at all on a field that nobody knows', { field: 'colour', values: ['x'] }, ['size=3 num', 'name=b']],
  ['not at all without a value', { field: 'name', values: [''] }, ['size=3 num', 'name=b']],
  ['or takes back the same', { field: 'name', values: ['b'], toggle: true }, ['size=3 num']],
])('takes a filter from outside %s', (_case, change, expected) => {
  expect(shown(withFilterChange(typed('size=3', 'name=b'), change, names))).toEqual(expected);
});

// Unlike typing, which replaces the earlier chip on a field, this keeps both bounds on `size`. The
// blank entry is skipped, and "anna" becomes a text search.
it('takes the filters of an agent together, two on one field as well', () => {
  expect(shown(chipsOfExpressions(['size>3', ' ', 'size<9', 'anna'], names))).toEqual([
    'size>3 num',
    'size<9 num',
    'anna',
  ]);
});
