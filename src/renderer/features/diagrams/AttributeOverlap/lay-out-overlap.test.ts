/*
 * Checks when a ribbon turns from a stroked line into a filled area, which shows as a null width.
 */
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { layOutOverlap } from './lay-out-overlap.ts';

const config: SchemaConfig = { id: 'custom', label: '', summaryFields: [], fields: [] };

it('draws a ribbon as an area where a line would fold over at its bends', () => {
  const ribbonsOf = (count: number) => {
    // Two values, and beside them one that all records have.
    const recordsA = Array.from({ length: count }, (_, at) => ({
      id: `${at}`,
      source: '',
      a: at % 2 ? 'x' : 'y',
      b: 'z',
    }));
    return layOutOverlap({ recordsA, recordsB: null, axisIds: ['a', 'b'], config }).ribbons;
  };
  expect(ribbonsOf(20).map(({ width }) => width)).toEqual([30, 30]);
  // The unit is 1 here, so both ribbons are 4000 high over a run of 395. That of `x` shifts by 16,
  // and 4000 * 16 exceeds 395 ** 2 / 4, about 39006.
  expect(ribbonsOf(8000).map(({ width }) => width)).toEqual([4000, null]); // one of them runs straight
});
