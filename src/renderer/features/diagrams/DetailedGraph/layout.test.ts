/*
 * Checks the way from links to drawn lines: cliques, step budget, collision grid, simulation,
 * fitting and bundling. Links are written as text such as `0-1 1-2`, which helpers turn into
 * edges, flat pairs and degrees. Placement is seeded by the entity's id, so its results can be
 * compared exactly between runs.
 */
import { expect, it } from 'vitest';
import { seededRng } from '../../../lib/seeded-random.ts';
import type { GraphEdge } from '../records/detailed-model.ts';
import { bundleEdges, edgePath, linesPath } from './bundles.ts';
import { findCliques, isLoneClique } from './cliques.ts';
import { CollisionGrid } from './collision-grid.ts';
import { fitHairball } from './fit.ts';
import { placeRecords } from './place-records.ts';
import { simulateHairball, tickBudget } from './simulate.ts';

/**
 * Splitting an empty text still gives one empty piece, which is dropped here so that '' means no
 * links.
 */
const edgesOf = (text: string): GraphEdge[] =>
  text.split(' ').flatMap((pair) => {
    const [a, b] = pair.split('-').map(Number);
    return pair ? [{ a: a!, b: b! }] : [];
  });
const linksOf = (edges: readonly GraphEdge[]) => Int32Array.from(edges.flatMap(({ a, b }) => [a, b]));
const degreesOf = (count: number, edges: readonly GraphEdge[]) =>
  Array.from({ length: count }, (_, node) => edges.filter(({ a, b }) => a === node || b === node).length);
const place = (count: number, links: string, entityId = 'e1') => {
  const edges = edgesOf(links);
  return placeRecords({ entityId, degrees: degreesOf(count, edges), links: linksOf(edges), groupCliques: null })
    .simulation;
};
const BOX = { width: 1100, height: 370, padX: 70, padY: 36 };

// Worked out apart from this code.
it.each([
  ['', [0.6112444521859288]],
  ['e1:detailed', [0.5868646786548197, 0.7896656752564013]],
])('draws the same numbers for the text "%s" on every day', (seed, numbers) => {
  // Draws one number for each expected one, so the second case also checks that the generator
  // moves on.
  const random = seededRng(seed);
  expect(numbers.map(random)).toEqual(numbers);
});

// Members come in the order of joining: most links first, then the lower number. In the first case
// record 2 has three links and starts, followed by 0 and 1.
it.each([
  ['a triangle and a tail', 4, '0-1 1-2 2-0 2-3', [[2, 0, 1]]],
  ['a pair is none', 2, '0-1', []],
  ['a record belongs to the one of the best linked record', 5, '0-1 1-2 2-0 2-3 3-4 4-2', [[2, 0, 1]]],
  ['loops and repeated links change nothing', 3, '0-0 0-1 1-0 1-2 2-0', [[0, 1, 2]]],
])('finds cliques: %s', (_case, count, links, cliques) => {
  expect(findCliques(count, edgesOf(links))).toEqual(cliques);
});

it('knows a clique that is all there is to see', () => {
  const alone = edgesOf('0-1 1-2 2-0');
  expect(isLoneClique([[0, 1, 2]], alone)).toBe(true);
  // The link 2-3 has only one end in the clique, so there is more to see than the clique.
  expect(isLoneClique([[0, 1, 2]], [...alone, { a: 2, b: 3 }])).toBe(false);
  const input = { entityId: 'e1', degrees: [2, 2, 2], links: linksOf(alone) };
  // Null leaves a lone clique ungrouped, while true groups it regardless.
  expect(placeRecords({ ...input, groupCliques: null }).simulation.groups).toEqual([]);
  expect(placeRecords({ ...input, groupCliques: true }).simulation.groups).toHaveLength(1);
});

// Above 1000 units the steps are 300000 divided by the units, but at least 100: 1500 gives 200,
// and 5000 would give 60 and is raised to 100.
it.each([
  [1000, 300, 3],
  [1001, 300, 2],
  [1500, 200, 2],
  [2000, 150, 2],
  [5000, 100, 2],
])('gives %i units %i steps', (units, ticks, passes) => {
  expect(tickBudget(units)).toEqual({ ticks, passes });
});

