/*
 * Runs `systemLanguage` with one set of language variables for each row, and compares the tag it
 * returns.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { systemLanguage } from './system-language.ts';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['the list of languages', { LANGUAGE: 'de_AT:en', LANG: 'en_US.UTF-8' }, 'de-AT'],
  ['the desktop’s locale beside empty settings', { LANGUAGE: '', LC_ALL: '', LANG: 'de_DE.UTF-8' }, 'de-DE'],
  ['what stands above it', { LC_MESSAGES: 'de_CH', LANG: 'en_US.UTF-8' }, 'de-CH'],
  ['the platform’s language for none', { LC_ALL: 'C.UTF-8' }, Intl.DateTimeFormat().resolvedOptions().locale],
])('takes %s', (_case, env: Record<string, string>, language) => {
  // A variable that the row leaves out becomes undefined, which unsets it: the machine's own
  // language can't decide.
  for (const name of ['LANGUAGE', 'LC_ALL', 'LC_MESSAGES', 'LANG']) vi.stubEnv(name, env[name]);
  expect(systemLanguage()).toBe(language);
});
