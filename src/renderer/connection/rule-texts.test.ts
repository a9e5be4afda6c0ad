/*
 * Checks with German translations that a known rule text is translated, while an unknown one and
 * the name of an inherited object property come back unchanged.
 */
import i18next from 'i18next';
import { expect, it } from 'vitest';
import { startTranslations } from '../lib/i18n.ts';
import { translatedRule } from './rule-texts.ts';

await startTranslations('de');

it.each([
  ['Same e-mail address', 'Gleiche E-Mail-Adresse'],
  ['Same shoe size', 'Same shoe size'],
  ['constructor', 'constructor'],
])('says "%s" as "%s"', (description, shown) => {
  expect(translatedRule(description, i18next.t)).toBe(shown);
});
