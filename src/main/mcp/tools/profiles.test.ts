/*
 * Runs the profile tools against a test account service and a test deployment, both started here,
 * to check what each account sees and may change. The tests share one state and their order
 * counts: the deletions in the second rely on the account and the access that the first leaves
 * behind. The setup registers one deployment of the user's own, one local profile and three
 * attached ids.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startAccountService } from '../../../../test/account-service/account-service.ts';
import { signInTo } from '../../../../test/account-service/main-process.ts';
import { startOlderDeployment } from '../../../../test/deployments/older-service.ts';
import { freePort } from '../../../../test/free-port.ts';

// Profiles whose engines run elsewhere.

const cloud = await startOlderDeployment({ isOpen: true });
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl, kestrels: cloud.apiUrl },
});
const { signInAs, getAuthState } = await signInTo(service);
/**
 * Imported once the sign-in helper has finished; static imports would be evaluated before any of
 * the code above.
 */
const { followAccountRole } = await import('../../saas/account-role.ts');
const { Agent, startAgentServer } = await import('../../../../test/agent.ts');
const { externalConnection } = await import('../../external/external-connection.ts');
const { persistence } = await import('../../persistence/index.ts');
const { upsertProfile } = await import('../../services/profiles.ts');
const { createUnmanagedProfile } = await import('../../services/unmanaged.ts');

const agent = await Agent.connect(await startAgentServer());
let own: string;
const ask = (tool: string, args?: object) => agent.json(`vandrel_amblet_${tool}`, { ...args });

type Row = { name: string; tags: string[] };
/**
 * Keeps the order of the tool, so one comparison covers names, tags and sorting.
 */
const listed = async () =>
  (await ask('list_profiles')).profiles.map(({ name, tags }: Row) => `${name}: ${tags.join(' ')}`);

beforeAll(async () => {
  followAccountRole();
  upsertProfile({ name: 'People', useCaseId: 'person' });
  // This also becomes the active profile, which the first two tests count on.
  own = (await createUnmanagedProfile({ draft: { name: 'Own', apiUrl: cloud.apiUrl } })).id;
  for (const id of ['claimsdb', 'kestrels', 'nobodyhs']) persistence.addAttachedInstance(id);
});
afterAll(async () => {
  await agent.endSession();
  for (const server of [cloud, service]) server.close();
});

it('lists profiles of all kinds in one table, as far as the account reaches them', async () => {
  const here = ['Own: external no-auth', 'People: local'];
  // Nobody is signed in yet, so the attached ids are missing as well.
  expect(await listed()).toEqual(here);

  await signInAs('u-priya');
  const { activeProfileId, profiles } = await ask('list_profiles');
  expect(activeProfileId).toBe(own);
  // Kestrel Claims and nobodyhs are attached here, yet this account does not get to see them.
  expect(profiles.map(({ name }: Row) => name)).toEqual([
    'Claims Archive',
    'Own',
    'Partner Directory',
    'People',
    'Trials',
  ]);
  const common = { tags: ['managed', 'external'], schema: 'custom', active: false };
  expect(profiles[0]).toEqual({
    id: 'claimsdb',
    name: 'Claims Archive',
    ...common,
    records: 1_284_906,
    entities: 902_114,
    endpoint: cloud.apiUrl,
  });
  const nothing = { records: null, entities: null, endpoint: null };
  // An instance that is not deployed is not asked for its metrics, so its counts are null rather
  // than 0.
  expect(profiles[2]).toMatchObject({ ...common, ...nothing, deploymentState: 'CREATED' });

  // Attached ones are an administrator's; one that is both is the account's own.
  service.state.instances.find(({ id }) => id === 'claimsdb')!.access['u-ida'] = 'VIEWER';
  await signInAs('u-ida');
  // The role may arrive after the sign-in has resolved, and without it the attached instances
  // would be left out.
  await expect.poll(() => getAuthState().account?.role).toBeTruthy();
  expect(await listed()).toEqual([
    'Claims Archive: managed external',
    'Kestrel Claims: managed external attached',
    'nobodyhs: managed external attached',
    ...here,
  ]);
});

it('deletes no more than what is known here of a profile elsewhere', async () => {
  // The active profile goes, and no other takes its place although People is still there.
  expect(await ask('delete_profile', { id: own })).toMatchObject({ ok: true, activeProfile: null });
  expect(externalConnection.getState().status).toBe('idle');
  for (const id of ['claimsdb', 'kestrels']) {
    expect((await ask('delete_profile', { id })).note).toMatch(/^Detached/);
  }
  expect(persistence.listAttachedInstances()).toEqual(['nobodyhs']);
  // The loop above took away only the attachment. The account still has its own access to
  // claimsdb, so the instance is found again and the deletion refused.
  await expect(ask('delete_profile', { id: 'claimsdb' })).rejects.toThrow(
    '"Claims Archive" (tags: managed, external) is not run by this Amblet, which removes only what it runs. Delete it in the Brannick web app (app.brannick.example) instead.',
  );
  await expect(ask('delete_profile', { id: own })).rejects.toThrow(`Profile ${own} not found`);
});

it('changes of a cloud profile its name, and which of its fields mean what', async () => {
  await signInAs('u-priya');
  const update = (args: object) => ask('update_profile', { id: 'claimsdb', ...args });
  await expect(update({ name: 'Archive', note: 'n' })).rejects.toThrow('is not run by this Amblet, so it has no port');
  await expect(update({})).rejects.toThrow('Nothing to update');
  await expect(ask('update_profile', { id: 'unknown', name: 'Archive' })).rejects.toThrow(
    'No profile with id unknown.',
  );
  // The first refused call carried a valid name along with the note. That the old name is still
  // listed shows that a refusal leaves nothing half done.
  expect(await listed()).toContain('Claims Archive: managed external');

  await ask('activate_profile', { id: 'claimsdb' });
  const { profile, fieldRoles, goldenFields } = await update({
    name: 'Archive',
    fieldRoles: { source: 'data_source', recordedAt: null },
    goldenFields: { order: ['email'], labelCount: 1 },
  });
  expect(profile).toEqual({ id: 'claimsdb', name: 'Archive', tags: ['managed', 'external'], schema: 'custom' });
  // The null stays as "no such field" and is not filled in by detection.
  expect(fieldRoles.resolved).toEqual({ source: 'data_source', recordedAt: null });
  expect(goldenFields).toMatchObject({ labelCount: 1, order: expect.arrayContaining(['email']) });
  // With a labelCount of 1, the first field of the order, email, is the whole label.
  expect(await ask('get_schema')).toMatchObject({ name: 'Archive', labelFields: ['email'] });
  // What is left out is decided by itself again.
  expect((await update({ fieldRoles: {} })).fieldRoles.resolved).toMatchObject({ recordedAt: 'recorded_at' });
});
