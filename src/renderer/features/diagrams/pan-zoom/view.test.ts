/*
 * Checks zoomTowardPoint for its two promises: the point zoomed at stays put, and the scale keeps
 * within its bounds.
 */
import { expect, it } from 'vitest';
import { IDENTITY_VIEW, type View, zoomTowardPoint } from './view.ts';

it('keeps the point under the pointer', () => {
  const view = { tx: 30, ty: -20, scale: 1.5 };
  // Undoes the view, to tell which place of the drawing lies under (200, 90): about (113.3, 73.3),
  // before and after.
  const inDrawing = ({ tx, ty, scale }: View) => [(200 - tx) / scale, (90 - ty) / scale];
  const zoomed = zoomTowardPoint(view, 200, 90, 1.7);
  expect(zoomed.scale).toBeCloseTo(2.55);
  expect(inDrawing(zoomed)[0]).toBeCloseTo(inDrawing(view)[0]!);
  expect(inDrawing(zoomed)[1]).toBeCloseTo(inDrawing(view)[1]!);
});

it('stops at both ends, where the drawing does not even move', () => {
  let view = IDENTITY_VIEW;
  for (let press = 0; press < 5; press++) view = zoomTowardPoint(view, 100, 50, 1 / 1.2);
  expect(view.scale).toBeCloseTo(0.402);
  // A sixth step would give 0.335 and is cut to exactly 0.4.
  const smallest = zoomTowardPoint(view, 100, 50, 1 / 1.2);
  expect(smallest.scale).toBe(0.4);
  // The very same object comes back, so the other point (7, 7) can't shift the drawing.
  expect(zoomTowardPoint(smallest, 7, 7, 0.9)).toBe(smallest);
  const largest = zoomTowardPoint(view, 100, 50, 100);
  expect(largest.scale).toBe(6);
  expect(zoomTowardPoint(largest, 7, 7, 1.2)).toBe(largest);
});
