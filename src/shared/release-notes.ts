import type { ChangelogEntry } from './changelog.ts';

/** What a start has to announce: the program is newer than the version whose notes the user saw last. */
export interface UpgradeNotice {
  /** Null for an installation from before the notes were tracked. */
  previousVersion: string | null;
  currentVersion: string;
}

const VERSION = /^v?(\d+)\.(\d+)\.(\d+)/;

export function isComparableVersion(version: string): boolean {
  return VERSION.test(version);
}

/**
 * Negative when `a` is the older version, positive when it is the newer one. What follows the third number doesn't
 * count, and a text that is no version is older than all versions.
 */
export function compareVersions(a: string, b: string): number {
  const numbers = (version: string) => VERSION.exec(version)?.slice(1).map(Number) ?? [-1];
  const other = numbers(b);
  return (
    numbers(a)
      .map((number, place) => number - other[place]!)
      .find((difference) => difference !== 0) ?? 0
  );
}

/** The version whose notes belong to this build: development builds carry none of their own and take the newest. */
export function releaseNotesVersion(programVersion: string, releases: readonly ChangelogEntry[]): string {
  if (compareVersions(programVersion, '0.0.0') !== 0) return programVersion;
  return releases.find((release) => isComparableVersion(release.version))?.version ?? programVersion;
}

/** Decides at a start whether to show release notes, and which version to record as seen without showing any. */
export function decideUpgrade({
  lastSeenVersion,
  currentVersion,
  isFreshInstallation,
  showsNotesOnUpgrade,
}: {
  lastSeenVersion: string | null;
  currentVersion: string;
  isFreshInstallation: boolean;
  showsNotesOnUpgrade: boolean;
}): { notice: UpgradeNotice | null; versionToRecord: string | null } {
  const isUpgrade =
    lastSeenVersion === null ? !isFreshInstallation : compareVersions(currentVersion, lastSeenVersion) > 0;
  if (isUpgrade && showsNotesOnUpgrade) {
    return { notice: { previousVersion: lastSeenVersion, currentVersion }, versionToRecord: null };
  }
  return { notice: null, versionToRecord: currentVersion === lastSeenVersion ? null : currentVersion };
}

/** The releases that an upgrade brought; only the current one where the version before it isn't known. */
export function releasesSince(
  releases: readonly ChangelogEntry[],
  { previousVersion, currentVersion }: UpgradeNotice,
): ChangelogEntry[] {
  return releases.filter(({ version }) => {
    if (!isComparableVersion(version)) return false;
    const toCurrent = compareVersions(version, currentVersion);
    return previousVersion === null ? toCurrent === 0 : toCurrent <= 0 && compareVersions(version, previousVersion) > 0;
  });
}
