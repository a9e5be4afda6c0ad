/*
 * Runs the connection service against three local deployments and a local account service, and
 * checks which credentials reach which server and what survives sign-out, removal and restart. The
 * deployments record the authorization headers they receive, so the tests judge by what was really
 * sent. Connection state, persistence, the signed-in account and the servers are shared by all
 * tests, which therefore depend on their order: the last one expects to begin signed out, as the
 * one before it ends.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { recordTables } from '../../../test/account-service/record-tables.ts';
import { CLIENT, type Deployment } from '../../../test/deployments/deployment.ts';
import { startOlderDeployment } from '../../../test/deployments/older-service.ts';
import { freePort } from '../../../test/free-port.ts';
import { finishTasks } from '../quit.ts';
import { externalInstanceDir } from '../vandrel/profile-dirs.ts';

// Whose token goes where, with an account that is signed in all the time.

const [cloud, own, open] = await Promise.all([
  startOlderDeployment({ isOpen: true }),
  startOlderDeployment(),
  startOlderDeployment({ isOpen: true }),
]);
/**
 * The cloud instance id resolves to the first deployment, so whatever is sent for "claimsdb" shows
 * up in that server's records.
 */
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl },
});
afterAll(() => {
  for (const server of [cloud, own, open, service]) server.close();
});
/**
 * The services below are loaded with dynamic imports because static ones would be evaluated before
 * this setup has run.
 */
const { signInAs, signOut, getAccessToken } = await signInTo(service);
const { connectExternalInstance, disconnectAfterSignOut, restoreExternalConnection } = await import('./external.ts');
const { createUnmanagedProfile, removeUnmanagedProfile, updateUnmanagedProfile } = await import('./unmanaged.ts');
const { externalConnection } = await import('../external/external-connection.ts');
const { instanceGraphqlRaw } = await import('../external/transport.ts');
const { persistence } = await import('../persistence/index.ts');
disconnectAfterSignOut();

const { clientId, clientSecret } = CLIENT;
/**
 * Merges what both endpoints received. Repeated headers collapse into one entry, and a request
 * without the header leaves undefined in the set.
 */
const sentTo = ({ authorizations: { token, graphql } }: Deployment) => new Set([...token, ...graphql]);

it('gives the account’s token to its cloud instances alone', async () => {
  await signInAs('u-tomas');
  const accountToken = `Bearer ${await getAccessToken()}`;
  expect(await connectExternalInstance('claimsdb')).toMatchObject({ status: 'ready', instance: { origin: 'saas' } });
  // Equality, not containment: one request with any other header, or with none, would add an entry
  // and fail here.
  expect(sentTo(cloud)).toEqual(new Set([accountToken]));

  const withClient = { name: 'Own', apiUrl: own.apiUrl, tokenUrl: own.tokenUrl, clientId };
  const { id } = await createUnmanagedProfile({ draft: withClient, clientSecret });
  // Taken before the removal, so that the test still holds a target whose profile is gone.
  const { target } = externalConnection.connected(id);
  // Whoever still works with it when it is removed gets no other token in place of its own.
  await removeUnmanagedProfile(id);
  // With its token revoked, the target needs a new one, and the secret for that went with the
  // profile. The request has to fail instead of falling back on the account's token.
  own.revokeTokens();
  await expect(instanceGraphqlRaw(target, { query: '{ __typename }' })).rejects.toThrow('no client secret');
  expect([...sentTo(own)].filter((sent) => sent?.startsWith('Bearer'))).toHaveLength(1);
  expect(sentTo(own)).not.toContain(accountToken);

  await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  expect(externalConnection.getState().status).toBe('ready');
  // An empty set would not pass either: requests must have arrived, all without an authorization
  // header.
  expect(sentTo(open)).toEqual(new Set([undefined]));
});

it('follows a profile that is changed or removed while it is being connected', async () => {
  const { id } = await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  // Deliberately not awaited, so that the update below overlaps with the connecting. The new name
  // has to win over the one that the connection started with.
  const renamed = connectExternalInstance(id);
  await updateUnmanagedProfile({ id, draft: { name: 'Renamed', apiUrl: open.apiUrl } });
  await renamed;
  expect(externalConnection.getState()).toMatchObject({ status: 'ready', instance: { name: 'Renamed' } });

  const removed = connectExternalInstance(id);
  await removeUnmanagedProfile(id);
  await removed;
  expect(externalConnection.getState().status).not.toBe('ready');
  // The stored id has to go too, or the next start would try to restore a profile that no longer
  // exists.
  expect(persistence.getActiveExternalInstanceId()).toBeNull();
});

