/*
 * Checks how an entity's rules are ranked into codes, and the sorting by those codes.
 */
import { expect, it } from 'vitest';
import { buildAdjacency } from './entity-graph.ts';
import { byRuleCode, ruleCodes } from './rule-codes.ts';

it('names the rules by how many pairs they link, equal ones by their id', () => {
  // Two edges of one rule between the same records count once.
  const codes = ruleCodes(buildAdjacency(['1:2:mail', '2:1:mail', '1:2:phone', '2:3:phone', '2:3:name']));
  // Phone links two pairs, 1-2 and 2-3; mail and name link one each, so their ids decide.
  expect([...codes]).toEqual([
    ['phone', 'R1'],
    ['mail', 'R2'],
    ['name', 'R3'],
  ]);
  expect(['STATIC', 'name', 'MANUAL', 'phone'].sort(byRuleCode(codes))).toEqual(['phone', 'name', 'MANUAL', 'STATIC']);
});
