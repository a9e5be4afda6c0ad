/*
 * Checks `fitChips` at the widths where its count changes.
 */
import { expect, it } from 'vitest';
import { fitChips } from './fit-chips.ts';

// Two chips with more-text need 100 + 6 + 100 + 6 + 34 = 246.
it.each([
  ['a line that is not laid out shows all', 0, 3],
  ['all fit exactly', 100 + 6 + 100 + 6 + 100, 3],
  ['one pixel less, and the more-text takes the place of a chip', 311, 2],
  ['two fit, but not with the more-text', 245, 1],
  ['no chip fits', 50, 0],
])('%s', (_case, available, shown) => {
  expect(fitChips(available, [100, 100, 100], 34)).toBe(shown);
});