it('finds every pair of discs that overlap, however far apart others are', () => {
  const random = seededRng('grid');
  const count = 400;
  // Every 50th disc may lie up to 1e7 away, which makes the grid widen its cells instead of asking
  // for millions of them.
  const x = Float64Array.from({ length: count }, (_, i) => random() * (i % 50 === 0 ? 1e7 : 300));
  const y = Float64Array.from({ length: count }, () => random() * 300);
  const still = new Float64Array(count);
  const radii = Float64Array.from({ length: count }, () => 1 + random() * 30);
  const overlaps = (i: number, j: number) => Math.hypot(x[i]! - x[j]!, y[i]! - y[j]!) < radii[i]! + radii[j]!;
  const grid = new CollisionGrid(count);
  // Twice: the second time it uses its room again.
  grid.build(x, y, still, still, radii, 7);
  grid.build(x, y, still, still, radii, 30);
  for (let i = 0; i < count; i++) {
    const found: number[] = [];
    grid.visitLater(i, x[i]!, y[i]!, radii[i]!, (j) => found.push(j));
    const expected = Array.from(x.keys()).filter((j) => j > i && overlaps(i, j));
    // The grid may also report near discs that do not overlap, so these are filtered out. What
    // remains must match a check of all pairs: a missed or repeated disc fails.
    expect(found.filter((j) => overlaps(i, j)).sort((a, b) => a - b)).toEqual(expected);
  }
});

it('places the same entity the same, apart and widest from left to right', () => {
  const links = '0-1 1-2 2-0 2-3 3-4 4-5 5-6';
  const { turned, groups, groupOf } = place(7, links);
  expect(place(7, links).turned).toEqual(turned);
  expect([...groupOf]).toEqual([0, 0, 0, -1, -1, -1, -1]);
  expect(groups[0]!.members).toEqual([2, 0, 1]);
  // The sum of squares measures spread only because the points lie round 0, which is checked for x
  // below.
  const spread = (axis: 'x' | 'y') => turned.reduce((sum, point) => sum + point[axis] ** 2, 0);
  expect(spread('x')).toBeGreaterThan(spread('y'));
  expect(turned.reduce((sum, { x }) => sum + x, 0)).toBeCloseTo(0);
  for (const [i, p] of turned.entries())
    for (const q of turned.slice(i + 1)) expect(Math.hypot(p.x - q.x, p.y - q.y)).toBeGreaterThan(5);
});

it('parts records that nothing links by pushing, up to 300 of them', () => {
  const extent = (count: number) => {
    const nodes = Array.from({ length: count }, () => ({ degree: 0 }));
    const { turned } = simulateHairball(nodes, [], seededRng('e'));
    return Math.max(...turned.map(({ x, y }) => Math.hypot(x, y)));
  };
  // Up to 300 units every pair repels; at 301 only collisions and gravity are left. So the smaller
  // set comes out wider, by more than 2%.
  expect(extent(300)).toBeGreaterThan(extent(301) * 1.02);
});

it('brings one record into the middle, and none nowhere', () => {
  const one = fitHairball(place(1, ''), BOX);
  // A single point has no extent, so the scale is the cap of 1.6: the place is half the box, and
  // the radius 4 * 1.6 = 6.4.
  expect(one.positions).toEqual([{ x: 550, y: 185 }]);
  expect(one.radii[0]).toBeCloseTo(6.4);
  expect(fitHairball(place(0, ''), BOX)).toMatchObject({ positions: [], radii: [], groups: [] });
});

it('keeps all records within the padding, with radii that can be seen', () => {
  // A star: record 0 has 60 links, of which 40 count towards its radius of 44, large enough to
  // meet the upper limit of 7 once scaled.
  const links = Array.from({ length: 60 }, (_, i) => `0-${i + 1}`).join(' ');
  const { positions, radii } = fitHairball(place(61, links), BOX);
  // The padding leaves x from 70 to 1030 and y from 36 to 334; the extra 0.1 allows for rounding.
  for (const { x, y } of positions) {
    expect(x).toBeGreaterThan(69.9);
    expect(x).toBeLessThan(1030.1);
    expect(y).toBeGreaterThan(35.9);
    expect(y).toBeLessThan(334.1);
  }
  expect(Math.max(...radii)).toBe(7);
  expect(Math.min(...radii)).toBeGreaterThanOrEqual(1.5);
});

it('draws one line from a clique to a record, and none inside it', () => {
  const layout = {
    positions: [0, 1, 2, 3, 4].map((x) => ({ x, y: 0 })),
    radii: [],
    groups: [{ members: [0, 1, 2], x: 50, y: 60, r: 9 }],
    groupOf: Int32Array.from([0, 0, 0, -1, -1]),
  };
  // The link 0-1 stays inside the clique and is dropped. The next three join the clique and record
  // 3 and share one line, whichever end comes first; 3-4 makes the second.
  const bundles = bundleEdges(edgesOf('0-1 0-3 3-1 2-3 3-4'), layout);
  expect(bundles.map(({ edges }) => edges.length)).toEqual([3, 1]);
  expect(linesPath(bundles)).toBe('M50.0 60.0L3.0 0.0M3.0 0.0L4.0 0.0');
  // Here groups play no part, so 0-1 is drawn, and 1-9 is left out because no record 9 has a
  // place.
  expect(edgePath(edgesOf('0-1 1-9'), layout.positions)).toBe('M0.0 0.0L1.0 0.0');
  expect(edgePath([], layout.positions)).toBe('');
});
