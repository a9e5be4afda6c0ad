/*
 * Syncs the configuration of an instance from a local account service and checks that three places
 * agree: what the fetch returns, the files in the instance's folder, and the state of the
 * connection. A test changes what the service hands out through `service.configs`, fetches again
 * and compares. Nothing here clears that folder between tests, so those that need a good copy
 * store one first.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { startOlderDeployment } from '../../../test/deployments/older-service.ts';
import { freePort } from '../../../test/free-port.ts';
import { externalInstanceDir } from '../vandrel/profile-dirs.ts';

/**
 * Has to be up before the account service starts, which is given its address.
 */
const cloud = await startOlderDeployment({ isOpen: true });
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl },
});
afterAll(() => {
  for (const server of [cloud, service]) server.close();
});
const { signInAs } = await signInTo(service);
/**
 * Loaded once `signInTo` is done: static imports would be evaluated before either server above had
 * started.
 */
const { fetchInstanceConfig, readConfigSync } = await import('./config-sync.ts');
const { externalConnection } = await import('./external-connection.ts');
const { resyncInstanceConfigs } = await import('../services/external.ts');
const { getExternalFieldRoles } = await import('../services/external-mapping.ts');
const { loadExternalRuleGroups } = await import('../vandrel/profile-rules.ts');

const stored = (file: string) => join(externalInstanceDir('claimsdb'), file);
const RULES = JSON.stringify({
  rules: [{ id: 'R1', description: 'Same name' }, { id: 'R2' }],
  ruleSets: [{ id: 'link', ruleIDs: ['R1', 'R2'] }],
  mutationRuleSetGroups: { default: { linkRuleSetID: 'link' } },
  searchRuleSetIDs: { default: 'link' },
});
const NAMED = [{ id: 'R1', description: 'Same name' }, { id: 'R2' }];

// `externalConnection` is one object for the whole file. Without the disconnect, a test would
// begin with the state that the one before it left.
beforeEach(async () => {
  await signInAs('u-tomas');
  externalConnection.disconnect();
  service.configs.set('claimsdb', { rules: RULES });
});

it.each([
  ['the deployed one', { deployed: 7, latest: 9 }, { version: 7, versionKind: 'deployed' }],
  ['else the newest draft', { latest: 9 }, { version: 9, versionKind: 'latest' }],
  ['the only one of an instance without versions', null, { version: null, versionKind: 'latest' }],
])('reads %s', async (_case, versions, read) => {
  service.configs.set('claimsdb', { rules: RULES, versions });
  const { sync } = await fetchInstanceConfig('claimsdb');
  expect(sync).toMatchObject({ rules: read, schema: read });
  expect(await readConfigSync('claimsdb')).toEqual(sync);
  // Earlier cases have sent this query too, hence the last one. The query for the versions has
  // another name and doesn't match.
  const asked = service.requests.findLast(({ body }) => body.includes('AmbletInstanceConfig'));
  const { version } = read;
  // Without a version the variable is left out of the request, not sent as null.
  expect(JSON.parse(asked!.body).variables).toEqual({ id: 'claimsdb', ...(version !== null && { version }) });
});

// None of the three gets through `deriveRuleInfo`, which runs before the file is written. The
// third is an object and so passes the first check there; it has to fail further in.
it.each([
  ['a page in place of them', '<html>'],
  ['no object', 'null'],
  ['another form', '{"rules":[null]}'],
])('keeps the last good rules when what comes is %s', async (_case, rules) => {
  const { sync: before } = await fetchInstanceConfig('claimsdb');
  service.configs.set('claimsdb', { rules, schema: 'type Record { id: ID }' });
  const { sync } = await fetchInstanceConfig('claimsdb');
  // The note on the rules keeps its old time, while that on the schema moves on: one half that
  // fails doesn't hold up the other.
  expect(sync.rules).toEqual(before.rules);
  expect(sync.schema!.syncedAt).toBeGreaterThan(before.schema!.syncedAt);
  expect([readFileSync(stored('rule-config.json'), 'utf8'), readFileSync(stored('schema.graphql'), 'utf8')]).toEqual([
    RULES,
    'type Record { id: ID }',
  ]);
});

it('names the rules of an instance at once, also when its configuration can’t be read any more', async () => {
  await resyncInstanceConfigs('claimsdb');
  // From here on neither half can be downloaded, so the names seen after connecting must come from
  // the stored copy.
  service.configs.set('claimsdb', { rules: null, schema: null });
  const connected = await externalConnection.connect('claimsdb');
  expect(connected).toMatchObject({ status: 'ready' });
  // The names may arrive after `connect` has resolved, hence the polling. The empty object for
  // `rules` matches whatever was noted, as long as there is a note.
  await expect.poll(() => externalConnection.getState()).toMatchObject({ rules: NAMED, configSync: { rules: {} } });
  expect(await loadExternalRuleGroups('claimsdb')).toContainEqual({ role: 'match', rules: NAMED });

  // Whoever asks for it is told that it failed.
  await expect(resyncInstanceConfigs('claimsdb')).rejects.toThrow('download failed with HTTP 403');
  expect(externalConnection.getState()).toMatchObject({ rules: NAMED });
  service.configs.set('claimsdb', { rules: '{"rules":[{"id":"R3"}]}' });
  await resyncInstanceConfigs('claimsdb');
  // Read without polling: the connection must know the new rules by the time the resync resolves.
  expect(externalConnection.getState().rules).toEqual([{ id: 'R3' }]);
});

it('takes damaged notes of what was stored for none', async () => {
  await fetchInstanceConfig('claimsdb');
  // A half can't do without `syncedAt`, so the note on the rules is dropped. That on the schema
  // stays, with 'seven' read as null and 'newest' as 'latest'.
  const schema = { syncedAt: 5, version: 'seven', versionKind: 'newest' };
  writeFileSync(stored('config-sync.json'), JSON.stringify({ rules: { version: 7 }, schema }));
  expect(await readConfigSync('claimsdb')).toEqual({ schema: { syncedAt: 5, version: null, versionKind: 'latest' } });
  writeFileSync(stored('config-sync.json'), '{');
  expect(await readConfigSync('claimsdb')).toEqual({});
  // The path is built inside the `try` of `readConfigSync`, so a refused id and a file that
  // doesn't exist end alike.
  expect(await readConfigSync('../claimsdb')).toEqual({});
});

it('knows the fields of an instance that isn’t deployed by its configuration', async () => {
  await signInAs('u-priya');
  expect(await getExternalFieldRoles('partners')).toMatchObject({
    origin: 'schema-file',
    candidates: expect.arrayContaining([{ name: 'data_source', type: 'text' }]),
  });
});
