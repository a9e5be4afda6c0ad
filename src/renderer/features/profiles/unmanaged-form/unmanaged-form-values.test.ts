/*
 * Checks the rules behind the form without rendering it: which fields the schema finds wrong, when
 * two connections count as the same, and when a secret has to be typed. The table rows each change
 * a base that is valid by itself.
 */
import { expect, it } from 'vitest';
import { connectionFingerprint, formValues, lacksSecret, unmanagedFormSchema } from './unmanaged-form-values.ts';

const client = { tokenUrl: 'https://login.example/token', clientId: 'desktop', clientSecret: 'secret' };
/**
 * Its client fields are empty, which the schema allows, so whatever is found wrong comes from a
 * row's change.
 */
const filled = { ...formValues(), name: 'Production', apiUrl: 'https://er.example/graphql' };

it.each([
  ['no client', {}, []],
  ['a whole client', client, []],
  ['blanks in place of a client', { tokenUrl: '  ', clientId: ' ', clientSecret: ' ' }, []],
  ['an address without scheme', { apiUrl: 'er.example/graphql' }, ['apiUrl']],
  ['a file', { apiUrl: 'file:///etc/passwd' }, ['apiUrl']],
  ['a token endpoint alone', { tokenUrl: client.tokenUrl }, ['clientId']],
  ['a client id alone, in a form without a name', { name: '', clientId: 'desktop' }, ['name', 'tokenUrl']],
  ['a secret alone', { clientSecret: 'secret' }, ['clientId']],
])('checks a form with %s', (_case, change, wrong) => {
  const { error } = unmanagedFormSchema.safeParse({ ...filled, ...change });
  // The order counts too: with an empty name and a client id alone, the name comes first, then
  // tokenUrl from the check across fields, which runs all the same.
  expect(error?.issues.map(({ path }) => path[0]) ?? []).toEqual(wrong);
});

it('takes a connection with one more blank for another one, and a new name for the same', () => {
  const renamed = { ...filled, name: 'Test' };
  const padded = { ...filled, apiUrl: `${filled.apiUrl} ` };
  expect(connectionFingerprint(renamed)).toBe(connectionFingerprint(filled));
  expect(connectionFingerprint(padded)).not.toBe(connectionFingerprint(filled));
});

it.each([
  ['a new profile', client, undefined, true],
  ['no client', {}, undefined, false],
  ['the stored client', client, client, false],
  ['another path of the same server', { ...client, tokenUrl: 'https://login.example/v2/token' }, client, false],
  ['another server', { ...client, tokenUrl: 'https://login.example.org/token' }, client, true],
  ['a profile that had no client', client, {}, true],
])('asks for the secret that it lacks: %s', (_case, credentials, stored, lacks) => {
  const profile = stored && { id: 'u0123456789ab', createdAt: 0, name: 'Production', apiUrl: filled.apiUrl, ...stored };
  expect(lacksSecret({ ...filled, ...credentials, clientSecret: '' }, profile)).toBe(lacks);
});
