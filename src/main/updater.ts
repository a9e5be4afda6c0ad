import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf } from '../shared/error-message.ts';
import { compareVersions } from '../shared/release-notes.ts';
import type { UpdateState } from '../shared/update-state.ts';
import { appDataDir } from './app-data-dir.ts';
import { broadcast } from './broadcast.ts';
import { isDev } from './build-mode.ts';
import { log } from './logger.ts';
import { appVersion, programDir } from './program-files.ts';
import { beforeQuit, quit } from './quit.ts';
import { UPDATE_FEED_URL, UPDATE_PUBLIC_KEY } from './service-settings.ts';
import { downloadInstaller, type Installer, readRelease } from './update-feed.ts';

const CHECK_INTERVAL_MS = 21_600_000;
const updatesDir = join(appDataDir, 'updates');
const isOn = !isDev && UPDATE_FEED_URL !== '' && UPDATE_PUBLIC_KEY !== '';

let state: UpdateState = { status: 'idle', currentVersion: appVersion };
let checking: Promise<void> | null = null;
let isDownloading = false;
let installer: string | null = null;
let startsAgain = false;

export const getUpdateState = (): UpdateState => state;

function change(values: Partial<UpdateState>): void {
  state = { ...state, ...values };
  broadcast('updates.onChanged', state);
}

function fail(error: unknown): void {
  log.warn('[updater] checkForUpdates failed', error);
  change({ status: 'error', error: messageOf(error) || String(error) });
}

async function check(): Promise<void> {
  change({ status: 'checking', error: undefined });
  const release = await readRelease(UPDATE_FEED_URL, UPDATE_PUBLIC_KEY);
  if (!release.installer || compareVersions(release.version, appVersion) <= 0) {
    // A release that was withdrawn isn't installed any more.
    installer = null;
    change({ status: 'not-available', error: undefined, releaseNotes: undefined });
    await rm(updatesDir, { recursive: true, force: true, maxRetries: 3 });
    return;
  }
  const { version, releaseNotes } = release;
  change({ status: 'available', version, percent: 0, error: undefined, releaseNotes });
  void download(release.installer);
}

async function download(from: Installer): Promise<void> {
  isDownloading = true;
  installer = null;
  try {
    installer = await downloadInstaller(from, updatesDir, (exactPercent) => {
      const percent = Math.round(exactPercent);
      if (percent !== state.percent) change({ status: 'downloading', percent });
    });
    change({ status: 'downloaded', percent: 100 });
  } catch (error) {
    fail(error);
  } finally {
    isDownloading = false;
  }
}

/** Gives the state when it is known whether there is a newer release; its download goes on. */
export async function checkForUpdates(): Promise<UpdateState> {
  if (!isOn || isDownloading) return state;
  checking ??= check()
    .catch(fail)
    .finally(() => {
      checking = null;
    });
  await checking;
  return state;
}

/** Without a downloaded update there is nothing to install, and the program stays. */
export function installUpdate(): void {
  if (state.status !== 'downloaded') return;
  startsAgain = true;
  void quit();
}

/** The installer replaces the program once that has ended, and starts it again where the user asked for the update. */
async function startInstaller(): Promise<void> {
  if (!installer) return;
  const args = ['--silent', '--target', programDir, ...(startsAgain ? ['--start'] : [])];
  const child = spawn(installer, args, { detached: true, stdio: 'ignore' });
  await once(child, 'spawn');
}

/** To be called when all else is set up: the installer has to be the last thing that happens before the end. */
export function initUpdater(): void {
  if (!isOn) return;
  beforeQuit('starting the installer', startInstaller);
  void checkForUpdates();
  setInterval(checkForUpdates, CHECK_INTERVAL_MS).unref();
}
