/*
 * Checks the initials taken from names and e-mail addresses, and the avatar addresses built for
 * pictures and logos.
 */
import { expect, it } from 'vitest';
import { gravatarUrl, initialsOf, logoUrl } from './avatar-address.ts';

it.each([
  ['Ida Hallgren', 'IH'],
  ['Ida von Hallgren', 'IV'],
  ['ida', 'I'],
  ['ida.hallgren@nordhaf.example', 'I'],
  ['  Élodie\n Østby ', 'ÉØ'],
  ['  ', '?'],
])('%j is shown as %s', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});

it('addresses a picture by one encoded path component', () => {
  expect(gravatarUrl('a/b+c@x.example')).toBe('avatar://gravatar/a%2Fb%2Bc%40x.example');
  // An empty domain counts as none.
  expect(logoUrl('')).toBeNull();
});
