/*
 * Pins both sides of the switch between layouts: five rules share 370 units as rows of 74, and six
 * move the panels below each other.
 */
import { expect, it } from 'vitest';
import { placePanels } from './panel-places.ts';

it('puts the panels of up to five rules side by side, those of more below each other', () => {
  expect(placePanels(5)).toMatchObject({ height: 520, frequency: { rowHeight: 74 }, matrix: { grid: { x: 742 } } });
  expect(placePanels(6)).toMatchObject({
    height: 842,
    dividers: 'M40 364H1060M40 630H1060',
    matrix: { title: { y: 398 }, grid: { x: 472, y: 446 } },
    corroboration: { baseline: 802 },
  });
});
