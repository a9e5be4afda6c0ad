/*
 * Tells a page the program's version, whether it runs as a packaged build, and the default data
 * folder.
 */
import { isDev } from '../build-mode.ts';
import { appVersion } from '../program-files.ts';
import { defaultDataDir } from '../vandrel/profile-dirs.ts';
import type { Registry } from './registry.ts';

export function registerAppInfoHandlers({ handle }: Registry): void {
  handle('app.getInfo', () => ({ version: appVersion, isPackaged: !isDev }));
  handle('app.defaultDataDir', defaultDataDir);
}
