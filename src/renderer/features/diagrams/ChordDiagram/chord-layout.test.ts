/*
 * Checks how records are spread over the circle, how bands are written as paths and which labels
 * find room. The helper layoutOf turns a short string into buckets and values and runs the real
 * layout on them, whose spans then go on to arcPath or labelSpans.
 */
import { expect, it } from 'vitest';
import { arcPath, placeOnCircle, pointAt } from './chord-layout.ts';
import { labelSpans } from './label-room.ts';

/** "a b a" are three records in the groups a and b; "-" has no value. */
function layoutOf(groups: string) {
  // Splitting '' gives one empty string; `id || []` drops it, so that layoutOf('') has no records
  // at all, while "-" becomes a record with the value ''.
  const values = groups.split(' ').flatMap((id) => (id === '-' ? '' : id || []));
  // Puts the group without a value last; the sort is stable, so the others stay in order of
  // appearance.
  const ids = [...new Set(values)].sort((x, y) => Number(x === '') - Number(y === ''));
  const buckets = ids.map((id) => ({ id, label: id, color: '', count: values.filter((value) => value === id).length }));
  return placeOnCircle(buckets, values);
}

const inTurns = (radians: number) => Number((radians / (2 * Math.PI)).toFixed(4));

it('lines up groups clockwise from the top, with gaps between them', () => {
  const { angles, spans } = layoutOf('- a b a');
  // Three gaps of 0.035 leave 0.895 of a turn, or 0.22375 for each of four records. The first
  // group starts half a gap past the top, at -0.25 + 0.0175 = -0.2325, and its two records end it
  // at 0.215.
  expect(spans.map(({ bucket, start, end }) => [bucket.id, inTurns(start), inTurns(end)])).toEqual([
    ['a', -0.2325, 0.215],
    ['b', 0.25, 0.4738],
    ['', 0.5088, 0.7325],
  ]);
  // In the order of the input, not of the circle: the record without a value comes first here but
  // lies last.
  expect([...angles].map(inTurns)).toEqual([0.6206, -0.1206, 0.3619, 0.1031]);
});

it('closes the circle round a single group', () => {
  const { spans } = layoutOf('a a');
  expect(spans.map(({ start, end }) => [inTurns(start), inTurns(end)])).toEqual([[-0.25, 0.75]]);
  expect(arcPath(spans[0]!).match(/A/g)).toHaveLength(4); // two rings, each in halves
});

it('leaves room for the records of many groups, and none for no records', () => {
  const { spans, spacing } = layoutOf(Array.from({ length: 60 }, (_, at) => `g${at}`).join(' '));
  expect(spacing).toBeGreaterThan(0);
  // 60 gaps of 0.035 would take 2.1 turns, so they shrink to 0.8 / 60. The last band ends half a
  // gap before the top, at about 0.7433.
  expect(inTurns(spans.at(-1)!.end)).toBeLessThan(0.75);
  expect(layoutOf('')).toMatchObject({ spans: [], spacing: 0 });
});

it('draws a band past half of the circle the long way round', () => {
  expect(pointAt(0)).toEqual({ x: 720, y: 260 });
  expect(arcPath({ start: 0, end: Math.PI / 2 })).toBe('M742 260A192 192 0 0 1 550 452L550 440A180 180 0 0 0 730 260z');
  // An angle of 4 is more than π, which sets the large-arc flag.
  expect(arcPath({ start: 0, end: 4 })).toContain('A192 192 0 1 1');
});

const sizeText = (count: number) => `${count} records`;

it('cuts names that would reach out of the drawing', () => {
  const long = 'Regional subsidiary of the customer service department'.replaceAll(' ', '_');
  // The underscores keep the long name one group, as layoutOf splits at spaces.
  const { labels } = labelSpans(layoutOf(`${long} crm`).spans, sizeText, 1.2);
  expect(labels.map(({ text }) => text)).toEqual([expect.stringMatching(/^Regional_subsidiary_.*…$/), 'crm']);
});

it.each([
  ['names and counts a few groups', 12, 1, { named: 12, hasCounts: true }],
  ['names all of many', 50, 1, { named: 50, hasCounts: false }],
  ['names fewer where the drawing is small', 50, 1.7, { named: 35, hasCounts: false }],
])('%s', (_case, groups, pixel, expected) => {
  // Sizes are shown if at least three quarters of the labels fit with them: 9 of 12, or 38 of 50.
  const { spans } = layoutOf(Array.from({ length: groups }, (_, at) => `g${at}`).join(' '));
  const { labels, hasCounts } = labelSpans(spans, sizeText, pixel);
  expect({ named: labels.length, hasCounts }).toEqual(expected);
});

it('gives each of many names a line of its own', () => {
  const { spans } = layoutOf(Array.from({ length: 1100 }, (_, at) => `Regional_branch_${at}`).join(' '));
  const { labels, hasCounts } = labelSpans(spans, sizeText);
  const heights = labels.flatMap(({ anchor, y }) => (anchor === 'start' ? y : [])).toSorted((a, b) => a - b);
  // Labels on one side can share their horizontal room, so their heights must differ by a full
  // line, 13 at the default pixel of 1.
  const steps = heights.slice(1).map((y, at) => y - heights[at]!);
  expect(hasCounts).toBe(false);
  expect(Math.min(...steps)).toBeGreaterThanOrEqual(13);
});
