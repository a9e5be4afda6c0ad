/*
 * Reads and writes the settings that hold for the whole installation, such as theme, language,
 * account, ports and window bounds. Nearly all methods pass straight through to one key of the
 * store. The others guard what they read: theme and locale fall back to a default, the dialog
 * folder to null, and the installation id is made when it is first asked for.
 */
import {
  type AuthAccount,
  type DemoModeState,
  type LocalePreference,
  localePreferenceSchema,
  type ThemePreference,
  themePreferenceSchema,
} from '../../shared/ipc-contracts/preferences.ts';
import { defaults, type WindowBounds } from '../settings.ts';
import type { SettingsStore } from '../store.ts';

// A newer version may have stored a choice that this one doesn't know.
const knownTheme = themePreferenceSchema.catch(defaults.theme);
/**
 * `catch` makes `parse` answer the default instead of throwing on a value outside the schema.
 */
const knownLocale = localePreferenceSchema.catch(defaults.locale);

/**
 * `store` is called at each access, not here, so this object can be built before the store is
 * opened.
 */
export const preferenceSettings = (store: () => SettingsStore) => ({
  // Falling back changes only the answer; the unknown value stays stored until a theme is set.
  getTheme: () => knownTheme.parse(store().get('theme')),
  setTheme: (theme: ThemePreference) => store().set('theme', theme),
  getLocale: () => knownLocale.parse(store().get('locale')),
  setLocale: (locale: LocalePreference) => store().set('locale', locale),
  // Only null and undefined give way to the default, so a stored 0 is answered as 0.
  getScreeningRetentionDays: () => store().get('screeningRetentionDays') ?? (defaults.screeningRetentionDays as number),
  setScreeningRetentionDays: (days: number) => store().set('screeningRetentionDays', days),
  getAutoHideUI: () => store().get('autoHideUI'),
  setAutoHideUI: (isOn: boolean) => store().set('autoHideUI', isOn),
  getAnalyticsDisabled: () => store().get('analyticsDisabled'),
  setAnalyticsDisabled: (isDisabled: boolean) => store().set('analyticsDisabled', isDisabled),
  getReleaseNotesOnUpgrade: () => store().get('releaseNotesOnUpgrade'),
  setReleaseNotesOnUpgrade: (isOn: boolean) => store().set('releaseNotesOnUpgrade', isOn),
  getLastSeenVersion: () => store().get('lastSeenVersion'),
  setLastSeenVersion: (version: string | null) => store().set('lastSeenVersion', version),

  getDemoModeState: (): DemoModeState => ({
    active: store().get('demoModeActive'),
    allowList: store().get('demoModeAllowList'),
  }),
  // The state lives under two keys and takes two writes, the flag first; `getDemoModeState` puts
  // it together again.
  setDemoModeState(state: DemoModeState): DemoModeState {
    store().set('demoModeActive', state.active);
    store().set('demoModeAllowList', state.allowList);
    return state;
  },

  getAuthAccount: () => store().get('authAccount'),
  setAuthAccount: (account: AuthAccount | null) => store().set('authAccount', account),
  getMcpEnabled: () => store().get('mcpEnabled'),
  setMcpEnabled: (isEnabled: boolean) => store().set('mcpEnabled', isEnabled),
  getMcpPort: () => store().get('mcpPort'),
  setMcpPort: (port: number) => store().set('mcpPort', port),

  getLastDialogFolder(): string | null {
    const folder = store().get('lastDialogFolder');
    // An empty text counts as no folder, just like a value of another type.
    return typeof folder === 'string' && folder !== '' ? folder : null;
  },
  setLastDialogFolder: (folder: string | null) => store().set('lastDialogFolder', folder),
  windowBoundsGet: () => store().get('windowBounds'),
  windowBoundsSet: (bounds: WindowBounds) => store().set('windowBounds', bounds),

  /** Made at the first call, the same ever after. */
  getInstallationId(): string {
    const stored = store().get('installationId');
    if (stored) return stored;
    const id = crypto.randomUUID();
    // Stored before it is answered: if the write throws, the caller gets no id.
    store().set('installationId', id);
    return id;
  },
});
