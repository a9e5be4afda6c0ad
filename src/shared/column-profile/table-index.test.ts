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

it('finds the same rows as a filter that starts anew with each key', () => {
  const index = new TableIndex(rows, new Set(['mail']));
  const steps = [
    [search('a')],
    [search('an')],
    [search('ann'), young],
    [search('ann')],
    [search('ANN'), young],
    [search('ben')],
    [search('be', '!=')],
    [search('ben', '!='), { ...young, op: '>=' as const }],
    [search('r1'), search('r')],
    [],
  ];
  for (const chips of steps) {
    const expected = rows.filter((row) => rowMatchesChips(row, chips, new Set(['mail'])));
    expect(Array.from(index.matching(chips), (at) => rows[at])).toEqual(expected);
  }
});

it.each<[keyof (typeof rows)[0], ColumnKind, MatchMode]>([
  ['name', 'string', 'eq'],
  ['mail', 'email', 'domain'],
  ['age', 'int', 'num'],
  ['born', 'date', 'eq'],
  ['rules', 'enum', 'token'],
])('profiles the %s of some rows as if they were all', (field, kind, match) => {
  const index = new TableIndex(rows);
  for (const positions of [[0, 1, 2, 3, 4], [1, 3, 4], [2], []]) {
    const cells = positions.map((at) => rows[at]?.[field] ?? '');
    const expected = match === 'token' ? buildTokenProfile(cells) : buildProfileFromValues(cells, kind, match);
    expect(index.profile(field, kind, match, positions)).toEqual(expected);
  }
});
