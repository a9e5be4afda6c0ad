import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import type { Locale } from '../../shared/i18n/index.ts';
import { DEFAULT_WEB_APP } from '../../shared/web-app.ts';

const WEB_APP: string = import.meta.env.VANDREL_PAGE_WEB_APP || DEFAULT_WEB_APP;

const catalogs: Record<Locale, () => Promise<{ default: object }>> = {
  en: () => import('../../shared/i18n/en.json'),
  de: () => import('../../shared/i18n/de.json'),
};

/** Asked for last; its texts may still be loading. */
let wanted: Locale;

/** Loads the texts of the first language; the other one comes when somebody switches to it. */
export async function startTranslations(locale: Locale): Promise<void> {
  wanted = locale;
  await i18next
    .use({
      type: 'backend',
      read: (language: Locale, _namespace: string, done: (error: unknown, texts?: object) => void) => {
        catalogs[language]().then((module) => done(null, module.default), done);
      },
    })
    .use(initReactI18next)
    .init({
      lng: locale,
      fallbackLng: false,
      load: 'currentOnly',
      // React writes every text as text.
      interpolation: { escapeValue: false, defaultVariables: { webApp: WEB_APP } },
      react: { useSuspense: false, transKeepBasicHtmlNodesFor: [] },
    });
}

export async function switchTranslations(locale: Locale): Promise<void> {
  if (wanted === locale) return;
  wanted = locale;
  await i18next.changeLanguage(locale);
}
