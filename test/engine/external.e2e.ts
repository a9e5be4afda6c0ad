/*
 * Connects the app's handlers to two deployments, one in front of our engine and one with an older
 * schema, and takes them through connecting, importing, searching, screening and failing. Tests
 * steer the older one by its `faults` and read from its logged `authorizations` how often, and
 * with which token, it was asked. Both deployments live as long as the whole run, so records of
 * one test are still there in the next, and some tests count on them. `connectTo` makes a new
 * profile each time, and a new connection takes the place of the one before.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { provideDesktop } from '../../src/main/desktop.ts';
import { registerAllIpcHandlers } from '../../src/main/ipc/index.ts';
import { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { requireReadyConnection } from '../../src/main/services/connection.ts';
import { connectedEntityEngine } from '../../src/main/services/engine-access/entity-engine.ts';
import { deleteRecords, submitOne } from '../../src/main/services/engine-access/record-changes.ts';
import type { Shell } from '../../src/main/shell/shell.ts';
import { CLIENT, type Deployment, type Fault, NO_INTROSPECTION, WEB_PAGE } from '../deployments/deployment.ts';
import { startEngineDeployment } from '../deployments/engine-deployment.ts';
import { startOlderDeployment } from '../deployments/older-service.ts';
import { testKeyring } from '../test-keyring.ts';
import { bridgeCall } from './bridge-call.ts';

const registry = new HandlerRegistry();
const call = bridgeCall(registry);
const keyring = testKeyring();
const { clientId, clientSecret } = CLIENT;
const older = await startOlderDeployment();
let engine: RunningEngine;
/**
 * Set in `beforeAll`, which is later than the tables of `it.each` are built. Those therefore hold
 * functions that return a deployment.
 */
let ours: Deployment;

beforeAll(async () => {
  registerAllIpcHandlers(registry);
  provideDesktop({ secrets: keyring } as unknown as Shell);
  const dataDir = join(appDataDir, 'deployment');
  mkdirSync(dataDir);
  engine = await RunningEngine.start({ dataDir });
  ours = await startEngineDeployment(() => engine);
});
// Undone here and not at the end of a test, so that a failing test can't pass its fault on to the
// next. Token faults aren't covered: who sets one has to clear it.
afterEach(() => {
  older.faults.graphql = undefined;
  keyring.isOpen = true;
});
afterAll(async () => {
  older.close();
  ours.close();
  await engine.stop();
});

const draftOf = ({ apiUrl, tokenUrl }: Pick<Deployment, 'apiUrl' | 'tokenUrl'>, name = 'Elsewhere') => ({
  name,
  apiUrl,
  tokenUrl,
  clientId,
});

/** Ends with the connection to it, or with its failure. */
async function connectTo(deployment: Deployment, fieldRoles = {}): Promise<string> {
  const { id } = await call('external.unmanaged.create', { draft: draftOf(deployment), clientSecret, fieldRoles });
  // The id comes back even if the connection failed; whoever cares has to ask for the state.
  return id;
}

