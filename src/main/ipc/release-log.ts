/*
 * Tells the page which release notes the program ships and whether an upgrade is still to be
 * announced. Registration does the work once: it reads the changelog, derives the current version
 * with its help, and lets `decideUpgrade` say what to announce and what to record. The handlers
 * then share that text and the pending notice, which lasts until it is acknowledged.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseChangelog } from '../../shared/changelog.ts';
import { decideUpgrade, releaseNotesVersion, type UpgradeNotice } from '../../shared/release-notes.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { appVersion, resourcesDir } from '../program-files.ts';
import { settingsStore } from '../store.ts';
import type { Registry } from './registry.ts';

const changelogPath = join(resourcesDir, 'CHANGELOG.md');

/**
 * An unreadable changelog becomes an empty text, so registration goes on without notes.
 */
function loadChangelog(): string {
  try {
    return readFileSync(changelogPath, 'utf8');
  } catch (error) {
    log.warn('[release-log] failed to read', changelogPath, error);
    return '';
  }
}

/** What this start has to announce. A version that needs no announcement counts as seen at once. */
function initReleaseNotesTracking(currentVersion: string): UpgradeNotice | null {
  const { notice, versionToRecord } = decideUpgrade({
    lastSeenVersion: persistence.getLastSeenVersion(),
    currentVersion,
    isFreshInstallation: !settingsStore().existedAtStart,
    showsNotesOnUpgrade: persistence.getReleaseNotesOnUpgrade(),
  });
  try {
    if (versionToRecord !== null) persistence.setLastSeenVersion(versionToRecord);
  } catch (error) {
    // The program has to start on a full disk, too: how else would somebody delete a dataset?
    log.warn('[release-log] the version could not be recorded', error);
  }
  return notice;
}

export function registerReleaseLogHandlers({ handle }: Registry): void {
  const changelog = loadChangelog();
  const currentVersion = releaseNotesVersion(appVersion, parseChangelog(changelog));
  let pendingUpgrade = initReleaseNotesTracking(currentVersion);

  handle('releaseLog.get', () => changelog);
  handle('releaseLog.upgrade', () => pendingUpgrade);
  handle('releaseLog.acknowledge', () => {
    // Recorded first: if saving throws, the notice stays pending and the page gets the error.
    persistence.setLastSeenVersion(currentVersion);
    pendingUpgrade = null;
  });
  // Handed over without its object, so it has to work without `this`.
  handle('releaseLog.getOnUpgrade', persistence.getReleaseNotesOnUpgrade);
  handle('releaseLog.setOnUpgrade', (isOn) => {
    persistence.setReleaseNotesOnUpgrade(isOn);
    return isOn;
  });
}
