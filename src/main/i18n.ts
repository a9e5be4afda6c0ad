import i18next, { type TOptions } from 'i18next';
import de from '../shared/i18n/de.json' with { type: 'json' };
import en from '../shared/i18n/en.json' with { type: 'json' };
import { isSupportedLocale, type Locale, resolveLocale, usecaseFieldKey } from '../shared/i18n/index.ts';
import type { LocalePreference } from '../shared/ipc-contracts/preferences.ts';
import type { FieldDef, SchemaConfig } from '../shared/use-cases.ts';
import { persistence } from './persistence/index.ts';
import { systemLanguage } from './system-language.ts';

const translations = i18next.createInstance();

function resolveFromPreference(preference: LocalePreference): Locale {
  return resolveLocale(preference, systemLanguage());
}

export async function initMainI18n(): Promise<void> {
  await translations.init({
    resources: { en: { translation: en }, de: { translation: de } },
    lng: resolveFromPreference(persistence.getLocale()),
    fallbackLng: 'en',
    interpolation: { escapeValue: false },
  });
}

export async function syncMainI18nLanguage(preference: LocalePreference): Promise<void> {
  await translations.changeLanguage(resolveFromPreference(preference));
}

export function mainLanguage(): Locale {
  return isSupportedLocale(translations.language) ? translations.language : 'en';
}

export function t(key: string, options: TOptions = {}): string {
  return translations.t(key, options);
}

/** As the page names a field. */
export function fieldLabel({ id, label }: FieldDef, useCaseId: SchemaConfig['id']): string {
  return t(usecaseFieldKey(useCaseId, id, 'label'), { defaultValue: label });
}
