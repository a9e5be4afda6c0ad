/*
 * Pins when a typed text confirms a shown name: white space is evened out, case counts, and a
 * blank name confirms nothing.
 */
import { expect, it } from 'vitest';
import { matchesShownName } from './shown-name.ts';

it.each([
  ['Nordhaf  Group', 'Nordhaf Group', true],
  ['\n Nordhaf\tGroup ', 'Nordhaf\u00a0 Group', true],
  ['nordhaf group', 'Nordhaf Group', false],
  ['Nordhaf', 'Nordhaf Group', false],
  ['', ' \t', false],
])('%j confirms %j: %s', (typed, name, confirms) => {
  expect(matchesShownName(typed, name)).toBe(confirms);
});
