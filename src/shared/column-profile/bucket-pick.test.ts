/*
 * Tests how clicks on the bars of a chart change a column's filter, partly by feeding the chips of
 * one click into the next. A fixed id in place of a generated one lets whole chips be compared.
 */
import { describe, expect, it } from 'vitest';
import { nextChipsForBucket, withinNumChip } from './bucket-pick.ts';
import type { FilterChip, MatchMode } from './filter-chip.ts';

describe('a click on a bar', () => {
  const city: FilterChip = { id: 'c', field: 'city', op: '!=', values: ['x'] };
  const pick = (chips: FilterChip[], fval: string | undefined, match?: MatchMode, other?: true) =>
    nextChipsForBucket(chips, 'age', { fval, match, other }, () => 'new');
  const age = (value: string, match?: MatchMode): FilterChip => ({
    id: 'new',
    field: 'age',
    op: '=',
    values: [value],
    source: 'user',
    ...(match && { match }),
  });

  it('sets the filter, and the same bar again takes it back', () => {
    const first = pick([city], '1', 'num')!;
    expect(first).toEqual([city, age('1', 'num')]);
    expect(pick(first, '1', 'num')).toEqual([city]);
    expect(pick([], 'Berlin')).toEqual([age('Berlin')]);
  });

  // The second click passes no id function, as taking a filter back creates no chip.
  it('takes the several values of one bar together', () => {
    const bar = { values: ['Berlin', 'Bonn'] };
    const picked = nextChipsForBucket([city], 'age', bar, () => 'new')!;
    expect(picked).toEqual([city, { ...age(''), values: bar.values }]);
    expect(nextChipsForBucket(picked, 'age', bar)).toEqual([city]);
  });

  // The new range runs from the smallest to the largest end: 3, 6, 1 and 2 give "1..6]", whose
  // bracket includes the upper end. The column's old chip is removed and the new one appended, so
  // `city` moves to the front.
  it('widens a number filter to all between the two bars', () => {
    expect(pick([age('1', 'num'), city], '4', 'num')).toEqual([city, age('1..4]', 'num')]);
    expect(pick([age('3..6]', 'num')], '1..2', 'num')).toEqual([age('1..6]', 'num')]);
  });

  // Only an "=" chip with the same match mode is widened. Without "num", "1" and "2" are plain
  // texts with no range between them, and a ">" chip never counts as the current one.
  it('replaces any other filter of the column', () => {
    expect(pick([age('1')], '2')).toEqual([age('2')]);
    expect(pick([{ ...age('1', 'num'), op: '>' }], '4', 'num')).toEqual([age('4', 'num')]);
  });

  // `other` rules a bar out even when it brings a value.
  it('changes nothing where the bar stands for no value', () => {
    expect([pick([city], undefined), pick([city], 'x', 'eq', true)]).toEqual([undefined, undefined]);
  });

  // A chip's values count as one range from end to end, so "2" and "5" together cover "3". An
  // empty chip covers nothing.
  it.each([
    [['2..5'], ['2', '4..5]'], true],
    [['2', '5'], ['3'], true],
    [['2..5'], ['5..6'], false],
    [['2..5'], ['x'], false],
    [[], ['1'], false],
  ])('knows whether a filter of %j covers %j', (values, inner, expected) => {
    expect(withinNumChip({ ...age(''), match: 'num', values }, inner)).toBe(expected);
  });
});
