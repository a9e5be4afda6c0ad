/*
 * Checks plurals by the word's ending, for the word before "of", and for names that are plural
 * already.
 */
import { expect, it } from 'vitest';
import { englishPlural } from './english-plural.ts';

it.each([
  ['source', 'sources'],
  ['city', 'cities'],
  ['birthday', 'birthdays'],
  ['date of birth', 'dates of birth'],
  ['email address', 'email addresses'],
  ['tax status', 'tax statuses'],
  ['other names', 'other names'],
])('tells of several: %s', (one, several) => {
  expect(englishPlural(one)).toBe(several);
});
