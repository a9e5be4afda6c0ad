/*
 * Runs value pairs through compareValues first, because isConflict relies on the matched words
 * found there.
 */
import { expect, it } from 'vitest';
import { compareValues } from '../../../shared/value-compare.ts';
import { isConflict } from './conflict.ts';

// The "7" and "Киев" cases agree through equal text, after trimming and ignoring case, so they
// need no matched word.
it.each([
  ['a shared word', ['Harbour Road 12a'], ['12A Harbour Rd'], false],
  ['no shared word', ['Lübeck'], ['Kiel'], true],
  ['one side empty', ['Lübeck'], [], false],
  ['equal values too short for a word', ['7'], [' 7'], false],
  ['equal names in another script', ['Киев'], ['киев', 'Москва'], false],
  ['different names in another script', ['Киев'], ['Москва'], true],
])('%s', (_case, left, right, conflict) => {
  const { a, b } = compareValues(left, right);
  expect(isConflict([a, b])).toBe(conflict);
});

// No sides means nothing to contradict, so the answer is false.
it('is never found without a side', () => {
  expect(isConflict([])).toBe(false);
});
