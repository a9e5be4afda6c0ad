import type { ExternalState } from '../../shared/external-state.ts';
import type { ThemePreference } from '../../shared/ipc-contracts/preferences.ts';
import { readExternalState } from '../connection/ExternalConnectionProvider.tsx';
import { readStore } from '../connection/VandrelStoreProvider.tsx';
import { readAutoHide } from '../providers/AutoHideUIProvider.tsx';
import { type LocaleChoice, readLocale } from '../providers/LocaleProvider.tsx';
import { readTheme } from '../providers/ThemeProvider.tsx';

/** What the first paint should know, so that nothing flashes in another theme, language or frame, or without its profile. */
export interface StartPreferences {
  theme: ThemePreference | undefined;
  locale: LocaleChoice | undefined;
  autoHide: boolean | undefined;
  external: ExternalState | undefined;
  store: Awaited<ReturnType<typeof readStore>> | undefined;
}

const MAX_WAIT_MS = 100;

const inTime = <T>(answer: Promise<T>): Promise<T | undefined> =>
  Promise.race([answer.catch(() => undefined), new Promise<undefined>((late) => setTimeout(late, MAX_WAIT_MS))]);

/** What has not come in time is left to the providers, which read it again. */
export async function readStartPreferences(): Promise<StartPreferences> {
  const [theme, locale, autoHide, external, store] = await Promise.all([
    inTime(readTheme()),
    inTime(readLocale()),
    inTime(readAutoHide()),
    inTime(readExternalState()),
    inTime(readStore()),
  ]);
  return { theme, locale, autoHide, external, store };
}
