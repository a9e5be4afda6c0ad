/*
 * Checks which tags a connection wears, and in which order, whether they come from a stored
 * reference or straight from a deployment's credentials.
 */
import { expect, it } from 'vitest';
import { externalTags, unmanagedTags } from './profile-tags.ts';

// Without a hosting, an attached instance falls back to 'managed', while a 'saas' one is left with
// 'external' alone.
it.each([
  [undefined, ['external']],
  [{ origin: 'saas', hosting: 'managed' }, ['managed', 'external']],
  [{ origin: 'saas' }, ['external']],
  [{ origin: 'attached' }, ['managed', 'external', 'attached']],
  [{ origin: 'attached', hosting: 'dedicated' }, ['dedicated', 'external', 'attached']],
  [{ origin: 'unmanaged' }, ['external']],
  [{ origin: 'unmanaged', noAuth: true }, ['external', 'no-auth']],
] as const)('the connection %j is tagged %j', (ref, tags) => {
  expect(externalTags(ref)).toEqual(tags);
});

it('a deployment signs in only with both halves of its credentials', () => {
  expect(unmanagedTags({ tokenUrl: 'https://id.example/token', clientId: 'amblet' })).toEqual(['external']);
  // An empty client id is falsy, so it counts as missing.
  expect(unmanagedTags({ tokenUrl: 'https://id.example/token', clientId: '' })).toEqual(['external', 'no-auth']);
});
