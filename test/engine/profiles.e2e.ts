/*
 * Calls the profile and runtime requests through the handler registry, as channel name and
 * arguments, and checks what they leave behind in the saved profiles, in the data folders and in
 * the running engine. Applying a profile answers before its engine is up, so the tests wait with a
 * polling helper, while the runtime states sent to the fake window are collected in one shared
 * list. The runtime and the saved profiles are shared by the whole process, hence the reset before
 * each test. The later tests cover removal, ids that are no folder names, data folders and the
 * demo mode.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { broadcastTo } from '../../src/main/broadcast.ts';
import { registerAllIpcHandlers } from '../../src/main/ipc/index.ts';
import { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { persistence } from '../../src/main/persistence/index.ts';
import { connectionInfo, readyProfileId, requireReadyConnection } from '../../src/main/services/connection.ts';
import { defaultDataDir } from '../../src/main/vandrel/profile-dirs.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { RequestName } from '../../src/shared/channels.ts';
import { portFromEndpoint } from '../../src/shared/endpoint.ts';
import type { Profile, ProfileDraft, RuntimeState } from '../../src/shared/ipc-contracts/profiles.ts';

const registry = new HandlerRegistry();
// biome-ignore lint/suspicious/noExplicitAny: each call has its own answer
const call = (name: RequestName, ...args: unknown[]): Promise<any> => registry.answer(channelOf(name), args);

/**
 * The fake window below holds on to this very array, so it is emptied through its length and never
 * replaced.
 */
const pushed: RuntimeState[] = [];

beforeAll(async () => {
  registerAllIpcHandlers(registry);
  broadcastTo(() => [
    { send: (event, payload) => event === 'vandrel:runtime:onChanged' && pushed.push(payload as RuntimeState) },
  ]);
});
afterAll(() => vandrelRuntime.shutdown());
// The engine is stopped before its profile is taken from the list. The pushed states are cleared
// last, so that those of the stop don't count in the next test.
beforeEach(async () => {
  await call('runtime.deactivate');
  persistence.saveProfiles([]);
  pushed.length = 0;
});

/** What became of the engine that the last call started in the background. */
async function settled(): Promise<RuntimeState> {
  // A failed start ends the wait too, so callers check the status themselves. When the engine is
  // already ready this returns at once, so it can't tell by itself whether a restart took place.
  while (!['ready', 'failed'].includes(vandrelRuntime.getState().status))
    await new Promise((resolve) => setTimeout(resolve, 20));
  return vandrelRuntime.getState();
}

const people = (name: string, more: Partial<ProfileDraft> = {}): ProfileDraft => ({
  name,
  useCaseId: 'person',
  ...more,
});
const apply = async (draft: ProfileDraft): Promise<Profile> => (await call('profiles.apply', draft)).profile;

it('starts a new profile, remembers its port and restarts it only for what its engine has to know', async () => {
  // An empty list of disabled rules and the strategy 'merge' say nothing special, so neither is
  // kept in the profile that comes back.
  const profile = await apply(people('First', { disabledRules: { match: [] }, joinStrategy: 'merge' }));
  expect(profile).toEqual({ id: profile.id, name: 'First', useCaseId: 'person' });
  const state = await settled();
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  const port = portFromEndpoint(state.endpointUrl)!;
  // The port is not part of the applied profile at first; it is stored by the time the engine is
  // ready.
  expect(await call('profiles.list')).toEqual([{ ...profile, port }]);
  expect(connectionInfo()).toEqual({
    profileId: profile.id,
    name: 'First',
    tags: ['local'],
    schema: 'person',
    status: 'ready',
    ready: true,
    endpoint: state.endpointUrl,
  });

  // Name and note don't concern the engine: the pushed states are still the two of the first
  // start.
  await apply({ ...profile, port, name: 'Renamed', note: 'new' });
  expect(pushed.map(({ status }) => status)).toEqual(['starting', 'ready']);

  // Rules and join strategy do concern it. The status has to have left ready right after the call,
  // or settled() would return the state of the old run. The endpoint stays the same, as the
  // remembered port is used again.
  await apply({ ...profile, port, disabledRules: { match: ['EMAIL', 'BIRTH'] }, joinStrategy: 'defer' });
  expect(pushed.at(-1)?.status).not.toBe('ready');
  expect(await settled()).toMatchObject({ endpointUrl: state.endpointUrl });
  const configPath = vandrelRuntime.getConfigPath()!;
  expect(configPath).toBe(join(defaultDataDir(profile.id), 'rule-config.json'));
  const config = JSON.parse(readFileSync(configPath, 'utf8'));
  expect(config.review.joinStrategy).toBe('defer');
  expect(config.ruleSets[0].ruleIDs).not.toContain('EMAIL');

  // The same rules in another order are no change. Without a restart the profile is still ready
  // directly after the call.
  await apply({ ...profile, port, disabledRules: { match: ['BIRTH', 'EMAIL'] }, joinStrategy: 'defer' });
  expect(readyProfileId()).toBe(profile.id);
  // Asking for a fresh port gives up the remembered one, and the new one is stored in its place.
  await call('runtime.activate', profile.id, { freshPort: true });
  expect((await call('profiles.list'))[0].port).not.toBe(port);
});

