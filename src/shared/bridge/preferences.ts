/*
 * Declares the calls by which a page reads and changes settings that take no connection key. Each
 * setter puts its one argument through that setting's schema before a handler gets it, and is
 * typed to answer with a value of the same type. The getters have no schemas, so their handlers
 * get an empty argument list whatever the page passes.
 */
import {
  analyticsDisabledSchema,
  autoHideUISchema,
  type DemoModeState,
  demoModeStateSchema,
  type LocalePreference,
  localePreferenceSchema,
  type ThemePreference,
  themePreferenceSchema,
} from '../ipc-contracts/preferences.ts';
import { request } from './members.ts';

export const theme = {
  get: request<() => ThemePreference>(),
  set: request<(theme: ThemePreference) => ThemePreference>(themePreferenceSchema),
};

export const locale = {
  get: request<() => LocalePreference>(),
  set: request<(locale: LocalePreference) => LocalePreference>(localePreferenceSchema),
  /** The language tag that the operating system prefers. */
  getSystem: request<() => string>(),
};

export const autoHideUI = {
  get: request<() => boolean>(),
  set: request<(value: boolean) => boolean>(autoHideUISchema),
};

export const analyticsDisabled = {
  get: request<() => boolean>(),
  set: request<(value: boolean) => boolean>(analyticsDisabledSchema),
};

export const demoMode = {
  get: request<() => DemoModeState>(),
  set: request<(state: DemoModeState) => DemoModeState>(demoModeStateSchema),
};
