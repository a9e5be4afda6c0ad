/*
 * Calls the agent's tools on a running agent server, with two profiles: People, whose engine runs
 * here, and Elsewhere, which reaches a second engine through an open deployment. The tests share
 * their state and must run in order. The first needs nothing to be active, the next fills both
 * profiles and leaves Elsewhere active, and the later ones build on that. The last one reads the
 * record that the second test has left in People.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { externalConnection } from '../../src/main/external/external-connection.ts';
import { persistence } from '../../src/main/persistence/index.ts';
import { activateProfile, deactivateEngine, upsertProfile } from '../../src/main/services/profiles.ts';
import { createUnmanagedProfile } from '../../src/main/services/unmanaged.ts';
import { entityStream } from '../../src/main/vandrel/entity-stream.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { Agent, startAgentServer } from '../agent.ts';
import type { Deployment } from '../deployments/deployment.ts';
import { startEngineDeployment } from '../deployments/engine-deployment.ts';
import { PATIENCE_MS } from '../patience.ts';

let agent: Agent;
let engine: RunningEngine;
let deployment: Deployment;
let people: string;
let elsewhere: string;

/**
 * Rejects with the tool's text when the tool refuses, which the tests below match. Tools that
 * answer more than one text are called through `agent.call` instead.
 */
const ask = (tool: string, args?: object) => agent.json(`vandrel_amblet_${tool}`, { ...args });

// Only `Date` is faked: timers stay real, so polling and waiting go on as usual.
beforeAll(async () => {
  // What comes without an import is filed by its day, which must not end in the middle of a test.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 12) });
  entityStream.start();
  const dataDir = join(appDataDir, 'deployment');
  mkdirSync(dataDir);
  engine = await RunningEngine.start({ dataDir });
  deployment = await startEngineDeployment(() => engine, { isOpen: true });
  // Disabled for searches alone, so that the first test can tell the three rule sets apart.
  people = upsertProfile({ name: 'People', useCaseId: 'person', disabledRules: { search: ['EMAIL'] } }).id;
  const draft = { name: 'Elsewhere', apiUrl: deployment.apiUrl };
  elsewhere = (await createUnmanagedProfile({ draft })).id;
  // The first test expects no active profile and the status idle, so both the connection to the
  // deployment and the engine here are ended once the profiles exist.
  externalConnection.disconnect();
  await deactivateEngine();
  agent = await Agent.connect(await startAgentServer());
});
afterAll(async () => {
  // From the outside in: first the agent, then the deployment, then the engine it forwards to.
  await agent.endSession();
  deployment.close();
  await engine.stop();
  await vandrelRuntime.shutdown();
  await entityStream.stop();
});

/**
 * The made-up ids do no harm: without an active profile each of these is refused before its
 * arguments matter. That goes for the two that write as well.
 */
const READERS = [
  ['search', { params: {} }],
  ['get_entity', { entityId: 'e' }],
  ['get_entity_by_record', { recordId: 'r' }],
  ['golden_record', { entityId: 'e' }],
  ['submit_record', { record: { lastName: 'Moss' } }],
  ['delete_records', { recordIds: ['r'] }],
] as const;

it('tells what to do while nothing is active', async () => {
  expect(await ask('engine_status')).toMatchObject({ profileId: null, tags: [], status: 'idle', ready: false });
  for (const [tool, args] of READERS) await expect(ask(tool, args)).rejects.toThrow('Activate one with');
  // These two also answer for a profile that is named and not active, so their refusal gives
  // another hint.
  for (const tool of ['get_schema', 'get_rules']) await expect(ask(tool)).rejects.toThrow('Create one with');
  await expect(ask('activate_profile', { id: 'abcdefgh' })).rejects.toThrow('No profile with id abcdefgh.');

  // The schema of a profile here is known without its engine, hence `ready: false`. For a
  // deployment's profile the tool refuses.
  expect(await ask('get_schema', { profileId: people })).toMatchObject({ name: 'People', ready: false });
  await expect(ask('get_schema', { profileId: elsewhere })).rejects.toThrow('is not one this Amblet runs');
  const { ruleSets } = await ask('get_rules', { profileId: people });
  // Leaves of each rule set its role and whether EMAIL is on, such as `['search', false]`.
  const email = ruleSets.map(({ role, rules }: { role: string; rules: { id: string; enabled: boolean }[] }) => [
    role,
    rules.find(({ id }) => id === 'EMAIL')?.enabled,
  ]);
  expect(email).toEqual([
    ['match', true],
    ['search', false],
    ['related', true],
  ]);
  // An unknown profile has no batches; that is no error.
  expect(await ask('list_batches', { profileId: 'unknown' })).toEqual([]);
});