it('connects to the first of the others when the active profile goes, with all that it had', async () => {
  // The data lies outside the default folder here, so a removal has two places to clear. The
  // default one is filled by hand further down.
  const dataDir = join(mkdtempSync(join(appDataDir, 'chosen-')), 'data');
  const removed = await apply(people('Removed', { dataDir }));
  await settled();
  const next: Profile = await call('profiles.upsert', people('Next'));
  await call('profiles.upsert', people('Last'));
  mkdirSync(join(defaultDataDir(removed.id), 'screening'), { recursive: true });

  expect(await call('profiles.remove', removed.id)).toEqual({ ok: true });
  expect([existsSync(dataDir), existsSync(defaultDataDir(removed.id))]).toEqual([false, false]);
  // There is no wait before these checks: the removal answers once the next profile is connected.
  // 'Next' was saved before 'Last', so it comes first.
  expect(await call('profiles.activeId')).toBe(next.id);
  expect(requireReadyConnection()).toMatchObject({ kind: 'local', profile: { name: 'Next' } });
});

it('keeps a profile in sight until nothing is left of it, also on a full disk', async () => {
  const { id } = await apply(people('Large'));
  await settled();
  // Fails one save, the one in the removal that follows. Waiting for the engine beforehand keeps
  // the save of its port from using up the mock.
  const save = vi.spyOn(persistence, 'saveProfiles').mockImplementationOnce(() => {
    throw new Error('no space left on device');
  });
  await expect(call('profiles.remove', id)).rejects.toThrow('no space left');
  // The folder goes first and the list entry last. A removal that breaks off in between leaves a
  // visible profile, and a second try copes with the folder being gone already.
  expect([existsSync(defaultDataDir(id)), persistence.listProfiles().length]).toEqual([false, 1]);
  save.mockRestore();
  await call('profiles.remove', id);
  expect(await call('profiles.list')).toEqual([]);
});

// Joined to a parent folder, '..' names the folder above and '.' or '' the parent itself, so a
// recursive delete would take the neighbour's data along.
it.each(['..', '.', '', 'a/b', '../..', 'ext-abcdefgh'])('deletes nothing for the id %j', async (id) => {
  const neighbour = join(defaultDataDir('neighbour'), 'engine.db');
  mkdirSync(join(neighbour, '..'), { recursive: true });
  writeFileSync(neighbour, '');
  // Saved past the request handlers, since an upsert refuses a new id of this kind.
  persistence.saveProfiles([{ id, name: 'Odd', useCaseId: 'person' }]);
  await expect(call('profiles.remove', id)).rejects.toThrow(
    /^(not a folder name|not a local profile id|id: Too small)/,
  );
  expect(existsSync(neighbour)).toBe(true);
  // A refused removal leaves the entry in the list as well.
  expect(persistence.listProfiles()).toHaveLength(1);
});

it('takes no new profile under an id that could be any folder', async () => {
  await expect(call('profiles.upsert', people('Odd', { id: 'neighbour' }))).rejects.toThrow('must be a UUID');
  await expect(call('runtime.activate', 'unknown')).rejects.toThrow('Profile unknown not found');
});

it('stores a data folder that is the same wherever the program starts', async () => {
  // The tilde is resolved when the profile is saved, so the stored path is absolute and doesn't
  // depend on the working directory.
  const { id } = await call('profiles.upsert', people('Home', { dataDir: '~/people' }));
  expect(persistence.listProfiles()).toEqual([{ ...people('Home', { dataDir: join(homedir(), 'people') }), id }]);
});

it('keeps a profile in sight that is made in the demo mode', async () => {
  persistence.setDemoModeState({ active: true, allowList: ['other'] });
  const { id } = await call('profiles.upsert', people('Shown'));
  // Saving the same profile again must not list its id twice: the allow list ends as 'other' and
  // the one id.
  await call('profiles.upsert', people('Shown again', { id }));
  expect(persistence.getDemoModeState().allowList).toEqual(['other', id]);
});
