/*
 * Keeps the chosen language and carries it to the document, the formatters and the translations. A
 * stored or newly set preference passes through `resolve`, which turns it into a concrete locale;
 * an effect then applies that locale to everything outside React.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { formattersOf, setFormatterLocale } from '../../shared/format.ts';
import { type Locale, resolveLocale } from '../../shared/i18n/index.ts';
import type { LocalePreference } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { switchTranslations } from '../lib/i18n.ts';
import { createRequiredContext } from '../lib/required-context.ts';

/**
 * The preference may be `system`, while `resolved` names an actual language.
 */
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
  // The system's language is asked for only when the preference follows it.
  const system = preference === 'system' ? await vandrelBridge().locale.getSystem() : undefined;
  return { preference, resolved: resolveLocale(preference, system) };
}

export async function readLocale(): Promise<LocaleChoice> {
  return resolve(await vandrelBridge().locale.get());
}

/** `start` is what was known before the first paint; when it came late, the page begins in English and follows. */
export function LocaleProvider({ start, children }: { start: LocaleChoice | undefined; children: ReactNode }) {
  const [choice, setChoice] = useState<LocaleChoice>(start ?? { preference: 'system', resolved: 'en' });

  useEffect(() => {
    // With a known start nothing is read again.
    if (start) return;
    let isMounted = true;
    readLocale().then(
      (stored) => isMounted && setChoice(stored),
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, [start]);

  // Depends on the resolved locale alone: going from `system` to `en` on an English system
  // switches nothing.
  useEffect(() => {
    document.documentElement.lang = choice.resolved;
    setFormatterLocale(choice.resolved);
    void switchTranslations(choice.resolved);
  }, [choice.resolved]);

  const value = useMemo(
    () => ({
      ...choice,
      async setLocale(preference: LocalePreference) {
        // The state is set last, after storing and resolving, and from the preference that the
        // bridge answers with.
        setChoice(await resolve(await vandrelBridge().locale.set(preference)));
      },
    }),
    [choice],
  );
  return <LocaleContextProvider value={value}>{children}</LocaleContextProvider>;
}

/** Numbers and dates in the page's language. */
export function useFormatters() {
  const { resolved: locale } = useLocale();
  // The object stays the same until the locale changes, so it can stand in dependency lists.
  return useMemo(() => ({ locale, ...formattersOf(locale) }), [locale]);
}
