import type { ThemePreference } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { type LocaleChoice, readLocale } from './LocaleProvider.tsx';

/** What the first paint should know, so that nothing flashes in another theme or language. */
export interface StartPreferences {
  theme: ThemePreference | undefined;
  locale: LocaleChoice | undefined;
}

const MAX_WAIT_MS = 100;

const inTime = <T>(answer: Promise<T>): Promise<T | undefined> =>
  Promise.race([answer.catch(() => undefined), new Promise<undefined>((late) => setTimeout(late, MAX_WAIT_MS))]);

/** What has not come in time is left to the providers, which read it again. */
export async function readStartPreferences(): Promise<StartPreferences> {
  const [theme, locale] = await Promise.all([inTime(vandrelBridge().theme.get()), inTime(readLocale())]);
  return { theme, locale };
}