// The ids are functions because this table is read before `beforeAll` has created the profiles.
it.each([
  ['an engine here', () => people, ['local']],
  ['a deployment', () => elsewhere, ['external', 'no-auth']],
])('works with the data of %s', async (_name, id, tags) => {
  expect(await ask('activate_profile', { id: id() })).toMatchObject({ profileId: id(), tags, status: 'ready' });
  const { fields, capabilities } = await ask('get_schema');
  expect(fields).toContainEqual(expect.objectContaining({ id: 'address.city', searchable: true, normalized: true }));
  expect(capabilities).toMatchObject({ paging: true, hits: true });

  // In lower case on purpose: the golden record shows "Ada", while the raw one keeps "ada" as it
  // was submitted.
  const moss = { firstName: 'ada', lastName: 'moss', email: 'ada@example.org' };
  const first = await ask('submit_record', { record: { ...moss, 'address.city': 'Bonn' }, source: 'crm' });
  // Same name and email as the first, so the two become one entity. Without a `source` it is filed
  // under "amblet", which the golden record lists beside "crm".
  const second = await ask('submit_record', { record: { ...moss, id: 'm2' } });
  const [a, b] = [first.recordId, second.recordId];
  // A number as id and a text in place of the address object: the refusal has to name the field.
  for (const unreadable of [{ id: 7 }, { address: 'Bonn' }]) {
    const [field] = Object.keys(unreadable);
    await expect(ask('submit_record', { record: { ...moss, ...unreadable } })).rejects.toThrow(field);
  }
  // The engine joins records some time after they were submitted, so this waits until both are in
  // one entity. What follows relies on it.
  await expect.poll(() => ask('get_entity_by_record', { recordId: a })).toMatchObject({ recordCount: 2 });
  const { entities, totalCount } = await ask('search', { params: { lastName: 'Moss', 'address.city': 'Bonn' } });
  // Entities are counted, not records: two records, one entity.
  expect(totalCount).toBe(1);
  expect(entities).toMatchObject([{ label: expect.stringMatching(/^Ada Moss/), recordCount: 2, hits: {} }]);
  const entityId = entities[0].id;
  expect((await ask('get_entity', { entityId })).edges).not.toEqual([]);
  expect(await ask('golden_record', { entityId })).toMatchObject({
    goldenRecord: { firstName: 'Ada', address: { city: expect.stringMatching(/bonn/i) }, sources: ['crm', 'amblet'] },
    rawGoldenRecord: { firstName: 'ada' },
  });

  await expect(ask('delete_records', { recordIds: ['unknown'] })).rejects.toThrow('Nothing was deleted');
  // One id that exists and one that doesn't. Unlike the call before, which had nothing to delete,
  // this one goes through, and a second text names the id that no entity had.
  const recordIds = [b, 'garbled'];
  const { texts } = await agent.call('vandrel_amblet_delete_records', { recordIds });
  expect(JSON.parse(texts[0]!)).toEqual({ triggered: true, deletedRecordIds: recordIds });
  expect(texts[1]).toMatch(/^No entity had garbled:/);
  // Not polled: once the deletion is answered, the record must be gone.
  await expect(ask('get_entity_by_record', { recordId: b })).rejects.toThrow('does not resolve to an entity');
  await expect(ask('get_entity', { entityId: 'unknown' })).rejects.toThrow('Entity unknown not found');
});

it('tells an agent that its profile is not the active one, as another was activated meanwhile', async () => {
  // The expectation is attached now and awaited at the end, as the refusal may come during the
  // steps between and would otherwise be an unhandled rejection.
  const refused = expect(ask('activate_profile', { id: people })).rejects.toThrow('has activated "Elsewhere"');
  // People is stored as active before its activation has answered. The short interval catches that
  // moment, so the next activation overtakes the first.
  await vi.waitUntil(() => persistence.getActiveProfileId() === people, { interval: 1, timeout: PATIENCE_MS });
  expect(await ask('activate_profile', { id: elsewhere })).toMatchObject({ profileId: elsewhere, ready: true });
  await refused;
});

it('changes nothing for an agent that has not heard of the profile that the user has activated', async () => {
  // The agent works with Elsewhere here, and the record exists there.
  const { recordId } = await ask('submit_record', { record: { lastName: 'Moss', id: '1001' } });
  // Through the service, as the app does it, so no tool call tells the agent.
  await activateProfile(people);
  await ask('search', { params: { lastName: 'Moss' } }); // it isn't told of whom
  const remove = () => ask('delete_records', { recordIds: [recordId] });
  // Refused twice: having been refused once doesn't let the next try through. Once the agent has
  // activated Elsewhere again, the same call deletes the record.
  await expect(remove()).rejects.toThrow('"People"');
  await expect(remove()).rejects.toThrow('Nothing was deleted');
  await ask('activate_profile', { id: elsewhere });
  expect(await remove()).toMatchObject({ triggered: true });
});

it('reads the imports of profiles here, and none while a deployment is connected', async () => {
  await expect(ask('list_batches', { profileId: people })).rejects.toThrow('"Elsewhere" (tags: external, no-auth)');
  await ask('activate_profile', { id: people });
  const list = () => ask('list_batches', { profileId: people });
  // Of the two records submitted to People one was deleted, so one is left. Both fell on the same
  // faked day and thus into one batch.
  await expect.poll(list).toMatchObject([{ kind: 'direct', currentRecords: 1 }]);
  const [direct] = await list();
  const detail = await ask('batch_detail', { profileId: people, batchId: direct.id });
  expect(detail).toMatchObject({ entry: { kind: 'direct' }, records: [{ lastName: 'moss' }], entities: [{}] });
  expect(Object.values(detail.entitySizes)).toEqual([1]);

  // A copy of the batch with a larger count and no records of its own: the stored count alone is
  // enough for the refusal, which points to the export.
  persistence.saveBatch({ ...direct, id: 'large', totalRecords: 10_001, currentRecords: 10_001 });
  const large = ask('batch_detail', { profileId: people, batchId: 'large' });
  await expect(large).rejects.toThrow('vandrel_amblet_export_records');
});