describe('a deployment that the user runs', () => {
  // Written without a time zone and expected back as 10:30 UTC.
  const time = { recordedAt: '2024-05-01 10:30' };
  it.each([
    {
      name: 'with our engine',
      deployment: () => ours,
      fieldRoles: {},
      person: { firstName: 'Rosa', lastName: 'Lombardi', dateOfBirth: '1.2.1980', ...time },
      search: { lastName: 'Lombardi' },
      counts: { searchFieldCount: 12, recordFieldCount: 16 },
    },
    {
      name: 'with an older schema',
      deployment: () => older,
      fieldRoles: { source: 'data_source' },
      person: {
        name: { given: 'Rosa', family: 'Lombardi' },
        born: '1.2.1980',
        newsletter: 'yes',
        visits: '2',
        ...time,
      },
      search: { name: { family: 'Lombardi' } },
      counts: { searchFieldCount: 8, recordFieldCount: 13 },
    },
  ])(
    '$name is tried, connected, filled, searched and reviewed',
    async ({ deployment, fieldRoles, person, search, counts }) => {
      const tested = await call('external.unmanaged.test', { ...draftOf(deployment()), clientSecret });
      expect(tested).toMatchObject({ ok: true, ...counts });
      const instanceId = await connectTo(deployment(), fieldRoles);
      expect(await call('external.getState')).toMatchObject({
        status: 'ready',
        instance: { instanceId, name: 'Elsewhere' },
      });

      // The three differ only in their ids, and the last has none, so they must end up as one
      // entity. The colon of the first is stored encoded, which is why it is looked up as "a%3A1".
      const records = [{ id: 'a:1', ...person }, { id: 'a2', ...person }, person];
      expect(await call('external.submit', { records, source: 'people', importId: 'i' })).toEqual({
        total: 3,
        added: 3,
        failed: 0,
      });
      // A submission is answered before its record has been linked to others, so the search has to
      // wait.
      await engine.assembled();
      const { entities, totalCount } = await call('external.search', { instanceId, params: search });
      expect(entities).toMatchObject([
        { records: [{ source: 'people' }, {}, { recordedAt: '2024-05-01T10:30:00.000Z' }] },
      ]);
      expect(totalCount).toBe(1);
      const entity = await call('external.entityByRecord', 'a%3A1');
      expect(entity).toEqual(await call('external.entity', entity.id));
      expect(entity.edges).not.toEqual([]);

      const { createReviewCase } = await call('external.review', { op: 'create', input: { entityID: entity.id } });
      expect((await call('external.review', { op: 'cases' })).reviewCases.cases).toMatchObject([
        { id: createReviewCase.case.id },
      ]);
    },
  );
});

async function startEngineHere(): Promise<void> {
  const { id } = await call('profiles.upsert', { name: 'Here', useCaseId: 'person' });
  expect(await call('runtime.activate', id)).toMatchObject({ status: 'ready', profileId: id });
}

it.each([
  ['a deployment', () => connectTo(ours)],
  ['the engine here', startEngineHere],
])('takes single records into %s, and removes them', async (_name, connectToIt) => {
  await connectToIt();
  // Fields come flat here. The dotted name has to arrive as a city inside an address, as the
  // entity below shows.
  const fields = { id: 'one:1', lastName: 'Okonkwo', 'address.city': 'Enugu' };
  expect(await submitOne(fields, 'agent')).toEqual({ recordId: 'one%3A1', recordsAdded: 1 });
  // Without an id the record is given one, which the answer returns. Without a source it gets the
  // default that is checked at the end.
  const { recordId } = await submitOne({ lastName: 'Petrov' });
  const entityOf = (id: string) => connectedEntityEngine(requireReadyConnection()).entityByRecord(id);
  await expect
    .poll(() => entityOf('one%3A1'))
    .toMatchObject({ records: [{ lastName: 'Okonkwo', address: { city: 'Enugu' }, source: 'agent' }] });

  expect(await deleteRecords(['one%3A1'])).toBe(true);
  await expect.poll(() => entityOf('one%3A1')).toBeNull();
  // The other record must survive the deletion.
  await expect.poll(() => entityOf(recordId)).toMatchObject({ records: [{ source: 'amblet' }] });
});

it('screens a file for longer than its token holds', async () => {
  await connectTo(older, { source: 'data_source' });
  // Only day before month makes sense of 31/01/1990, so 01/02/1980 in the same column is the first
  // of February and fits the "1.2.1980" stored earlier. The one match is the entity of three
  // records that the test of the older schema left behind.
  const people = ['Rosa,Lombardi,01/02/1980', ...Array.from({ length: 300 }, (_, at) => `Ben,Linden ${at},31/01/1990`)];
  const filePath = join(appDataDir, 'screened.csv');
  writeFileSync(filePath, ['given,family,born', ...people].join('\n'));
  const columnMapping = { given: 'name.given', family: 'name.family', born: 'born' };

  const { graphql } = older.authorizations;
  const before = graphql.length;
  const screening = call('batchSearch.start', { runId: 'r', filePath, columnMapping });
  // Polls each millisecond to catch the run in its middle; at the usual pace it could be over
  // before the tokens are revoked.
  await expect.poll(() => graphql.length, { interval: 1 }).toBeGreaterThan(before + 100);
  older.revokeTokens();
  const { metadata } = await screening;
  expect(metadata).toMatchObject({ outcome: 'complete', counts: { matched: 1, noHit: 300, error: 0 } });
  // One token before the revocation and one after it. Requests that fail side by side have to
  // share the renewed token and not each fetch their own.
  expect(new Set(graphql.slice(before)).size).toBe(2);
  const { rows } = await call('batchSearch.rows', { runId: 'r', offset: 0, limit: 1 });
  expect(rows).toMatchObject([
    { hits: [{ label: 'Rosa Lombardi', sources: ['people'], recordCount: 3, coherence: 'strong' }] },
  ]);
});

