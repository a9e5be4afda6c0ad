/*
 * Checks the counting of rules on edges written as two record ids and a rule id, which are first
 * merged into pairs of records.
 */
import { expect, it } from 'vitest';
import { buildAdjacency } from '../../../lib/entity-graph.ts';
import { countRules } from './rule-statistics.ts';

const count = (...edges: string[]) => countRules(buildAdjacency(edges), new Map([['mail', 'Same mail']]));

// Eight edges make four pairs, as a:b and b:a are one. Mail links three of them, hence 0.75; name
// never stands alone, hence the 0 on the diagonal.
it('counts how often rules link records, alone and together', () => {
  const { rules, pairs, matrix, maxCell, corroboration, topPair } = count(
    ...['a:b:mail', 'b:a:mail', 'a:c:mail', 'a:c:name', 'b:c:mail', 'b:c:name', 'b:c:phone', 'c:d:phone'],
  );
  expect(rules.map(({ code, id, label, count, share }) => [code, id, label, count, share])).toEqual([
    ['R1', 'mail', 'Same mail', 3, 0.75],
    ['R2', 'name', 'name', 2, 0.5], // as often as the next, so by its id
    ['R3', 'phone', 'phone', 2, 0.5],
  ]);
  expect(pairs).toBe(4);
  expect(matrix).toEqual([
    [1, 2, 1],
    [2, 0, 1],
    [1, 1, 1],
  ]);
  expect(maxCell).toBe(2);
  expect(corroboration).toEqual({ single: 2, double: 1, triple: 1 });
  expect(topPair).toEqual({ a: 0, b: 1, count: 2 });
});

// Without links maxCell is still 1, so that the matrix can divide by it.
it('has no top pair where no two rules meet, and nothing where there are no links', () => {
  expect(count('a:b:mail', 'c:d:name').topPair).toBeNull();
  expect(count()).toEqual({
    rules: [],
    pairs: 0,
    matrix: [],
    maxCell: 1,
    corroboration: { single: 0, double: 0, triple: 0 },
    topPair: null,
  });
});
