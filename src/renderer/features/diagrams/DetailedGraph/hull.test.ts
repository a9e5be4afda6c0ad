/*
 * Pins the exact corners and path strings of the hull code. The start corner and the winding count
 * too, since lists and strings are compared as they are.
 */
import { expect, it } from 'vitest';
import { blobPath, convexHull } from './hull.ts';

const points = (text: string) =>
  text.split(' ').map((pair) => {
    const [x, y] = pair.split(',').map(Number);
    return { x: x!, y: y! };
  });

it.each([
  ['drops what lies inside or on a side', '0,0 2,0 4,0 4,4 0,4 1,2', '0,0 4,0 4,4 0,4'],
  ['keeps the ends of a line', '1,1 3,3 2,2', '1,1 3,3'],
  ['takes equal points as one', '1,1 1,1 1,1', '1,1'],
])('rings points: %s', (_case, given, corners) => {
  expect(convexHull(points(given))).toEqual(points(corners));
});

// All blobs here have radius 2. The circle round 5,5 therefore starts at x 3 and goes 4 to the
// right and 4 back, in two half circles.
it.each([
  ['a circle round one point', '5,5', 'M3 5a2 2 0 1 1 4 0a2 2 0 1 1 -4 0Z'],
  ['a stadium round two', '0,0 10,0', 'M0 -2L10 -2A2 2 0 0 1 10 2L0 2A2 2 0 0 1 0 -2Z'],
  [
    'round corners outside of a square, however its points are listed',
    '0,10 10,10 10,0 0,0',
    'M0 -2L10 -2A2 2 0 0 1 12 0L12 10A2 2 0 0 1 10 12L0 12A2 2 0 0 1 -2 10L-2 0A2 2 0 0 1 0 -2Z',
  ],
])('draws a blob: %s', (_case, given, path) => {
  expect(blobPath(points(given), 2)).toBe(path);
});

it('draws no blob round nothing', () => expect(blobPath([], 2)).toBe(''));
