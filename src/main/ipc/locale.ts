/*
 * Stores the chosen language, switches the main process's own texts to it, and tells the system's
 * language.
 */
import { syncMainI18nLanguage } from '../i18n.ts';
import { persistence } from '../persistence/index.ts';
import { systemLanguage } from '../system-language.ts';
import type { Registry } from './registry.ts';

export function registerLocaleHandlers({ handle }: Registry): void {
  handle('locale.get', () => persistence.getLocale());
  handle('locale.set', async (preference) => {
    persistence.setLocale(preference);
    // Awaited, so the page gets its answer only after the switch.
    await syncMainI18nLanguage(preference);
    return preference;
  });
  handle('locale.getSystem', () => systemLanguage());
}
