/*
 * Pins how the parts of a split get their letters and how their records map to positions among a
 * diagram's nodes.
 */
import { expect, it } from 'vitest';
import { partLabel, splitNodeGroups } from './split.tsx';

it('names parts by letters', () => {
  expect([0, 25, 26, 51, 52].map(partLabel)).toEqual(['A', 'Z', 'A2', 'Z2', 'A3']);
});

it('keeps the letters of parts that a diagram shows only in part, or not at all', () => {
  const nodes = [{ id: 'c' }, { id: 'a' }];
  // No node belongs to the second part, so B is left out and C doesn't move up.
  expect(splitNodeGroups({ parts: [['a', 'x'], ['y'], ['c']] }, nodes)).toEqual([
    { label: 'A', indices: [1] },
    { label: 'C', indices: [0] },
  ]);
  expect(splitNodeGroups({ parts: null }, nodes)).toBeNull();
});
