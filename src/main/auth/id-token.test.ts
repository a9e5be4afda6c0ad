/*
 * Feeds handmade tokens to the reading of accounts and providers. A good set of claims is the
 * base, and a row overrides what it is about, so a refusal can be traced to a single cause. The
 * time is passed in as a fixed number, which keeps the results independent of the clock.
 */
import { expect, it } from 'vitest';
import { accountFromIdToken, providerOf } from './id-token.ts';

const NOW = 1_800_000_000_000;
const expected = { issuer: 'https://idp.example/pool', clientId: 'client' };
/**
 * The expiry is in seconds while NOW is in milliseconds; this one lies a single second ahead.
 */
const good = {
  iss: expected.issuer,
  aud: 'client',
  token_use: 'id',
  exp: NOW / 1000 + 1,
  email: 'ida@nordhaf.example',
};
/**
 * Only the middle part is decoded, so any text does for the other two.
 */
const token = (claims: unknown) => `head.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.signature`;

it.each([
  ['its full name', { name: ' Ida Hallgren ', given_name: 'I.' }, 'Ida Hallgren'],
  ['the parts of its name', { given_name: 'Idå', family_name: '' }, 'Idå'],
  ['its address', { token_use: undefined, aud: ['other', 'client'] }, 'ida@nordhaf.example'],
])('calls an account by %s', (_case, claims, name) => {
  // The full name wins over its parts and is trimmed, an empty part leaves no stray space, and the
  // "å" shows that the payload is read as UTF-8.
  expect(accountFromIdToken(token({ ...good, ...claims }), expected, NOW)).toEqual({ name, email: good.email });
});

// An expiry equal to NOW is refused already. The last row is valid JSON, but a string instead of
// an object.
it.each([
  ['another issuer', token({ ...good, iss: `${expected.issuer}/` }), 'id token issued by an unexpected issuer'],
  ['another client', token({ ...good, aud: undefined }), 'id token issued for a different app client'],
  ['access', token({ ...good, token_use: 'access' }), 'not an id token'],
  ['a moment that is over', token({ ...good, exp: NOW / 1000 }), 'id token is expired'],
  ['nobody', token({ ...good, email: ' ' }), 'id token carries no email address'],
  ['two parts', 'head.payload', 'malformed token'],
  ['four parts', `${token(good)}.more`, 'malformed token'],
  ['no claims', token('claims'), 'malformed token payload'],
])('refuses a token for %s', (_case, idToken, message) => {
  expect(() => accountFromIdToken(idToken, expected, NOW)).toThrow(message);
});

// An empty list and an unreadable token both fall back to the default instead of throwing.
it.each([
  ['google', token({ identities: [{ providerName: 'Google' }] })],
  ['cognito', token({ identities: [] })],
  ['cognito', 'no token'],
])('names the provider %s', (provider, idToken) => {
  expect(providerOf(idToken)).toBe(provider);
});