/** Ends when the deployment has been asked so many times more. */
async function askedAgain(deployment: Deployment, times: number): Promise<void> {
  // The log only grows, so the test waits for a length and needn't know which requests were made.
  const { graphql } = deployment.authorizations;
  const enough = graphql.length + times;
  await expect.poll(() => graphql.length, { interval: 1 }).toBeGreaterThanOrEqual(enough);
}

const linden = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `l${at}`, name: { given: 'Ben', family: `Linden ${at}` } }));

it('screens as fast as it may, and ends when something else is connected', async () => {
  const instanceId = await connectTo(older);
  const filePath = join(appDataDir, 'long.csv');
  // Enough rows that the run is still busy after all the waiting below.
  writeFileSync(filePath, ['given', ...Array.from({ length: 3000 }, (_, at) => `Ben ${at}`)].join('\n'));
  const screening = call('batchSearch.start', { runId: 'l', filePath, columnMapping: { given: 'name.given' } });
  await askedAgain(older, 50);
  // Being told to wait must slow the run down without costing rows: the requests are repeated, and
  // the error count is still 0 at the end.
  older.faults.graphql = { status: 429, body: '' };
  await askedAgain(older, 16);
  older.faults.graphql = undefined;
  await askedAgain(older, 50);

  // Starting the engine here ends the outside connection, and with it the screening, which reports
  // the change as its cause.
  await startEngineHere();
  expect(await call('external.getState')).toEqual({ status: 'idle' });
  expect((await screening).metadata).toMatchObject({
    profile: { profileId: instanceId },
    error: { code: 'connection-changed' },
    counts: { error: 0 },
  });
  // Otherwise the engine would still be running in the tests that follow.
  await call('runtime.deactivate');
});

it('brings an import to its instance, whatever takes its place meanwhile', async () => {
  const instanceId = await connectTo(older, { source: 'data_source' });
  const importing = call('external.submit', { instanceId, records: linden(300), importId: 'i' });
  await askedAgain(older, 50);
  // The import is already under way and has to keep to its first deployment. All 300 arrive there,
  // and the search that follows finds none of them in the new one.
  await connectTo(ours);
  expect(await importing).toEqual({ total: 300, added: 300, failed: 0 });
  expect(await call('external.search', { params: { lastName: 'Linden 299' } })).toMatchObject({ totalCount: 0 });
  // A request that was on its way as the connection changed.
  const late = [
    call('external.search', { instanceId, params: {} }),
    call('external.entity', 'e-l1', instanceId),
    call('external.submit', { instanceId, records: linden(1), importId: 'i' }),
  ];
  // Unlike the import that had begun before the change, requests that now name the former instance
  // are refused, so they can't reach the wrong deployment.
  for (const { status } of await Promise.allSettled(late)) expect(status).toBe('rejected');
});

it('sends nothing more to a deployment whose profile is deleted', async () => {
  const instanceId = await connectTo(older, { source: 'data_source' });
  const importing = call('external.submit', { instanceId, records: linden(1000), importId: 'i' });
  await askedAgain(older, 50);
  await call('external.unmanaged.remove', instanceId);
  const { added, ...rest } = await importing;
  // The deletion comes after some 50 requests, so far fewer than 1000 records may have been taken.
  expect(added).toBeLessThan(900);
  expect(rest).toMatchObject({ isCutOff: true, firstError: 'The profile "Elsewhere" was deleted.' });
});

