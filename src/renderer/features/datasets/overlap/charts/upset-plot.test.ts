/*
 * Checks the pixel layout that upsetPlot works out for five datasets and three intersections, one
 * of them naming only unknown datasets.
 */
import { expect, it } from 'vitest';
import { upsetPlot } from './upset-plot.ts';

const datasets = ['a', 'b', 'c', 'd', 'e'].map((batchId) => ({ batchId, fileName: `${batchId}.csv` }));
const of = (count: number, ...batchIds: string[]) => ({ key: batchIds.join('|'), batchIds, count });

it('draws bars by the largest intersection, and a dot for each dataset that one holds', () => {
  const intersections = [of(40, 'b'), of(10, 'a', 'c'), of(1, 'unknown', 'other')];
  const plot = upsetPlot(
    datasets,
    intersections,
    new Map([
      ['a', 10],
      ['b', 40],
    ]),
  );
  // The width is 138 + 3 * 28 + 12 + 220 = 454, and the height 208 + 5 * 30 + 26 = 384.
  expect([plot.width, plot.height]).toEqual([454, 384]);
  expect(plot.columns.map(({ barHeight, dots }) => [barHeight, dots])).toEqual([
    [158, [253]],
    [39.5, [223, 283]],
    [3.95, []],
  ]);
  // A has 10 of at most 40 records, so 10 / 40 * 64 = 16.
  expect(plot.rows.map(({ letter, sizeLength }) => [letter, sizeLength])).toEqual([
    ['A', 16],
    ['B', 64],
    ['C', 0],
    ['D', 0],
    ['E', 0],
  ]);
});
