import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { startOlderDeployment } from '../../../test/deployments/older-service.ts';
import { freePort } from '../../../test/free-port.ts';
import { externalInstanceDir } from '../vandrel/profile-dirs.ts';

const cloud = await startOlderDeployment({ isOpen: true });
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl, priyalab: cloud.apiUrl },
});
afterAll(() => {
  for (const server of [cloud, service]) server.close();
});
const { signInAs, signOut } = await signInTo(service);
/**
 * Imported dynamically because static imports would be evaluated before the services above are up
 * and the sign-in is prepared.
 */
const { attachInstance, detachInstance, listAttachedInstances } = await import('./attached.ts');
const { externalConnection } = await import('../external/external-connection.ts');
const { persistence } = await import('../persistence/index.ts');

beforeEach(async () => {
  // Signing in comes first: detaching while signed out keeps an instance's data, which would leak
  // into the next test.
  await signInAs('u-ida');
  for (const id of persistence.listAttachedInstances()) await detachInstance(id);
});

// The last column is only the part of the listed row that matters. A failed connection still
// leaves the instance attached, so all three cases can be detached.
it.each([
  ['of another account', 'claimsdb', { status: 'ready', instance: { origin: 'attached' } }, { name: 'Claims Archive' }],
  ['that is not deployed', 'partners', { status: 'failed', error: { code: 'not-deployed' } }, { state: 'CREATED' }],
  [
    'that does not exist',
    'nobodyhs',
    { status: 'failed', error: { code: 'not-found', detail: 'no instance nobodyhs' } },
    { name: 'nobodyhs', unreadable: true },
  ],
])('attaches and detaches an instance %s', async (_case, id, state, row) => {
  // The spaces check that the id is trimmed before it is stored and returned.
  expect(await attachInstance(` ${id} `)).toMatchObject({ id, state });
  expect(await listAttachedInstances()).toEqual([expect.objectContaining({ id, attached: true, ...row })]);
  await expect(attachInstance(id)).rejects.toThrow(`instance ${id} is already attached`);

  const screening = join(externalInstanceDir(id), 'screening');
  // Something has to be there for its removal to be seen.
  mkdirSync(screening, { recursive: true });
  writeFileSync(join(screening, 'list'), '');
  await detachInstance(id);
  expect(existsSync(screening)).toBe(false);
  expect(externalConnection.getState()).toEqual({ status: 'idle' });
  expect(persistence.getActiveExternalInstanceId()).toBeNull();
  expect(await listAttachedInstances()).toEqual([]);
  await expect(detachInstance(id)).rejects.toThrow(`instance "${id}" is not attached`);
});

it('leaves its data to an instance that the account has without it', async () => {
  // This account has `priyalab` itself, so detaching drops only the entry and spares folder and
  // templates.
  await signInAs('u-priya');
  await attachInstance('priyalab');
  const screening = join(externalInstanceDir('priyalab'), 'screening');
  mkdirSync(screening, { recursive: true });
  const template = { id: 't', name: 'Ours', useCaseId: 'saas:priyalab', columnMapping: {} };
  persistence.saveTemplate(template);
  await detachInstance('priyalab');
  expect(persistence.listAttachedInstances()).toEqual([]);
  expect(existsSync(screening)).toBe(true);
  expect(persistence.listTemplates('saas:priyalab')).toMatchObject([template]);
});

it('keeps what is attached in sight: in their order, in the demo mode and without an account', async () => {
  persistence.setDemoModeState({ active: true, allowList: [] });
  for (const id of ['priyalab', 'claimsdb']) await attachInstance(id);
  expect(persistence.getDemoModeState().allowList).toEqual(['saas:priyalab', 'saas:claimsdb']);
  await detachInstance('priyalab');
  // `claimsdb` was attached last and holds the connection; detaching the other one must not end
  // it.
  expect(externalConnection.getState()).toMatchObject({ status: 'ready', instance: { instanceId: 'claimsdb' } });
  await attachInstance('priyalab');
  // Attached again, `priyalab` moves to the end of the list.
  expect((await listAttachedInstances()).map(({ name }) => name)).toEqual(['Claims Archive', 'Trials']);
  await signOut();
  // Signed out, the instances cannot be read, so their ids stand in for the names.
  expect(await listAttachedInstances()).toMatchObject([
    { name: 'claimsdb', unreadable: true },
    { name: 'priyalab', unreadable: true },
  ]);
});

it('refuses what is no id, and stores nothing', async () => {
  // A capital letter, one letter too few, and nothing at all: each is refused before an entry is
  // written.
  for (const id of ['Claimsdb', 'claimsd', ''])
    await expect(attachInstance(id)).rejects.toThrow('not a Vandrel instance id');
  expect(persistence.listAttachedInstances()).toEqual([]);
});