it('leaves no screening lists of a removed profile behind, however soon the program ends', async () => {
  const { id } = await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  const lists = join(externalInstanceDir(id), 'screening');
  mkdirSync(lists, { recursive: true });
  // Many files make the deletion long enough that it may still be going on when finishTasks is
  // called, which then has to wait for it.
  for (let list = 0; list < 500; list++) writeFileSync(join(lists, String(list)), '');
  await removeUnmanagedProfile(id);
  await finishTasks();
  expect(existsSync(externalInstanceDir(id))).toBe(false);
});

it('drops a cloud instance with the account, and never asks a second time for an account that it refused', async () => {
  await signInAs('u-tomas');
  const { id } = await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  await signOut();
  // The sign-out handler spares instances whose origin is "unmanaged", so this connection stays
  // although the account is gone.
  expect(externalConnection.getState()).toMatchObject({ status: 'ready', instance: { instanceId: id } });

  await signInAs('u-tomas');
  await connectExternalInstance('claimsdb');
  const { target } = externalConnection.connected();
  cloud.faults.graphql = { status: 401, body: '' };
  // Counted just before the request, so that exactly one more entry proves that the 401 was handed
  // back without a retry.
  const asked = cloud.authorizations.graphql.length;
  expect(await instanceGraphqlRaw(target, { query: '{ __typename }' })).toMatchObject({ status: 401 });
  expect(cloud.authorizations.graphql).toHaveLength(asked + 1);
  // The deployment is shared with the later tests, which need it to answer normally again.
  cloud.faults.graphql = undefined;
  await signOut();
  expect(externalConnection.getState()).toEqual({ status: 'idle' });
  expect(persistence.getActiveExternalInstanceId()).toBeNull();
});

it('lists the entities of the connected cloud instance, for as long as it is connected', async () => {
  const { id } = await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  // A deployment without dataset support reports this as a failed phase: status and run both
  // return it, nothing is thrown, and a page is simply empty.
  const unsupported = { instanceId: id, phase: 'failed', error: { code: 'unsupported' } };
  expect(externalConnection.datasetsStatus()).toMatchObject(unsupported);
  expect(await externalConnection.datasetsRun(true)).toMatchObject(unsupported);
  expect(await externalConnection.datasetsPage(0, 25, 'desc')).toMatchObject({ rows: [], totalCount: 0 });

  await signInAs('u-tomas');
  await connectExternalInstance('claimsdb');
  const records = [{ entityId: 'one', data: { data_source: 'crm' } }];
  service.analytics.tables.set(
    'claimsdb',
    recordTables(() => records),
  );
  await externalConnection.datasetsRun(false);
  // The run goes on after the call has returned, so the phase is polled.
  await expect.poll(() => externalConnection.datasetsStatus().phase).toBe('ready');
  expect((await externalConnection.datasetsPage(0, 25, 'desc')).rows).toMatchObject([{ entityId: 'one' }]);

  // Keeps the next query from finishing, so that the sign-out happens in the middle of a run.
  service.analytics.planNext(['RUNNING']);
  await externalConnection.datasetsRun(true);
  await expect.poll(() => externalConnection.datasetsStatus().phase).toBe('running');
  await signOut();
  expect(externalConnection.datasetsStatus()).toEqual({ instanceId: null, phase: 'idle', totalCount: null });
  await expect(externalConnection.datasetsRun(false)).rejects.toThrow('no external instance is connected');
});

it('connects at the start to what was connected last', async () => {
  const { id } = await createUnmanagedProfile({ draft: { name: 'Open', apiUrl: open.apiUrl } });
  await restoreExternalConnection();
  expect(externalConnection.getState()).toMatchObject({ status: 'ready', instance: { instanceId: id } });

  // Imitates a start by storing the id first and then restoring. Gives the status together with
  // the stored id, since a refused restore must also forget the id.
  const restored = async () => {
    persistence.setActiveExternalInstanceId('claimsdb');
    await restoreExternalConnection();
    return [externalConnection.getState().status, persistence.getActiveExternalInstanceId()];
  };
  expect(await restored()).toEqual(['idle', null]);
  await signInAs('u-tomas');
  expect(await restored()).toEqual(['ready', 'claimsdb']);
  // An attached instance is restored for admins only. The same account that got "ready" a moment
  // ago is now refused, because it is not one.
  persistence.addAttachedInstance('claimsdb');
  expect(await restored()).toEqual(['idle', null]);
});
