/*
 * Checks how a packed cell is cut into values and which words of two lists of values count as
 * shared.
 */
import { expect, it } from 'vitest';
import { compareValues, splitValues } from './value-compare.ts';

it.each([
  ['ru; se', ['ru', 'se']],
  ['ru, se|no', ['ru', 'se', 'no']],
  ['ru,se', ['ru,se']],
  ['1,5', ['1,5']],
  [' ; , ', []],
])('splits the cell %j', (cell, values) => {
  expect(splitValues(cell)).toEqual(values);
});

// For the phone case, `0302793162` without its leading zero is `302793162`, which ends
// `+44302793162`. The two share no word as written, so the matched pair supplies the shared words
// and each side is marked in its own spelling.
it.each([
  ['accents and case', ['Müller'], ['MULLER'], [['muller']]],
  ['other scripts', ['Ольга Петрова', 'राम', '王'], ['ОЛЬГА', 'राम', '王'], [['ольга'], ['राम'], ['王']]],
  ['marks that make another word', ['राम'], ['रमा'], [[]]],
  ['initials are no words', ['A. Berg'], ['Anna Berg'], [['berg']]],
  ['each value on its own', ['Anna Berg', 'Ulm'], ['berg, ulm'], [['berg'], ['ulm']]],
  ['a phone number without its country', ['0302793162'], ['+44302793162'], [['0302793162']]],
  ['another phone number', ['0302793162'], ['+44302793163'], [[]]],
  ['nothing shared', ['Anna'], ['Ben'], [[]]],
])('compares values: %s', (_case, a, b, matched) => {
  const comparison = compareValues(a, b);
  expect(comparison.a).toEqual(a.map((text, place) => ({ text, matched: matched[place] })));
  expect(comparison.hit).toBe(matched.flat().length > 0);
});
