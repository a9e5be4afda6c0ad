import { readFile } from 'node:fs/promises';
import { messageOf } from '../shared/error-message.ts';
import { track } from './analytics.ts';
import { appDataDir } from './app-data-dir.ts';
import { restoreSession } from './auth/session.ts';
import { pruneAvatarCache, serveAvatar } from './avatar-proxy.ts';
import { broadcastTo } from './broadcast.ts';
import { buildMode, isDev } from './build-mode.ts';
import { provideDesktop } from './desktop.ts';
import { failureText } from './failure-text.ts';
import { initMainI18n, mainLanguage } from './i18n.ts';
import { registerAllIpcHandlers } from './ipc/index.ts';
import { HandlerRegistry } from './ipc/registry.ts';
import { log } from './logger.ts';
import { initMcp, startMcp, stopMcp } from './mcp/lifecycle.ts';
import { pageDocument, pageFile } from './page-files.ts';
import { persistence } from './persistence/index.ts';
import { preloadFile } from './program-files.ts';
import { beforeQuit, finishTasks, isQuitting, quit } from './quit.ts';
import { followAccountRole } from './saas/account-role.ts';
import { startAssemblyMonitor, stopAssemblyMonitor } from './services/assembly-monitor.ts';
import { giveUpSearches } from './services/batch-search/batch-search.ts';
import { giveUpImports } from './services/batches.ts';
import { cancelDataExport } from './services/data-export/file-export.ts';
import { disconnectAfterSignOut, restoreExternalConnection } from './services/external.ts';
import { emptyEntityIdLists } from './services/profile-stats.ts';
import { errorBox } from './shell/error-box.ts';
import type { ServedResource } from './shell/page-serving.ts';
import { openShell } from './shell/shell.ts';
import { SettingsFileError, settingsStore } from './store.ts';
import { serveTile } from './tile-proxy.ts';
import { initUpdater } from './updater.ts';
import { listCutOffDatasets } from './vandrel/datasets/dataset-entries.ts';
import { entityStream } from './vandrel/entity-stream.ts';
import { vandrelRuntime } from './vandrel/runtime.ts';
import { createWindow } from './window.ts';
import { removeCutOffWrites } from './write-atomic.ts';

// The terminal may be gone while the program lives on; a stream that nobody listens to would end it then.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
process.on('uncaughtExceptionMonitor', (error) => log.error('[main] unexpected end:', error));

/** What the page loads: its own files, pictures of people and organizations, and the tiles of maps. */
async function serve(url: URL): Promise<ServedResource> {
  if (url.protocol === 'avatar:') return serveAvatar(url.href);
  if (url.pathname.startsWith('/.dud/')) return serveTile(url.href.replace(`${url.origin}/.dud/`, 'dud://'));
  if (url.pathname === '/') return pageDocument({ theme: persistence.getTheme(), language: mainLanguage() });
  return pageFile(url.pathname);
}

/** Nobody may be looking at a terminal. */
async function endWith(message: string): Promise<never> {
  log.error('[main] cannot start:', message);
  await errorBox('Vandrel Amblet', message);
  process.exit(1);
}

const registry = new HandlerRegistry();
const shell = await openShell({
  name: 'Vandrel Amblet',
  userData: appDataDir,
  mode: isDev ? 'development' : buildMode === 'e2e' ? 'e2e' : 'production',
  softwareGl: process.argv.includes('--vandrel-force-software-gl') || process.env.VANDREL_SOFTWARE_GL === '1',
  preload: await readFile(preloadFile, 'utf8'),
  serve,
  language: mainLanguage,
  handle: (channel, args) => registry.answer(channel, args),
  receive: (channel, payload) => registry.receive(channel, payload),
  explain: failureText,
  log: (message) => log.info(`[shell] ${message}`),
}).catch((error) => endWith(`The folder of the program's data can't be used: ${appDataDir}\n\n${messageOf(error)}`));
// Not before: a program that was about to end may have saved settings until a moment ago.
try {
  settingsStore();
} catch (error) {
  if (!(error instanceof SettingsFileError)) throw error;
  await endWith(error.message);
}
await initMainI18n();
provideDesktop(shell);
broadcastTo(() => shell.windows());
registerAllIpcHandlers(registry);
followAccountRole();
restoreSession();
disconnectAfterSignOut();
restoreExternalConnection().catch((error) => log.warn('[external] could not restore the connection:', error));
await emptyEntityIdLists().catch((error) => log.warn('[profile-stats] could not empty the entity id lists', error));
await listCutOffDatasets().catch((error) => log.warn('[batches] could not look for datasets to list', error));
entityStream.start();
startAssemblyMonitor();
initMcp();

beforeQuit('the assembly monitor', stopAssemblyMonitor);
beforeQuit('the server for agents', stopMcp);
beforeQuit('closing the window', () => shell.quit());
beforeQuit('stopping the engine', () => vandrelRuntime.shutdown());
beforeQuit('cancelling an export', cancelDataExport);
beforeQuit('finishing changes of datasets and profiles', finishTasks);
beforeQuit('saving the record index', () => entityStream.stop());
shell.onAllWindowsClosed(quit);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);
void pruneAvatarCache();
const window = await createWindow(shell).catch((error) => (isQuitting() ? quit() : endWith(messageOf(error))));
if (window) startMcp();
window?.on('pageLeft', () => void giveUpImports());
window?.on('pageLeft', () => void giveUpSearches());
removeCutOffWrites(appDataDir).catch((error) => log.warn('[main] could not remove cut-off writes', error));
track('App Started');
initUpdater();
