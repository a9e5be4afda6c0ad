import { expect, it } from 'vitest';
import { dragPlace, edgeStep } from './column-drag.ts';

// Columns of 100, 40 and 200 px.
const cells = [
  { left: 0, width: 100 },
  { left: 100, width: 40 },
  { left: 140, width: 200 },
];

it.each([
  [0, 69, { shift: 69, to: 0 }], // centre 119, just before the narrow column's 120
  [0, 71, { shift: 71, to: 1 }],
  [0, 900, { shift: 241, to: 2 }], // a pixel behind the last column's right edge
  [1, -900, { shift: -101, to: 0 }],
  [2, -900, { shift: -191, to: 0 }], // its centre, farther than its edge, ends a pixel before the first one's
])('column %i, dragged by %i px', (from, dx, place) => {
  expect(dragPlace(cells, from, dx)).toEqual(place);
});

it.each([
  [100, -18],
  [60, -18], // beyond the edge
  [147, -1],
  [148, 0],
  [452, 0],
  [476, 9],
  [500, 18],
])('at %i px a scroller from 100 to 500 px moves by %i px a tick', (x, step) => {
  expect(edgeStep(x, { left: 100, right: 500 })).toBe(step);
});
