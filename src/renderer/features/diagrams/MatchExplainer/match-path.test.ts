/*
 * Tests the graph model and the shortest connections on one small graph: a is linked to b and c,
 * both of these to d, and x to nothing.
 */
import { describe, expect, it } from 'vitest';
import { buildMatchModel, connectRecords, rulesUnion } from './match-path.ts';

/**
 * Each letter becomes a record, so b and c, missing from 'adx', are known from the edges alone.
 */
const records = (ids: string) => [...ids].map((id) => ({ id }));
const square = buildMatchModel(records('adx'), ['a:c:r1', 'a:b:r2', 'd:c:r3', 'b:d:r2', 'b:d:r1']);

it('knows records without edges and edges without records', () => {
  // The given records come first, in their order, then the ids that the edges add.
  expect(square.ids).toEqual(['a', 'd', 'x', 'b', 'c']);
  expect(square.neighbors.get('x')).toEqual([]);
  expect(square.pairRules('d', 'b')).toEqual(['r1', 'r2']);
  expect(square.pairRules('a', 'd')).toBeUndefined();
});

describe('the shortest connection', () => {
  it('counts all routes and shows the first by name', () => {
    // Both a-b-d and a-c-d take two hops; b is shown because it sorts before c.
    const connection = connectRecords(square, 'a', 'd');
    expect(connection).toEqual({
      path: ['a', 'b', 'd'],
      hops: [
        { from: 'a', to: 'b', rules: ['r2'] },
        { from: 'b', to: 'd', rules: ['r1', 'r2'] },
      ],
      dist: 2,
      routeCount: 2,
      direct: false,
    });
    // The order is that of the path: r2 from the first hop, then r1 from the second.
    expect(rulesUnion(connection!.hops)).toEqual(['r2', 'r1']);
  });

  it('is direct between neighbours', () => {
    expect(connectRecords(square, 'd', 'b')).toMatchObject({ path: ['d', 'b'], dist: 1, routeCount: 1, direct: true });
  });

  it.each([
    ['a record and itself', 'a', 'a'],
    ['a record that has no links', 'a', 'x'],
    ['an unknown record', 'a', 'nobody'],
    ['a choice not made yet', null, 'a'],
  ])('is none for %s', (_case, a, b) => {
    expect(connectRecords(square, a, b)).toBeNull();
  });
});
