/*
 * Checks pointer hits and tick labels against timelines built by hand, whose places in the drawing
 * follow from `PLOT`.
 */
import { expect, it } from 'vitest';
import { plotOf, ticksOf } from './plot.ts';
import type { Timeline } from './timeline.ts';

const DAY = 86_400_000;
const row = (...times: number[]) => ({
  id: '',
  label: '',
  color: '',
  recordCount: times.length,
  observations: times.map((time) => ({ recordId: `${time}`, time })),
  from: times[0]!,
  to: times.at(-1)!,
  overlaps: false,
});
/**
 * Two rows share the 400 units between top and bottom, so their middles lie at 150 and 350; the
 * second has one dot halfway, at x 622.
 */
const timeline = (days: number): Timeline => ({
  rows: [row(0, days * DAY), row((days / 2) * DAY)],
  start: 0,
  end: days * DAY,
  missing: 0,
  overlappingPairs: 0,
});

it('finds the dot under the pointer, in the nearest of close rows too', () => {
  const { observationAt, rowAt } = plotOf(timeline(10));
  expect(observationAt({ x: 206, y: 144 })?.recordId).toBe('0');
  expect(observationAt({ x: 622, y: 350 })?.recordId).toBe(`${5 * DAY}`);
  expect(observationAt({ x: 622, y: 150 })).toBeUndefined();
  expect(observationAt({ x: 208, y: 158 })).toBeUndefined(); // near in x and in y, yet not both
  expect([rowAt(249)?.from, rowAt(251)?.from, rowAt(451)]).toEqual([0, 5 * DAY, undefined]);
});

// 60 days are exactly the limit, which no longer counts as less, so the labels lose their day.
it.each([
  [59, ['1970-01-01', '1970-01-15', '1970-01-30', '1970-02-14', '1970-03-01']],
  [60, ['1970-01', '1970-01', '1970-01', '1970-02', '1970-03']],
])('labels the ticks of %i days', (days, labels) => {
  expect(ticksOf(timeline(days)).map(({ label }) => label)).toEqual(labels);
});