it('ends an import once nobody answers, and has everything again after “Try Again”', async () => {
  const instanceId = await connectTo(older, { source: 'data_source' });
  const importing = call('external.submit', { instanceId, records: linden(1000), importId: 'i' });
  await askedAgain(older, 50);
  older.faults.graphql = { status: 502, type: 'text/html', body: '<h1>Bad Gateway</h1>' };
  const asked = older.authorizations.graphql.length;
  // Waits until the failure has been met repeatedly, so that the import is already trying again
  // when the clock jumps.
  await askedAgain(older, 16);
  // The real function is bound before it is replaced, or the mock would call itself without end.
  // Moving the clock on by two minutes uses up the import's patience at once.
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 2 * 60_000);
  const { added, failed, isCutOff, firstError } = await importing;
  // Each record is accounted for, either as added or as failed, also those that were never sent.
  expect([added + failed, isCutOff, firstError]).toEqual([1000, true, expect.stringContaining('502')]);
  clock.mockRestore();
  expect(failed).toBeGreaterThan(900);
  // More than 900 records failed with fewer than 100 requests, so the rest were given up without
  // being tried one by one.
  expect(older.authorizations.graphql.length - asked).toBeLessThan(100);
  // It stays connected, and its light follows the last call.
  expect(await call('external.getState')).toMatchObject({
    status: 'ready',
    error: { detail: expect.stringContaining('502') },
  });
  // Kept so that the same failure can be put back after one call has been let through. That call
  // clears the error while the connection stays as it is.
  const gone = older.faults.graphql;
  older.faults.graphql = undefined;
  await call('external.search', { instanceId, params: {} });
  expect(await call('external.getState')).not.toHaveProperty('error');
  older.faults.graphql = gone;

  // A failed attempt still names its instance, which is what a second attempt needs.
  expect(await call('external.connect', instanceId)).toMatchObject({ status: 'failed', instance: { instanceId } });
  older.faults.graphql = undefined;
  expect(await call('external.connect', instanceId)).toMatchObject({ status: 'ready', instance: { instanceId } });
});

it('holds nobody up who connects to something else while an address stays silent', async () => {
  older.faults.graphql = 'silence';
  const silent = connectTo(older);
  // Goes on only when the request has arrived, so that the attempt is really under way.
  await askedAgain(older, 1);
  expect(await call('external.getState')).toMatchObject({ status: 'connecting' });
  const instanceId = await connectTo(ours);
  older.faults.graphql = undefined;
  // The first attempt ends after the second has connected, and its late result must not replace
  // the newer connection.
  await silent;
  expect(await call('external.getState')).toMatchObject({ status: 'ready', instance: { instanceId } });
});

it('asks for the secret again before it goes to another host, and for the keyring while that is closed', async () => {
  const id = await connectTo(older);
  // Only the token address differs. The stored secret would go there, so neither trying nor saving
  // this draft may use it until it is entered again.
  const elsewhere = draftOf({ apiUrl: older.apiUrl, tokenUrl: ours.tokenUrl });
  expect(await call('external.unmanaged.test', { ...elsewhere, profileId: id })).toMatchObject({ code: 'no-secret' });
  await expect(call('external.unmanaged.update', { id, draft: elsewhere })).rejects.toThrow('entered again');
  expect(ours.authorizations.token).not.toContain(undefined);

  keyring.isOpen = false;
  // A closed keyring has an error code of its own, apart from a missing secret, and the same
  // profile connects once it is open.
  expect(await call('external.connect', id)).toMatchObject({ error: { code: 'keyring-closed' } });
  keyring.isOpen = true;
  expect(await call('external.connect', id)).toMatchObject({ status: 'ready' });
});

