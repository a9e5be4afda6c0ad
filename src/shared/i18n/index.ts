import type { LocalePreference } from '../ipc-contracts/preferences.ts';
import type { SchemaConfig } from '../use-cases.ts';

export const SUPPORTED_LOCALES = ['en', 'de'] as const;
export type Locale = (typeof SUPPORTED_LOCALES)[number];

export function isSupportedLocale(value: unknown): value is Locale {
  return SUPPORTED_LOCALES.some((locale) => locale === value);
}

/** The language to show: the user's choice, or that of the system where we speak it. */
export function resolveLocale(preference: LocalePreference, systemLanguage = ''): Locale {
  if (preference !== 'system') return preference;
  const language = systemLanguage.split('-')[0]?.toLowerCase();
  return isSupportedLocale(language) ? language : 'en';
}

/** Field ids hold dots, which part the segments of a key. */
export function usecaseFieldKey(useCaseId: SchemaConfig['id'], fieldId: string, part: 'label' | 'placeholder'): string {
  return `usecases.${useCaseId}.fields.${fieldId.replaceAll('.', '_')}.${part}`;
}
