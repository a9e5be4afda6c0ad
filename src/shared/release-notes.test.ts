/*
 * Pins down how versions are ordered and what a start makes of that order: whose notes belong to
 * the build, whether an upgrade is announced, and which releases it lists. The upgrade cases
 * override parts of one base object.
 */
import { expect, it } from 'vitest';
import { parseChangelog } from './changelog.ts';
import { compareVersions, decideUpgrade, releaseNotesVersion, releasesSince } from './release-notes.ts';

/**
 * Newest first matters: releaseNotesVersion takes the first heading that reads as a version, and
 * so passes over Unreleased.
 */
const releases = parseChangelog('## Unreleased\n## 1.21.0\n## 1.20.0\n## 1.19.2\n## 1.19.0');

it.each([
  ['v1.10.0', '1.9.9', 1],
  ['1.2.3-beta.1', '1.2.3', 0],
  ['1.2.3', '2.0.0', -1],
  ['next', '0.0.1', -1],
  ['0.0.0', 'next', 1],
  ['next', 'later', 0],
])('compares %s with %s', (a, b, order) => {
  // compareVersions returns the first difference that isn't zero, whatever its size, so just the
  // sign is compared. A text without a version counts as -1: "next" against 0.0.1 gives -1 - 0 =
  // -1.
  expect(Math.sign(compareVersions(a, b))).toBe(order);
});

it('gives development builds the notes of the newest release', () => {
  expect(releaseNotesVersion('0.0.0-dev', releases)).toBe('1.21.0');
  expect(releaseNotesVersion('0.0.0', [])).toBe('0.0.0');
  expect(releaseNotesVersion('1.20.0', releases)).toBe('1.20.0');
});

const upgrade = {
  lastSeenVersion: '1.19.2',
  currentVersion: '1.21.0',
  isFreshInstallation: false,
  showsNotesOnUpgrade: true,
};

// 1.21.0-rc.1 ranks equal to 1.21.0, so there is no notice, but the texts differ and the current
// one is recorded.
it.each([
  ['upgrade', {}, '1.19.2', null],
  ['upgrade without notes', { showsNotesOnUpgrade: false }, undefined, '1.21.0'],
  ['fresh installation', { lastSeenVersion: null, isFreshInstallation: true }, undefined, '1.21.0'],
  ['installation from before the tracking', { lastSeenVersion: null }, null, null],
  ['same version', { lastSeenVersion: '1.21.0' }, undefined, null],
  ['downgrade', { lastSeenVersion: '1.22.0' }, undefined, '1.21.0'],
  ['other build of the same version', { lastSeenVersion: '1.21.0-rc.1' }, undefined, '1.21.0'],
])('decides at a start: %s', (_case, changes, announcedSince, versionToRecord) => {
  const decision = decideUpgrade({ ...upgrade, ...changes });
  // Undefined means no notice; null means a notice whose earlier version isn't known.
  expect(decision.notice?.previousVersion).toBe(announcedSince);
  expect(decision.versionToRecord).toBe(versionToRecord);
});

it.each([
  ['1.19.2', ['1.21.0', '1.20.0']],
  [null, ['1.21.0']],
])('shows the releases since %s', (previousVersion, versions) => {
  const shown = releasesSince(releases, { previousVersion, currentVersion: '1.21.0' });
  expect(shown.map((release) => release.version)).toEqual(versions);
});
