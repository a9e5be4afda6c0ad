/*
 * Checks that the form of an id alone decides its kind, and that storage keys follow from it. Most
 * local rows are near misses: wrong length, a capital, a digit, a trailing newline or a different
 * first letter.
 */
import { expect, it } from 'vitest';
import {
  externalProfileStorageKey,
  isExternalProfileId,
  isSaasInstanceId,
  isUnmanagedProfileId,
} from './profile-ids.ts';

it.each([
  ['abcdefgh', 'cloud instance'],
  ['u0123456789ab', 'self-run deployment'],
  ['1b4e28ba-2fa1-41d2-883f-0016d3cca427', 'local profile'],
  ['abcdefg', 'local profile'],
  ['abcdefghi', 'local profile'],
  ['Abcdefgh', 'local profile'],
  ['abcd1234', 'local profile'],
  ['abcdefgh\n', 'local profile'],
  ['u0123456789AB', 'local profile'],
  ['u0123456789a', 'local profile'],
  ['x0123456789ab', 'local profile'],
])('%j names a %s', (id, kind) => {
  // Each id goes through all three predicates, so one matching two kinds would fail.
  expect(isSaasInstanceId(id)).toBe(kind === 'cloud instance');
  expect(isUnmanagedProfileId(id)).toBe(kind === 'self-run deployment');
  expect(isExternalProfileId(id)).toBe(kind !== 'local profile');
});

it('stores the state of a cloud instance apart from our own ids', () => {
  expect(externalProfileStorageKey('abcdefgh')).toBe('saas:abcdefgh');
  expect(externalProfileStorageKey('u0123456789ab')).toBe('u0123456789ab');
});
