/*
 * Pins the choice of language and the keys of field texts.
 */
import { expect, it } from 'vitest';
import { resolveLocale, usecaseFieldKey } from './index.ts';

// Only a hyphen parts language from region: `de_AT` stays whole, matches no supported language and
// falls back to English.
it.each([
  ['system', 'de-AT', 'de'],
  ['system', 'DE-ch', 'de'],
  ['system', 'de_AT', 'en'],
  ['system', 'fr-FR', 'en'],
  ['system', undefined, 'en'],
  ['de', 'fr-FR', 'de'],
  ['en', 'de-DE', 'en'],
] as const)('with the preference %s on a system in %s it speaks %s', (preference, system, language) => {
  expect(resolveLocale(preference, system)).toBe(language);
});

it('names the text of a nested field', () => {
  expect(usecaseFieldKey('person', 'address.street', 'label')).toBe('usecases.person.fields.address_street.label');
});
