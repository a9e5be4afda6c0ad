/*
 * Checks filters from the single cell up to the whole row: how each match mode and operator judges
 * a cell, which day a written date names, and how several chips and searches work together on a
 * row. The cell tests go through `chipPasses` and the row tests through `rowMatchesChips`, both
 * with chips from one helper.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { isoDay, writtenDay } from './cell-values.ts';
import { chipPasses, type FilterChip, type MatchMode, newChipId, rowMatchesChips } from './filter-chip.ts';

/**
 * The id can stay empty, since no filter reads it.
 */
const chip = (field: string, op: FilterChip['op'], values: string[], match?: MatchMode): FilterChip => ({
  id: '',
  field,
  op,
  values,
  match,
});

describe('a cell passes', () => {
  // The last column maps each cell to whether it passes. "2..5" leaves out its upper end and
  // "2..5]" includes it; "5]" alone is no range and is compared as text. With several limits one
  // is enough, so 9 passes "<" for 0 and 10. '!=' turns the result around, and so a blank cell
  // passes it.
  it.each<[MatchMode | undefined, FilterChip['op'], string[], Record<string, boolean>]>([
    [undefined, '=', ['Berlin', 'b'], { BERLIN: true, B: true, 'Berlin Mitte': false, '': false }],
    ['eq', '!=', ['a', 'b'], { A: false, b: false, c: true, '': true }],
    ['domain', '=', ['X.org'], { 'a@x.ORG': true, 'a@x.org@y': true, 'x.org': true, 'a@sub.x.org': false }],
    ['prefix', '=', ['+49'], { '+49 30': true, '+4': false, ' +49': true }],
    ['prefix', '=', ['Ab'], { Abc: true, abc: false }],
    ['token', '=', ['R1', 'r9'], { 'r2 r1': true, 'R9\tr2': true, r11: false, '': false }],
    ['num', '=', ['2..5'], { 2: true, 4.99: true, 5: false, '': false, ' ': false, '—': false, x: false }],
    ['num', '=', ['2..5]'], { 5: true, 5.01: false }],
    ['num', '=', ['5]'], { 5: false }],
    ['num', '=', ['1..2..3', '1..x'], { 1: false, 2: false }],
    ['num', '=', ['1,000', '7'], { 1000: true, '1,000': true, ' 1e3 ': true, '7.0': true, 1: false }],
    ['num', '!=', ['7'], { 7: false, 8: true, '': true }],
    ['num', '>=', ['1,000', 'x'], { 1000: true, '2,000.5': true, 999: false, '': false }],
    ['num', '<', ['0', '10'], { 9: true, 10: false, '': false, '-1': true }],
    [undefined, '<=', ['10'], { 10: true, 11: false }],
  ])('by %s %s %j', (match, op, values, cells) => {
    const tested = chip('f', op, values, match);
    expect(Object.fromEntries(Object.keys(cells).map((cell) => [cell, chipPasses(tested, cell)]))).toEqual(cells);
  });

  // The day counts as written, not as it falls in UTC: 23:00-02:00 on May 1 is already May 2
  // there, yet it is inside. The cell "199" is outside its own prefix, because it names no day.
  it.each([
    ['199', ['1990-01-01', '1999-12-31T23:59:59Z'], ['2000-01-01', '1989-12-31', '199', 'x']],
    ['2024-0', ['2024-01-01', '2024-09-30'], ['2024-10-01', '2024-02-31']],
    ['2024-05-01', ['2024-05-01', '2024-05-01T23:00:00-02:00'], ['2024-05-02T01:00:00+02:00', '']],
  ])('by the date %s', (prefix, inside, outside) => {
    const passes = (cell: string) => chipPasses(chip('f', '=', [prefix], 'dateprefix'), cell);
    expect([inside.filter(passes), outside.filter(passes)]).toEqual([inside, []]);
  });
});

describe('the day that a cell names', () => {
  // In a zone ahead of UTC, a detour over local time would show: 00:30 on May 1 in Berlin is still
  // April 30 in UTC.
  beforeAll(() => vi.stubEnv('TZ', 'Europe/Berlin'));
  afterAll(() => vi.unstubAllEnvs());

  // Two cases guard the arithmetic: `Date.UTC` takes a year 99 for 1999, and the last millisecond
  // of 1969 is -1, which has to round down to day -1 and not to 0.
  it.each([
    ['2024-05-28', '2024-05-28'],
    ['2024-05-31', '2024-05-31'],
    ['01.05.2024', '2024-05-01'],
    ['0099-05-01', '0099-05-01'],
    ['1969-12-31T23:59:59.999Z', '1969-12-31'],
    ['2024-05-01 00:30:00', '2024-05-01'],
    ['2024-05-01T02:00:00.000', '2024-05-01'],
    ['2024-01-01T00:59:59', '2024-01-01'],
    ['2024-05-29 00:30:00', '2024-05-29'],
  ])('of "%s" is %s', (cell, day) => {
    expect(isoDay(writtenDay(cell))).toBe(day);
  });

  // NaN fails every comparison, so such a cell lies in no span of days.
  it.each(['2024-02-30', '2024-05-01T24:30:00Z', '2024-05-01T10:00:60', '01/05/2024', '12', ''])(
    '"%s" has none',
    (cell) => {
      expect(writtenDay(cell)).toBeNaN();
    },
  );
});

describe('a row', () => {
  // Only Ben has a note, and it holds the "berg" that Anna has in her name.
  const rows = [
    { name: 'Anna (Berg)', city: 'Köln' },
    { name: 'Ben', city: 'KÖLN', note: 'berg' },
    { name: 'İpek', city: 'Graz' },
  ];
  const found = (chips: FilterChip[], notSearched?: Set<string>) =>
    rows.filter((row) => rowMatchesChips(row, chips, notSearched)).map(({ name }) => name.split(' ')[0]);

  // Chips must all pass, while the values within one are alternatives. A search reads its first
  // value alone, so "ignored" changes nothing. A column that a row lacks reads as a blank cell,
  // and so the filter for '' finds Anna and İpek.
  it.each([
    ['no chip', [], ['Anna', 'Ben', 'İpek']],
    ['a search in any case', [chip('*', '=', ['BERG', 'ignored'])], ['Anna', 'Ben']],
    ['a search for signs', [chip('*', '=', ['a (b'])], ['Anna']],
    ['a search as copied', [chip('*', '=', ['İpek'])], ['İpek']],
    ['a search for what must not be there', [chip('*', '!=', ['köln'])], ['İpek']],
    [
      'searches that say nothing',
      [chip('*', '=', ['']), chip('*', '!=', []), chip('*', '>', ['x'])],
      ['Anna', 'Ben', 'İpek'],
    ],
    ['two chips on one column', [chip('city', '=', ['köln']), chip('city', '!=', ['graz'])], ['Anna', 'Ben']],
    ['two chips that exclude each other', [chip('city', '=', ['köln']), chip('city', '=', ['graz'])], []],
    ['a column that some rows lack', [chip('note', '=', [''])], ['Anna', 'İpek']],
    ['a column named like a part of every object', [chip('constructor', '!=', ['x'])], ['Anna', 'Ben', 'İpek']],
  ])('has to pass %s', (_case, chips, names) => {
    expect(found(chips)).toEqual(names);
  });

  it('is not searched in excluded columns', () => {
    // Ben matches through his note alone, so without that column he drops out.
    expect(found([chip('*', '=', ['berg'])], new Set(['note']))).toEqual(['Anna']);
  });
});

it('makes ids of one form', () => {
  expect(newChipId()).toMatch(/^f_[0-9a-z]{7}$/);
});
