/*
 * Takes one agent through the life of profiles whose engines run here: three are created, the last
 * is changed in several ways, and then all are deleted. After the steps, the answers are held
 * against the stored profiles and against the engine processes, which tell a restart from an
 * engine left alone. It is a single test, in which each step starts from what the one before has
 * left.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { persistence } from '../../src/main/persistence/index.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { Agent, startAgentServer } from '../agent.ts';
import { freePort } from '../free-port.ts';
import { runningEngines } from './running-engines.ts';

let agent: Agent;
const ask = (tool: string, args?: object) => agent.json(`vandrel_amblet_${tool}`, { ...args });

beforeAll(async () => {
  agent = await Agent.connect(await startAgentServer());
});
afterAll(async () => {
  await agent.endSession();
  await vandrelRuntime.shutdown();
});

it('creates, changes and deletes profiles with their engines', async () => {
  // The note is blank, and the created profile must come without one.
  const create = (name: string, schema = 'person') => ask('create_profile', { name, schema, note: ' ' });
  const [first, second] = [await create('First'), await create('Second', 'company')];
  // Creating a profile activates it, so from here on the last one's engine is the one that runs.
  const last = await create('Last');
  expect(last).toMatchObject({
    profile: { name: 'Last', tags: ['local'], schema: 'person' },
    status: { profileId: last.profile.id, status: 'ready' },
  });
  expect(last.profile).not.toHaveProperty('note');

  const { id } = last.profile;
  const update = (changes: object) => ask('update_profile', { id, ...changes });
  // Kept to compare with later: the same process means that no restart took place.
  const [engine] = runningEngines(id);
  // Compared in full, so nothing but the note and the port may differ from the profile as it was
  // created.
  expect(await update({ note: 'For trials', joinStrategy: 'merge' })).toEqual({
    profile: { ...last.profile, port: expect.any(Number), note: 'For trials' },
  });
  // Refused changes must not be stored in part: the name "X" is fine by itself, but comes with
  // field roles that are refused.
  const before = persistence.listProfiles();
  await expect(update({ name: 'X', fieldRoles: { source: 'a' } })).rejects.toThrow('runs the curated "person" schema');
  await expect(update({ disabledRules: { match: ['EMAIL', 'Email'] } })).rejects.toThrow('No match rule Email.');
  expect(persistence.listProfiles()).toEqual(before);
  // Neither the new note nor the two refusals have restarted the engine.
  expect(runningEngines(id)).toEqual([engine]);

  // Port 0 lets the system choose a free one, which this server then holds until the update has
  // been tried.
  const other = createServer().listen(0, '127.0.0.1');
  await once(other, 'listening');
  const taken = (other.address() as AddressInfo).port;
  // The profile stays active although its engine can't start, and the second text says why.
  const { texts } = await agent.call('vandrel_amblet_update_profile', { id, port: taken });
  expect(texts[1]).toContain(`"Last" is active, but did not start: Port ${taken}`);
  other.close();

  const port = await freePort();
  expect((await update({ port, disabledRules: { match: ['EMAIL'] }, note: '' })).profile).toMatchObject({ port });
  // A free port brings the engine back, as another process than before.
  expect(runningEngines(id)).not.toEqual([engine]);
  expect(await ask('engine_status')).toMatchObject({ status: 'ready', endpoint: expect.stringContaining(`:${port}/`) });

  // Deleting the active profile activates another, here the first. Second is deleted while
  // inactive, so nothing is left to take over when First goes.
  expect((await ask('delete_profile', { id })).activeProfile).toMatchObject({ id: first.profile.id });
  expect(await ask('engine_status')).toMatchObject({ profileId: first.profile.id, status: 'ready' });
  await ask('delete_profile', { id: second.profile.id });
  expect(await ask('delete_profile', { id: first.profile.id })).toEqual({
    ok: true,
    deletedProfileId: first.profile.id,
    activeProfile: null,
  });
  expect(await ask('list_profiles')).toEqual({ activeProfileId: null, profiles: [] });
  expect(runningEngines()).toEqual([]);
});
