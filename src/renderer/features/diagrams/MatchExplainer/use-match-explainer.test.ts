/*
 * Runs pairAfterClick through a table of pairs, clicks and expected pairs.
 */
import { expect, it } from 'vitest';
import { pairAfterClick } from './use-match-explainer.ts';

it.each([
  ['the first click picks A', [null, null], 'x', ['x', null]],
  ['the second picks B', ['x', null], 'y', ['x', 'y']],
  ['a third replaces B', ['x', 'y'], 'z', ['x', 'z']],
  ['a click on A takes it out, and B follows', ['x', 'y'], 'x', ['y', null]],
  ['a click on B takes it out', ['x', 'y'], 'y', ['x', null]],
] as const)('%s', (_case, [a, b], recordId, expected) => {
  // Object.values follows the order of the keys, so the function has to return a before b.
  expect(Object.values(pairAfterClick({ a, b }, recordId))).toEqual(expected);
});
