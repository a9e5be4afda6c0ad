/*
 * Works out whether the page is dark from the stored preference and the system's colour scheme,
 * and shares it with a way to change the preference. The media query and the preference both lead
 * to `isDark`, which sets one class on the root element.
 */
import { type ReactNode, useLayoutEffect, useMemo, useSyncExternalStore } from 'react';
import type { ThemePreference } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';
import { useStartPreference } from '../lib/start-preference.ts';

interface ThemeContext {
  preference: ThemePreference;
  isDark: boolean;
  /** Takes effect at once; rejects and changes nothing when it can't be stored. */
  setTheme(preference: ThemePreference): Promise<void>;
}

const [ThemeContextProvider, useTheme] = createRequiredContext<ThemeContext>('useTheme', 'ThemeProvider');

export { useTheme };

const systemDark = window.matchMedia('(prefers-color-scheme: dark)');

/**
 * Stands outside the component because `useSyncExternalStore` subscribes anew whenever it gets a
 * different function.
 */
function followSystem(onChange: () => void): () => void {
  systemDark.addEventListener('change', onChange);
  return () => systemDark.removeEventListener('change', onChange);
}

export const readTheme = () => vandrelBridge().theme.get();

export function ThemeProvider({ start, children }: { start: ThemePreference | undefined; children: ReactNode }) {
  const [preference, setPreference] = useStartPreference(start, readTheme, 'light');
  const isSystemDark = useSyncExternalStore(followSystem, () => systemDark.matches);
  // The system counts for 'system' alone: on a dark desktop 'system' gives true and 'light' false.
  // The query is followed in each case, so a switch to 'system' finds a current value.
  const isDark = preference === 'dark' || (preference === 'system' && isSystemDark);

  // Before the paint: no view may flash in the other theme.
  useLayoutEffect(() => {
    document.documentElement.classList.toggle('dark', isDark);
  }, [isDark]);

  const value = useMemo(
    () => ({
      preference,
      isDark,
      async setTheme(next: ThemePreference) {
        setPreference(await vandrelBridge().theme.set(next));
      },
    }),
    [preference, isDark, setPreference],
  );
  return <ThemeContextProvider value={value}>{children}</ThemeContextProvider>;
}
