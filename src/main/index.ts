import { readFile } from 'node:fs/promises';
import { appDataDir } from './app-data-dir.ts';
import { buildMode } from './build-mode.ts';
import { log } from './logger.ts';
import { pageFile } from './page-files.ts';
import { preloadFile } from './program-files.ts';
import { beforeQuit, quit } from './quit.ts';
import { openShell } from './shell/shell.ts';
import { createWindow } from './window.ts';

const shell = await openShell({
  name: 'Vandrel Amblet',
  userData: appDataDir,
  mode: buildMode as 'production',
  softwareGl: process.argv.includes('--vandrel-force-software-gl') || process.env.VANDREL_SOFTWARE_GL === '1',
  preload: await readFile(preloadFile, 'utf8'),
  serve: (url) => pageFile(url.pathname),
  handle: async () => null,
  receive: () => {},
  log: (message) => log.info(`[shell] ${message}`),
});
beforeQuit('closing the window', () => shell.quit());
shell.onAllWindowsClosed(quit);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);
await createWindow(shell);
