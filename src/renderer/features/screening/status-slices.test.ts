/*
 * Checks the slices of the status circle by their exact SVG paths, and that rows left out by the
 * filter are listed but not drawn.
 */
import { expect, it } from 'vitest';
import { listedStatuses, statusSlices } from './status-slices.ts';

const none = { matched: 0, noHit: 0, skipped: 0, error: 0, notRun: 0, filtered: 0, hits: 0, uniqueEntities: 0 };
const slices = (counts: Partial<typeof none> & { rows: number }) =>
  statusSlices({ ...none, ...counts }).map(({ status, path }) => [status, path]);

it('draws one status as a whole circle', () => {
  // Ends at 119.99, just beside its start at 120, since an arc between equal points draws nothing.
  expect(slices({ rows: 3, matched: 3 })).toEqual([['matched', 'M120 12A108 108 0 1 1 119.99 12z']]);
});

it('cuts the circle clockwise from its top, and gives rows that were left out no part of it', () => {
  const counts = { rows: 8, matched: 1, noHit: 3, filtered: 4 };
  // 8 - 4 = 4 rows share the circle: 1/4 ends at the right, at 228 120, and 3/4 needs the
  // large-arc flag 1.
  expect(slices(counts)).toEqual([
    ['matched', 'M120 120L120.00 12.00A108 108 0 0 1 228.00 120.00z'],
    ['no-hit', 'M120 120L228.00 120.00A108 108 0 1 1 120.00 12.00z'],
  ]);
  expect(listedStatuses({ ...none, ...counts })).toContain('filtered');
  // With no rows each status is skipped before its share is divided by 0.
  expect(slices({ rows: 0 })).toEqual([]);
});
