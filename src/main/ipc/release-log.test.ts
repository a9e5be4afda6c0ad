/*
 * Plays program starts against the release-log handlers and checks what a page hears of an
 * upgrade. Each `start()` registers the handlers on a fresh registry, so their pending notice
 * begins anew, while `persistence` is shared and carries what one start recorded over to the next.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import { parseChangelog } from '../../shared/changelog.ts';
import type { RequestName } from '../../shared/channels.ts';
import { appDataDir } from '../app-data-dir.ts';
import { persistence } from '../persistence/index.ts';
import { appVersion } from '../program-files.ts';
import { HandlerRegistry } from './registry.ts';
import { registerReleaseLogHandlers } from './release-log.ts';

/** What the page is told by a program that starts now. */
function start(): (name: RequestName, ...args: unknown[]) => Promise<unknown> {
  const registry = new HandlerRegistry();
  registerReleaseLogHandlers(registry);
  return (name, ...args) => registry.answer(channelOf(name), args);
}

it('announces an upgrade until somebody has read it', async () => {
  writeFileSync(join(appDataDir, 'vandrel-amblet.json'), JSON.stringify({ lastSeenVersion: '0.9.0' }));
  const notice = { previousVersion: '0.9.0', currentVersion: appVersion };
  expect(await start()('releaseLog.upgrade')).toEqual(notice);
  // The first start was asked but never acknowledged, so the second has to announce the same
  // upgrade again.
  const ask = start();
  expect(await ask('releaseLog.upgrade')).toEqual(notice);
  await ask('releaseLog.acknowledge');
  // Null twice: the running program has dropped its notice, and the next start finds the version
  // recorded.
  expect([await ask('releaseLog.upgrade'), await start()('releaseLog.upgrade')]).toEqual([null, null]);
});

it('starts on a full disk, too', async () => {
  // A differing version gives the start something to record. It has to be set before the spy makes
  // saving fail.
  persistence.setLastSeenVersion('99.0.0');
  const save = vi.spyOn(persistence, 'setLastSeenVersion').mockImplementation(() => {
    throw new Error('no space left on device');
  });
  expect(await start()('releaseLog.upgrade')).toBeNull();
  expect(save).toHaveBeenCalledWith(appVersion);
  save.mockRestore();
});

it('ships the notes of its own version', async () => {
  const releases = parseChangelog((await start()('releaseLog.get')) as string);
  expect(releases[0]).toMatchObject({ version: appVersion, date: expect.any(String) });
});
