/*
 * Keeps the theme preference, derives from it whether the page is dark, and mirrors that as the
 * `dark` class on the root element. The preference begins as `start`, or as light until the bridge
 * has answered, and changes later through setTheme. The system's colour scheme is followed all the
 * while but counts only for the preference 'system'.
 */
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { ThemePreference } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

interface ThemeContext {
  preference: ThemePreference;
  isDark: boolean;
  /** Takes effect at once; rejects and changes nothing when it can't be stored. */
  setTheme(preference: ThemePreference): Promise<void>;
}

const [ThemeContextProvider, useTheme] = createRequiredContext<ThemeContext>('useTheme', 'ThemeProvider');

export { useTheme };

/**
 * One query object for the whole module, so the listener and the snapshot look at the same thing.
 */
const systemDark = window.matchMedia('(prefers-color-scheme: dark)');

/**
 * Stands outside the component to stay the same function; a new one on each render would make
 * useSyncExternalStore subscribe again each time.
 */
function followSystem(onChange: () => void): () => void {
  systemDark.addEventListener('change', onChange);
  return () => systemDark.removeEventListener('change', onChange);
}

/** `start` is what was known before the first paint. */
export function ThemeProvider({ start, children }: { start: ThemePreference | undefined; children: ReactNode }) {
  const [preference, setPreference] = useState<ThemePreference>(start ?? 'light');
  const isSystemDark = useSyncExternalStore(followSystem, () => systemDark.matches);
  // On a dark system 'system' gives true and 'light' gives false; 'dark' gives true on any system.
  const isDark = preference === 'dark' || (preference === 'system' && isSystemDark);

  useEffect(() => {
    // A known start needs no second reading. When the reading fails, light stays.
    if (start) return;
    let isMounted = true;
    vandrelBridge()
      .theme.get()
      .then(
        (stored) => isMounted && setPreference(stored),
        () => {},
      );
    return () => {
      isMounted = false;
    };
  }, [start]);

  // Before the paint: no view may flash in the other theme.
  useLayoutEffect(() => {
    document.documentElement.classList.toggle('dark', isDark);
  }, [isDark]);

  const value = useMemo(
    () => ({
      preference,
      isDark,
      async setTheme(next: ThemePreference) {
        // Storing comes first: a rejection leaves before the state is touched, and what is shown
        // is the value that the bridge returns.
        setPreference(await vandrelBridge().theme.set(next));
      },
    }),
    [preference, isDark],
  );
  return <ThemeContextProvider value={value}>{children}</ThemeContextProvider>;
}
