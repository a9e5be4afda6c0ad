/*
 * Checks what the head of a column shows, from raw cells to the finished profile. Small helpers
 * build a profile and reduce its chart to the parts under test, so that each table row can state
 * its cells and the expected bars side by side. The cases follow the order in which a chart is
 * chosen: a histogram if the kind has one and the cells allow it, else a caption for values that
 * all differ, else the most frequent values. Sets are profiled on their own, since their rows and
 * their members are counted apart.
 */
import { describe, expect, it } from 'vitest';
import type { ColumnKind } from './column-kind.ts';
import { buildProfileFromValues, buildTokenProfile } from './column-profile.ts';
import { readableDatePrefix } from './date-buckets.ts';
import type { MatchMode } from './filter-chip.ts';

/**
 * The defaults rule out a histogram, so a call with values alone gets a caption or the top values.
 */
const chartOf = (values: string[], kind: ColumnKind = 'string', match: MatchMode = 'eq') =>
  buildProfileFromValues(values, kind, match).chart;

/** Each bucket as "label count value". */
const topOf = (values: string[], match?: MatchMode) => {
  const chart = chartOf(values, 'string', match);
  // A chart of another kind comes back whole, so that a failing case shows what was built instead.
  return chart.kind === 'topN' ? chart.data.map(({ label, n, fval }) => [label, n, fval]) : chart;
};

it('counts values, blanks and different values', () => {
  // "a" and "A" are two distinct texts but share a bar, because grouping ignores case: 2 + 1 = 3.
  // The bar bears the spelling that comes first.
  expect(buildProfileFromValues(['a', '', 'A', '—', 'a'], 'string', 'eq')).toEqual({
    total: 5,
    valid: 3,
    empty: 2,
    distinct: 2,
    chart: {
      kind: 'topN',
      data: [{ label: 'a', n: 3, fval: 'a', match: 'eq' }],
    },
  });
});

describe('the most frequent values', () => {
  // Blank cells or a single value rule out the caption, so these cases reach the top values. Among
  // the nine letters, a to d tie with 1 each; a later value must be strictly more frequent to move
  // ahead, so a and b keep the last two places. The rest is 9 - (3 + 2 + 1 + 1) = 2, without a
  // filter value.
  it.each<[string, string[], MatchMode, unknown]>([
    ['none in an empty column', ['', ''], 'eq', []],
    ['one value', ['a'], 'eq', [['a', 1, 'a']]],
    [
      'all different, one cell blank',
      ['a', 'b', ''],
      'eq',
      [
        ['a', 1, 'a'],
        ['b', 1, 'b'],
      ],
    ],
    [
      'equal ones in the order of the rows, the rest summed up',
      ['a', 'b', 'c', 'd', 'e', 'f', 'f', 'e', 'e'],
      'eq',
      [
        ['e', 3, 'e'],
        ['f', 2, 'f'],
        ['a', 1, 'a'],
        ['b', 1, 'b'],
        ['+2 others', 2, undefined],
      ],
    ],
    [
      'mail domains as they are written first',
      ['a@x.org', 'b@x.org', 'a@x.org', 'c@X.org', 'nobody'],
      'domain',
      [
        ['x.org', 4, 'x.org'],
        ['nobody', 1, 'nobody'],
      ],
    ],
    [
      'country codes',
      ['+49301', '+49 30 2', '+43 1', '+43 1', '030', '+353 1'],
      'prefix',
      [
        ['+49 …', 2, '+49'],
        ['+43 …', 2, '+43'],
        ['030', 1, '030'],
        ['+353 …', 1, '+353'],
      ],
    ],
  ])('%s', (_case, values, match, expected) => {
    expect(topOf(values, match)).toEqual(expected);
  });

  it('give way to a caption when all values differ', () => {
    expect(chartOf(['a', 'b'])).toEqual({ kind: 'uniform', caption: 'all unique · 2 distinct' });
  });
});

