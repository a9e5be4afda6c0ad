/*
 * Keeps the chosen language together with the locale it comes down to, and hands both to the views
 * below. A preference, whether read at the start or returned by the bridge after a change, goes
 * through `resolve`, and the result becomes the provider's state. From there an effect carries the
 * locale to the document, the formatters and the translations, while views and `useFormatters` get
 * it through the context.
 */
import { type ReactNode, useEffect, useMemo } from 'react';
import { formattersOf, setFormatterLocale } from '../../shared/format.ts';
import { type Locale, resolveLocale } from '../../shared/i18n/index.ts';
import type { LocalePreference } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { switchTranslations } from '../lib/i18n.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { useStartPreference } from '../lib/start-preference.ts';

export interface LocaleChoice {
  preference: LocalePreference;
  resolved: Locale;
}

interface LocaleContext extends LocaleChoice {
  /** Takes effect at once; rejects and changes nothing when it can't be stored. */
  setLocale(preference: LocalePreference): Promise<void>;
}

const [LocaleContextProvider, useLocale] = createRequiredContext<LocaleContext>('useLocale', 'LocaleProvider');

export { useLocale };

async function resolve(preference: LocalePreference): Promise<LocaleChoice> {
  // The bridge is asked for the system's locale only when the preference follows it; for a fixed
  // language `resolveLocale` gets undefined instead.
  const system = preference === 'system' ? await vandrelBridge().locale.getSystem() : undefined;
  return { preference, resolved: resolveLocale(preference, system) };
}

export async function readLocale(): Promise<LocaleChoice> {
  return resolve(await vandrelBridge().locale.get());
}

const ENGLISH: LocaleChoice = { preference: 'system', resolved: 'en' };

export function LocaleProvider({ start, children }: { start: LocaleChoice | undefined; children: ReactNode }) {
  const [choice, setChoice] = useStartPreference(start, readLocale, ENGLISH);

  useEffect(() => {
    document.documentElement.lang = choice.resolved;
    setFormatterLocale(choice.resolved);
    void switchTranslations(choice.resolved);
  }, [choice.resolved]);

  const value = useMemo(
    () => ({
      ...choice,
      async setLocale(preference: LocalePreference) {
        // Works from what the bridge returns, not from the argument. The state is set last, so a
        // rejection on the way leaves the language on screen as it was.
        setChoice(await resolve(await vandrelBridge().locale.set(preference)));
      },
    }),
    [choice, setChoice],
  );
  return <LocaleContextProvider value={value}>{children}</LocaleContextProvider>;
}

/** Numbers and dates in the page's language. */
export function useFormatters() {
  const { resolved: locale } = useLocale();
  // The object stays the same until the locale changes, so hooks that depend on it don't run again
  // at each render.
  return useMemo(() => ({ locale, ...formattersOf(locale) }), [locale]);
}
