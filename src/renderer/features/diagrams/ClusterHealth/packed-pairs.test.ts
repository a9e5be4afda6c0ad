/*
 * Checks that packing pairs and unpacking them gives equal pairs back, the empty list included.
 */
import { expect, it } from 'vitest';
import { buildAdjacency } from '../../../lib/entity-graph.ts';
import { packPairs, unpackPairs } from './packed-pairs.ts';

it('unpacks what it packed, rules with commas in their names too', () => {
  const pairs = buildAdjacency(['b:a:MAIL', 'b:c:MAIL,PHONE', 'c:a:MAIL', 'c:a:PHONE', 'c:c:MAIL']);
  const packed = packPairs(pairs);
  expect(unpackPairs(packed)).toEqual(pairs);
  // One rule named "MAIL,PHONE" and the two rules MAIL and PHONE must remain separate sets.
  expect(packed.ruleSets).toHaveLength(3);
  expect(unpackPairs(packPairs([]))).toEqual([]);
});
