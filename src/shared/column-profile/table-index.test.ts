/*
 * Holds the table index to the results of slower, direct ways: testing row by row, and profiling
 * only the chosen cells. The sorting and searching tests spell out their expected rows instead.
 * Most tests share a handful of rows with repeated names, blank cells and a missing field.
 */
import { expect, it } from 'vitest';
import type { ColumnKind } from './column-kind.ts';
import { buildProfileFromValues, buildTokenProfile } from './column-profile.ts';
import { type FilterChip, type MatchMode, rowMatchesChips } from './filter-chip.ts';
import { TableIndex } from './table-index.ts';

const rows = [
  { name: 'Ben', mail: 'ben@x.org', age: '40', born: '1984-02-01', rules: 'r2 r1' },
  { name: 'Anna', mail: 'anna@y.org', age: '7', born: '2017-03-01', rules: '' },
  { name: 'Hannah', mail: 'h@x.org', age: '', born: '—', rules: 'r1' },
  { name: 'Ben', mail: '', age: '41', born: '1983-12-31' },
  { name: 'anna', mail: 'anna@x.org', age: '7', born: '2017-03-01', rules: 'r3 r1' },
];

const search = (value: string, op: FilterChip['op'] = '='): FilterChip => ({ id: '', field: '*', op, values: [value] });
const young: FilterChip = { id: '', field: 'age', op: '<', values: ['41'], match: 'num' };

type Row = (typeof rows)[number];
/**
 * The index remembers a column by its reader function, so these are made once and passed to each
 * call.
 */
const fields = (['name', 'mail', 'age', 'born', 'rules'] as const).map((id) => ({
  id,
  getValue: (row: Row) => row[id] ?? '',
}));
/**
 * Has to leave out the same field as the set given to `rowMatchesChips` below.
 */
const searched = fields.filter(({ id }) => id !== 'mail').map(({ getValue }) => getValue);

it('finds the rows that a test of each row finds', () => {
  // One index serves all filters, so texts and columns kept from an earlier filter must not
  // distort a later one.
  const index = new TableIndex(rows);
  const filters: [chips: FilterChip[], term?: string][] = [
    [[search('a')]],
    [[search('ANN'), young]],
    [[search('be', '!=')]],
    [[search('ben', '!='), { ...young, op: '>=' }]],
    [[search('r1'), search('r')]],
    [[{ id: '', field: 'born', op: '!=', values: ['—'] }]],
    [[{ id: '', field: 'gone', op: '=', values: ['x'] }]],
    [[], 'ann'],
    [[young], 'x.org'],
  ];
  for (const [chips, term = ''] of filters) {
    const expected = rows.map((row) => {
      // A typed term counts as one more search chip that has to match.
      const all = term === '' ? chips : [...chips, search(term)];
      return Number(rowMatchesChips(row, all, new Set(['mail'])));
    });
    expect([...index.passing({ chips, term, fields, searched })!], JSON.stringify(chips)).toEqual(expected);
  }
  expect(index.passing({ chips: [], term: '', fields, searched })).toBeUndefined();
});

it('searches what it has made ready in turns', async () => {
  const index = new TableIndex(rows);
  expect(index.isSearchable(searched)).toBe(false);
  await index.makeSearchable(searched, new AbortController().signal);
  // A copied list still counts as ready, because the readers are compared one by one and not the
  // arrays.
  expect(index.isSearchable([...searched])).toBe(true);
  expect([...index.passing({ chips: [], term: 'hann', fields, searched })!]).toEqual([0, 0, 1, 0, 0]);
});

it('sorts numbers with blanks before them and texts as people do, equal ones as they were given', () => {
  const cells = ['', '12', 'abc', '3', '1,200', '—', '12'];
  const getValue = (at: number) => cells[at]!;
  const index = new TableIndex([...cells.keys()]);
  const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });
  // Takes a new index for each order: ranks are kept by reader whatever the kind, so a text sort
  // after a number sort would get the number ranks.
  const sorted = (kind: ColumnKind, dir: 'asc' | 'desc') =>
    Array.from(new TableIndex(index.rows).order(getValue, kind, dir, compare), (at) => `${at}:${cells[at]}`);
  expect(sorted('int', 'asc')).toEqual(['0:', '2:abc', '5:—', '3:3', '1:12', '6:12', '4:1,200']);
  // Blanks and "abc" share the lowest place, so they move to the end but stay in the order 0, 2,
  // 5.
  expect(sorted('int', 'desc')).toEqual(['4:1,200', '1:12', '6:12', '3:3', '0:', '2:abc', '5:—']);
  // As text, "1,200" starts with the number 1 and comes before "3".
  expect(sorted('string', 'asc')).toEqual(['0:', '5:—', '4:1,200', '3:3', '1:12', '6:12', '2:abc']);
});

it.each<[keyof (typeof rows)[0], ColumnKind, MatchMode]>([
  ['name', 'string', 'eq'],
  ['mail', 'email', 'domain'],
  ['age', 'int', 'num'],
  ['born', 'date', 'eq'],
  ['rules', 'enum', 'token'],
])('profiles the %s of some rows as if they were all', async (field, kind, match) => {
  const index = new TableIndex(rows);
  const getValue = (row: Row) => row[field] ?? '';
  await index.readForProfile(getValue, kind, match, new AbortController().signal);
  // All rows, some, a single one and none, from the same index: what was read for the whole column
  // must not show in the profile of a part.
  for (const positions of [[0, 1, 2, 3, 4], [1, 3, 4], [2], []]) {
    const cells = positions.map((at) => rows[at]?.[field] ?? '');
    const expected = match === 'token' ? buildTokenProfile(cells) : buildProfileFromValues(cells, kind, match);
    expect(index.profile(getValue, kind, match, positions)).toEqual(expected);
  }
});
