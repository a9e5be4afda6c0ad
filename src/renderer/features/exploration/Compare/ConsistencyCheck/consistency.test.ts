/*
 * Checks the verdict on two lists of values and the layout made from them. The lists are written
 * as short texts, and the layout tests pass them through compareConsistency first, so their
 * figures depend on its order as well as on placeBars.
 */
import { expect, it } from 'vitest';
import { placeBars } from './bars.ts';
import { compareConsistency } from './consistency.ts';

/** "born 1984 2": two records hold 1984 for "born". */
const valuesOf = (text: string) =>
  text
    .split(', ')
    .filter(Boolean)
    .map((each) => {
      // A missing count means 1, and a hyphen stands for an empty key or value, which a split at
      // spaces couldn't show clearly.
      const [key = '', value = '', count = '1'] = each.split(' ');
      return { key: key === '-' ? '' : key, value: value === '-' ? '' : value, count: Number(count) };
    });

// One value in common doesn't prevent a conflict while another differs. Empty keys and values are
// no ground for one.
it.each([
  ['the same value', 'born 1984', 'born 1984 3', 'compatible'],
  ['different values', 'born 1984', 'born 1961', 'conflict'],
  ['one of two in common', 'born 1984, born 1961', 'born 1984', 'conflict'],
  ['a key that one side lacks', 'born 1984, born 1961', 'sex f', 'compatible'],
  ['an empty value', 'born 1984', 'born -', 'compatible'],
  ['an empty key', '- 1984', '- 1961', 'compatible'],
  ['nothing', '', '', 'compatible'],
])('judges %s', (_case, a, b, verdict) => {
  expect(compareConsistency(valuesOf(a), valuesOf(b)).verdict).toBe(verdict);
});

it('stacks the values of both sides and joins those of the same key', () => {
  const { keys } = compareConsistency(valuesOf('born 1961 -3, born 1984 20, sex f 5'), valuesOf('born 1984 10'));
  const { height, a, b, ribbons, badgeX } = placeBars(keys);
  // Side A has 22 records at 6 each: bars of 120, 12 and 30, two gaps of 10 and margins of 20 make
  // 202.
  expect(height).toBe(202);
  expect(a.map(({ value, top, bottom }) => [value, top, bottom])).toEqual([
    ['1984', 10, 130],
    ['1961', 140, 152], // still to be seen, though no record holds it
    ['f', 162, 192],
  ]);
  // The only bar of B is 60 high and centred: (202 - 60) / 2 = 71.
  expect(b.map(({ top, bottom }) => [top, bottom])).toEqual([[71, 131]]);
  // Both ribbons end at the same bar of B, so each gets half of its height, split at 101.
  expect(ribbons).toEqual([
    { id: 'born|1984|1984', agrees: true, path: 'M306 10C450 10 450 71 594 71V101C450 101 450 130 306 130Z' },
    { id: 'born|1961|1984', agrees: false, path: 'M306 140C450 140 450 101 594 101V131C450 131 450 152 306 152Z' },
  ]);
  expect([badgeX.A, badgeX.B].map(Math.round)).toEqual([192, 708]);
});

it.each([
  [300, 470],
  [5000, 470],
])('keeps %i records in view', (count, height) => {
  // 300 records reach 450 at the least height of 1.5; 5000 are pressed into the same 450. The
  // margins add 20.
  const { keys } = compareConsistency(valuesOf(`born 1984 ${count}`), valuesOf('born 1961 2'));
  expect(placeBars(keys).height).toBe(height);
});

it('puts the ninth value and all after it together, joined to none', () => {
  const many = Array.from({ length: 10 }, (_, at) => `key v${at}`).join(', ');
  const { a, ribbons } = placeBars(compareConsistency(valuesOf(many), valuesOf('key v0')).keys);
  expect(a).toHaveLength(9);
  expect(a.at(-1)).toMatchObject({ value: '', overflow: 2 });
  // Each of the eight single bars meets the one bar of B, though only equal values agree.
  expect(ribbons).toHaveLength(8);
});