describe('a number histogram', () => {
  const bars = (values: (number | string)[], kind: ColumnKind) => {
    const chart = chartOf(values.map(String), kind);
    if (chart.kind !== 'histogram') return chart.kind;
    const { data, axis, bounds, step, numeric } = chart;
    // Checked here for every histogram: the keys are the bars' positions as text, and `numeric` is
    // set.
    expect([data.map(({ key }) => key), numeric]).toEqual([data.map((_, i) => String(i)), true]);
    return { counts: data.map(({ n }) => n), axis, bounds, step };
  };

  // From 1 to 5.5 twelve bars are 4.5 / 12 = 0.375 wide, so 2 falls into bar 2, as (2 - 1) / 0.375
  // is about 2.7. The largest value would come out as bar 12, one too many, and has to count in
  // bar 11. Two equal words give no histogram and no caption either, which leaves 'topN'.
  it.each<[string, (number | string)[], ColumnKind, unknown]>([
    ['one value', [3, 3, 3], 'int', { counts: [3], axis: ['3', '3'], bounds: [3, 3], step: 1 }],
    [
      'whole numbers close together',
      [1, 5, 2, 2],
      'int',
      { counts: [1, 2, 0, 0, 1], axis: ['1', '5'], bounds: [1, 5], step: 1 },
    ],
    [
      'a fraction among whole numbers',
      [1, 2, 2, 5.5],
      'int',
      { counts: [1, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 1], axis: ['1', '5.5'], bounds: [1, 5.5], step: 0.375 },
    ],
    [
      'the largest value in the last of twelve bars',
      [0, 0.5, 11.9, 12],
      'int',
      { counts: [2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2], axis: ['0', '12'], bounds: [0, 12], step: 1 },
    ],
    [
      'fractions, without the cells that are no number',
      [-0.125, 150.7, '52,5', 'x', ' ', ''],
      'float',
      {
        counts: [1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1],
        axis: ['-0.13', '151'],
        bounds: [-0.125, 150.7],
        step: 150.825 / 12,
      },
    ],
    ['no number at all', ['x', 'x'], 'int', 'topN'],
  ])('shows %s', (_case, values, kind, expected) => {
    expect(bars(values, kind)).toEqual(expected);
  });
});

describe('a date histogram', () => {
  // Each pair lies just inside or just beyond a limit. March 1 and 31 are 30 days apart, under the
  // 31 allowed; April 1 is 31 apart, so months take over. The years 2000 and 2020 are 20 apart,
  // which leads to the decades 200, 201 and 202. Decades have no limit: 0 to 202 makes 203 bars.
  it.each([
    ['31 days', ['2020-03-31', '2020-03-01'], 31, '2020-03-01', '2020-03-31'],
    ['a day more', ['2020-03-01', '2020-04-01'], 2, '2020-03', '2020-04'],
    ['twelve months', ['2020-12-31', '2021-11-01'], 12, '2020-12', '2021-11'],
    ['thirteen months', ['2020-12-31', '2021-12-01'], 2, '2020', '2021'],
    ['20 years', ['2001-01-01', '2020-12-31'], 20, '2001', '2020'],
    ['21 years', ['2000-01-01', '2020-12-31'], 3, '200', '202'],
    ['a placeholder among real dates', ['0001-01-01', '2020-12-31'], 203, '000', '202'],
  ])('of %s', (_case, values, count, first, last) => {
    const chart = chartOf([...values, 'no date', values[0]!], 'date');
    expect(chart).toMatchObject({ kind: 'histogram', axis: [first, last] });
    const data = chart.kind === 'histogram' ? chart.data : [];
    expect([data.length, data[0]?.key, data.at(-1)?.key]).toEqual([count, first, last]);
    // The two dates and the repeated first one; "no date" is in no bar.
    expect(data.reduce((sum, { n }) => sum + n, 0)).toBe(3);
  });

  // Three digits are a decade. A month that doesn't exist, such as 13, keeps its digits.
  it.each([
    ['199', 'the 1990s'],
    ['2020', '2020'],
    ['2020-03', 'March 2020'],
    ['2020-13', '13 2020'],
    ['2020-03-01', '2020-03-01'],
  ])('says %s as "%s"', (key, words) => {
    expect(readableDatePrefix(key)).toBe(words);
  });
});

it('profiles sets by their members and counts them by rows', () => {
  // `total`, `valid` and `empty` count rows, `distinct` and the bars count members. r2 stands in
  // three rows; of the five members found once, three get a bar and two are summed up. The bars
  // filter by 'token', as 'eq' would miss a row that holds further members.
  expect(buildTokenProfile(['r1 r2', ' r2 ', '', 'r3\tr2 r4 r5 r6'])).toEqual({
    total: 4,
    valid: 3,
    empty: 1,
    distinct: 6,
    chart: {
      kind: 'topN',
      data: [
        { label: 'r2', n: 3, fval: 'r2', match: 'token' },
        { label: 'r1', n: 1, fval: 'r1', match: 'token' },
        { label: 'r3', n: 1, fval: 'r3', match: 'token' },
        { label: 'r4', n: 1, fval: 'r4', match: 'token' },
        { label: '+2 others', n: 2, other: true },
      ],
    },
  });
});
