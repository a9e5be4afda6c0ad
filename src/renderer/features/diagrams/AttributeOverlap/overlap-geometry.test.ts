/*
 * Pins the numbers of the overlap's geometry: the height of a record, the distances between axes,
 * the room for labels, and the places of nodes, ribbons, band and badges. Records are written as
 * short texts and go through the real model first, so a change to its order of values shows up
 * here as well.
 */
import { expect, it } from 'vitest';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { axisSteps, buildOverlapGeometry, labelRooms, pickUnit } from './overlap-geometry.ts';
import { buildOverlapModel } from './overlap-model.ts';

const config: SchemaConfig = { id: 'custom', label: '', summaryFields: [], fields: [] };

/** Each text is a record with its values on the axes; "-" is none. */
function modelOf(a: string[], b: string[] = []) {
  const records = [a, b].map((side) =>
    side.map((text, at) => {
      const values = text.split(' ').map((value, axis) => [`f${axis}`, value === '-' ? '' : value]);
      return { id: `${at}`, source: '', ...Object.fromEntries(values) };
    }),
  );
  // The first record sets the number of axes; without any record there are two, which the test for
  // no records relies on.
  const axisIds = (a[0] ?? b[0] ?? 'x x').split(' ').map((_, axis) => `f${axis}`);
  return buildOverlapModel(records[0]!, records[1]!, axisIds, config);
}
const repeat = (text: string, times: number) => Array.from({ length: times }, () => text);

// Two nodes or fewer leave most of the height: 380 - 56 = 324 for one value, so 162 records get 2
// each. With 90 values the gaps alone exceed the height, the room turns negative, and the lower
// limit of 1.5 holds.
it.each([
  ['few records', repeat('x', 12), 3],
  ['as many as fill the height', repeat('x', 162), 2],
  ['more than a hundred', repeat('x', 500), 1],
  ['less than a hundred at many values', Array.from({ length: 90 }, (_, at) => `${at}`), 1.5],
  ['none', [], 3],
])('draws a record so high: %s', (_case, records, unit) => {
  expect(pickUnit(modelOf(records).axes)).toBe(unit);
});

it('sets axes further apart for many records, values and long labels', () => {
  expect(axisSteps(modelOf(['x y z']))).toEqual([210, 210]);
  // Halfway from 60 to 500 records: 210 + 0.5 * 190.
  expect(axisSteps(modelOf(repeat('x y', 280)))).toEqual([305]);
  // Halfway from 4 to 40 values: 210 + 0.5 * (630 - 210).
  expect(axisSteps(modelOf(Array.from({ length: 22 }, (_, at) => `${at} x`)))).toEqual([420]);
  const long = 'l'.repeat(100);
  // The longest label has 102 characters, so 673.2 + 6.6 + 40 replaces the 630 above: 210 + 0.5 *
  // (719.8 - 210).
  expect(axisSteps(modelOf(Array.from({ length: 22 }, (_, at) => `${at}${long} x`)))[0]).toBeCloseTo(464.9, 1);
});

it('gives long labels the room that their neighbours leave, and never less than half', () => {
  const roomsOf = (widths: number[], scale?: number) =>
    labelRooms(
      widths.map((labelWidth, at) => ({ x: at * 210, labelWidth })),
      scale,
    );
  // A gap of 210 leaves 198 after the clearance. The middle label is centred, so just half of its
  // 10 reaches into each gap: 198 - 5 = 193. Beside the label of 400 it keeps half the gap, 99, on
  // either side of its axis.
  expect(roomsOf([400, 10, 10])).toEqual([193, 198, 193]);
  expect(roomsOf([400, 400, 400])).toEqual([99, 198, 99]);
  expect(roomsOf([10, 40, 10])).toEqual([178, 376, 178]);
  // The neighbours' widths count threefold: 198 - 60 = 138 outside, and (198 - 30) * 2 = 336 in
  // the middle.
  expect(roomsOf([10, 40, 10], 3)).toEqual([138, 336, 138]);
  expect(roomsOf([10])).toEqual([Infinity]);
});

it('stacks the values of one entity above the middle line, without a band', () => {
  const { axes, bandPath, viewHeight, width, ribbons } = buildOverlapGeometry(modelOf(['x p', 'x q', '- q']), {
    badges: false,
  });
  expect(axes.map(({ x, nodes }) => [x, nodes.map(({ key, top, bottom }) => [key, top, bottom])])).toEqual([
    [
      104,
      [
        ['x', -53, -47],
        ['', -31, -28],
      ],
    ],
    [
      314,
      [
        ['q', -53, -47],
        ['p', -31, -28],
      ],
    ],
  ]);
  // The axes need only 418, so the least width holds. The height is the least drawn, 180, plus 28
  // below.
  expect([bandPath, width, viewHeight]).toEqual([null, 1100, 208]);
  // `x p` comes first among the records but leaves `x` in the lower part, since `p` lies below `q`
  // on the next axis.
  expect(ribbons).toEqual([
    { side: 'A', records: 1, from: { x: 106.5, top: -50, bottom: -47 }, to: { x: 311.5, top: -31, bottom: -28 } },
    { side: 'A', records: 1, from: { x: 106.5, top: -53, bottom: -50 }, to: { x: 311.5, top: -53, bottom: -50 } },
    { side: 'A', records: 1, from: { x: 106.5, top: -31, bottom: -28 }, to: { x: 311.5, top: -50, bottom: -47 } },
  ]);
});

it('splits shared values into the parts of both sides, on a band that narrows where nothing is shared', () => {
  const { axes, ribbons, bandPath, badgeY } = buildOverlapGeometry(modelOf(['x p', 'x p'], ['x q']));
  expect(axes.map(({ hasShared, sharedTop }) => [hasShared, sharedTop])).toEqual([
    [true, -4.5],
    [false, 0],
  ]);
  // Three records of 3 each make the node 9 high: two of side A take the upper 6, one of side B
  // the lower 3.
  expect(ribbons.map(({ side, from }) => [side, from.top, from.bottom])).toEqual([
    ['A', -4.5, 1.5],
    ['B', 1.5, 4.5],
  ]);
  expect(bandPath).toBe('M104 -18.5C209 -18.5 209 -1.5 314 -1.5L314 1.5C209 1.5 209 18.5 104 18.5Z');
  expect(badgeY).toEqual({ A: -31, B: 29.5 });
});

it('draws a lone axis in the middle, and nothing for no records', () => {
  const lone = buildOverlapGeometry(modelOf(['x'], ['x']));
  expect(lone.axes[0]!.x).toBe(550);
  // The node reaches from -3 to 3; padding of 14 and a width of 24 make the band a plain
  // rectangle.
  expect(lone.bandPath).toBe('M538 -17H562V17H538Z');
  expect(buildOverlapGeometry(modelOf([]))).toMatchObject({ axes: [{ nodes: [] }, { nodes: [] }], viewHeight: 208 });
});