it('takes over what is changed of the connected profile, and forgets a removed one', async () => {
  const id = await connectTo(older);
  // Compared further down: a new name, field roles or golden fields must take effect without
  // another token being fetched.
  const tokens = older.authorizations.token.length;
  const draft = draftOf(older, 'Renamed');
  await call('external.unmanaged.update', { id, draft, fieldRoles: { source: 'data_source' } });
  await call('external.setGoldenFields', id, { order: ['email'], hidden: [], labelCount: 1 });
  const { instance, schema } = await call('external.getState');
  expect([instance.name, schema.record.labelFields]).toEqual(['Renamed', ['email']]);
  expect(schema.record.fields).toContainEqual(expect.objectContaining({ id: 'source', queryField: 'data_source' }));
  expect(await call('external.getFieldRoles', id)).toMatchObject({ resolved: { source: 'data_source' } });
  expect(older.authorizations.token).toHaveLength(tokens);

  // Without a token address and client the profile counts as one that needs no sign-in. The
  // deployment then refuses it, which shows as an error on the state.
  await call('external.unmanaged.update', { id, draft: { name: 'Open', apiUrl: older.apiUrl } });
  expect(await call('external.getState')).toMatchObject({
    instance: { noAuth: true },
    error: { code: 'unauthorized' },
  });
  // Something else is connected first, so the removal concerns a profile that isn't in use.
  await call('external.connect', await connectTo(ours));
  await call('external.unmanaged.remove', id);
  expect((await call('external.unmanaged.list')).map((profile: { id: string }) => profile.id)).not.toContain(id);
  // Connecting to an unknown id answers with a failed state and doesn't throw.
  expect(await call('external.connect', id)).toEqual({
    status: 'failed',
    error: { code: 'not-found', detail: `no unmanaged profile ${id}` },
  });
});

it('never shows the secret that a token endpoint repeats', async () => {
  // This is how Basic authentication sends the pair: both parts encoded, joined by a colon, then
  // in base64. The answer repeats the secret in this form, plain and encoded, and all three have
  // to be masked.
  const sent = btoa([clientId, clientSecret].map(encodeURIComponent).join(':'));
  const body = `Refused: Basic ${sent}, which is ${clientSecret} or ${encodeURIComponent(clientSecret)}`;
  older.faults.token = { status: 400, type: 'text/plain', body };
  const tested = await call('external.unmanaged.test', { ...draftOf(older), clientSecret });
  // Cleared before the expectation, since a failure there would leave the fault in place for later
  // tests.
  older.faults.token = undefined;
  expect(tested.detail).toBe('the token endpoint answered 400: Refused: Basic [secret], which is [secret] or [secret]');
});

// Each row changes the draft, the answer or neither of the other's parts, and names the code it
// must lead to. Where no detail is given, any text that isn't empty will do. The moved address
// carries a key in its query, and the pattern ends before it, so the message must leave the query
// out.
it.each<[string, string, { draft?: object; fault?: Fault; detail?: RegExp }]>([
  ['a wrong secret', 'bad-credentials', { draft: { clientSecret: 'wrong' } }],
  ['no secret', 'no-secret', { draft: { clientSecret: undefined } }],
  ['a closed port', 'unreachable', { draft: { apiUrl: 'http://127.0.0.1:1/graphql' } }],
  ['a web page', 'no-graphql', { fault: WEB_PAGE }],
  ['no introspection', 'no-introspection', { fault: NO_INTROSPECTION }],
  ['no records', 'no-schema', { fault: { status: 200, body: '{"data":{"searchParams":null}}' } }],
  ['a page that says to wait', 'busy', { fault: { ...WEB_PAGE, status: 429 } }],
  [
    'an address that has moved',
    'redirected',
    {
      fault: { status: 308, body: '', location: '/v2/graphql?key=secret' },
      detail: /^redirected to http:.*:\d+\/v2\/graphql$/,
    },
  ],
  ['no right to ask', 'unauthorized', { fault: { status: 403, body: '' } }],
])('says what is wrong with %s', async (_case, code, { draft, fault, detail = /./ }) => {
  older.faults.graphql = fault;
  // The changes of the row come last and so override the valid values, also where they set the
  // secret to undefined.
  const tested = await call('external.unmanaged.test', { ...draftOf(older), clientSecret, ...draft });
  expect(tested).toMatchObject({ ok: false, code, detail: expect.stringMatching(detail) });
});
