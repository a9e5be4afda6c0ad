/*
 * Checks how records become timeline rows, by writing records in a short notation and passing them
 * through the real grouping and colouring. Times of different types, readable or not, are tested
 * on `parseRecordedAt` directly.
 */
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { buildTimeline, parseRecordedAt } from './timeline.ts';

const config: SchemaConfig = {
  id: 'custom',
  label: '',
  summaryFields: [],
  fields: [{ id: 'city', label: 'City', type: 'text' }],
};

/** "Kiel 2 5" is a record in Kiel on the 2nd and one on the 5th of March. */
function timelineOf(...rows: string[]) {
  // Ids join the row's and the day's index, so a repeated day still gives separate records. Days
  // have to be one digit, since a `0` is put before them.
  const records = rows.flatMap((row, at) => {
    const [city, ...days] = row.split(' ');
    return days.map((day, which) => ({
      id: `${at}${which}`,
      source: '',
      city: city === '-' ? '' : city,
      recordedAt: day === '?' ? null : `2024-03-0${day}`,
    }));
  });
  return buildTimeline(records, 'city', config, '(unknown)');
}

// The second case shares only the 3rd, which is enough for a pair; in the last, each of three rows
// meets the other two, which makes 3 pairs, not 6.
it.each([
  ['values in turn', ['Kiel 1 2', 'Husum 3 4'], 0, { Kiel: false, Husum: false }],
  ['one begins when another was last seen', ['Kiel 1 3', 'Husum 3 4'], 1, { Kiel: true, Husum: true }],
  ['one sighting within another value’s time', ['Kiel 1 5', 'Husum 3'], 1, { Kiel: true, Husum: true }],
  ['three at once', ['Kiel 1 5', 'Husum 2 6', '- 3 4'], 3, { Kiel: true, Husum: true, '(unknown)': true }],
] as const)('finds the overlaps of %s', (_case, rows, pairs, overlaps) => {
  const timeline = timelineOf(...rows);
  expect(timeline.overlappingPairs).toBe(pairs);
  expect(Object.fromEntries(timeline.rows.map((row) => [row.label, row.overlaps]))).toEqual(overlaps);
});

it('orders rows by their first sighting, and colours them by their size', () => {
  // The row without a value goes last though it begins first. Bremen and Ahrensburg both begin on
  // the 2nd, so the larger leads. The 2 missing are the `?` of Bremen and that of Husum, which
  // gets no row.
  const { rows, missing } = timelineOf('- 1 1 1 1', 'Bremen 2 ?', 'Ahrensburg 2', 'Kiel 3 4 5', 'Husum ?');
  expect(rows.map(({ label, color, recordCount }) => [label, color, recordCount])).toEqual([
    ['Bremen', '#2563eb', 2], // though one tells no time
    ['Ahrensburg', '#16a34a', 1],
    ['Kiel', '#e5302c', 3],
    ['(unknown)', '#94a3b8', 4],
  ]);
  expect(missing).toBe(2);
});

it('spans some time even around one sighting, or none', () => {
  const time = Date.UTC(2024, 2, 1);
  expect(timelineOf('Kiel 1')).toMatchObject({ start: time, end: time + 1 });
  expect(timelineOf('Kiel ?')).toMatchObject({ rows: [], start: 0, end: 1, missing: 1 });
});

it.each([
  [1000, 1000],
  [new Date(1000), 1000],
  ['1970-01-01T00:00:01Z', 1000],
  ['1970-01-02', 86_400_000],
  ['yesterday', undefined],
  ['', undefined],
  [null, undefined],
  [new Date(Number.NaN), undefined],
  [Number.POSITIVE_INFINITY, undefined],
])('reads %j as the time of a record', (recordedAt, time) => {
  expect(parseRecordedAt({ recordedAt })).toBe(time);
});
