import { createInstance } from 'i18next';
import { expect, it } from 'vitest';
import en from '../../shared/i18n/en.json' with { type: 'json' };
import { formatAge } from './format-age.ts';

const i18n = createInstance({ lng: 'en', resources: { en: { translation: en } } });
await i18n.init();
const MINUTE = 60_000;

it.each([
  [-MINUTE, 'just now'],
  [MINUTE - 1, 'just now'],
  [MINUTE, '1 min'],
  [60 * MINUTE - 1, '59 min'],
  [120 * MINUTE - 1, '1 h'],
  [24 * 60 * MINUTE, '1 d'],
])('%i ms read %s', (ageMs, text) => {
  expect(formatAge(i18n.t, ageMs)).toBe(text);
});
