/*
 * Reads and stores program-wide preferences through persistence. The theme, autoHideUI and
 * analyticsDisabled setters answer with the value they were given, once storing it has not thrown;
 * demoMode answers with whatever persistence returns.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerThemeHandlers({ handle }: Registry): void {
  handle('theme.get', persistence.getTheme);
  handle('theme.set', (theme) => {
    persistence.setTheme(theme);
    return theme;
  });
  handle('autoHideUI.get', persistence.getAutoHideUI);
  handle('autoHideUI.set', (isOn) => {
    persistence.setAutoHideUI(isOn);
    return isOn;
  });
  handle('analyticsDisabled.get', persistence.getAnalyticsDisabled);
  handle('analyticsDisabled.set', (isDisabled) => {
    persistence.setAnalyticsDisabled(isDisabled);
    return isDisabled;
  });
  handle('demoMode.get', persistence.getDemoModeState);
  handle('demoMode.set', persistence.setDemoModeState);
}
