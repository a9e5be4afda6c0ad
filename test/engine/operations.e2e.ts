/*
 * Drives the record operations end to end against an engine process, once for persons and once for
 * companies. Records go in by two ways, a plain HTTP query and the bulk connection of the
 * renderer, and are then read back by record, by entity and by search. After that the engine
 * process is killed and started again under the same profile id, which shows that answered records
 * outlive it. The steps build on each other: the entity read before the kill is the yardstick
 * after it, and the removals at the end need both records in place.
 */
import { once } from 'node:events';
import { afterAll, expect, it } from 'vitest';
import { createEntityStreamClient, httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId, recordByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { VandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { type BulkEngine, EngineGoneError, openBulkEngine } from '../../src/renderer/connection/bulk-engine.ts';
import {
  disassembleRecords,
  submitRecord,
  waitForAssemblyReady,
} from '../../src/renderer/connection/vandrel-graphql.ts';
import type { EntityEvent } from '../../src/shared/ipc-contracts/entity-events.ts';
import type { Profile } from '../../src/shared/ipc-contracts/profiles.ts';
import { toRecordInput, toSearchParams } from '../../src/shared/vandrel-adapters.ts';
import {
  DISASSEMBLE_MUTATION_STRING,
  ENTITY_EVENTS_SUBSCRIPTION,
  entityQuery,
  searchQuery,
  submitMutation,
} from '../../src/shared/vandrel-documents.ts';
import { runningEngines } from './running-engines.ts';

const runtime = new VandrelRuntime();
afterAll(() => runtime.shutdown());

/**
 * Activates a profile whose id depends on the use case alone, so a second call after the engine
 * died comes back to the same profile. Any state but ready is thrown as JSON, so the reason shows
 * in the test output.
 */
async function start(useCaseId: Profile['useCaseId']): Promise<string> {
  const state = await runtime.activate({ id: `operations-${useCaseId}`, name: useCaseId, useCaseId });
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  return state.endpointUrl;
}

/**
 * Closes the connection whether the job succeeds or fails. The close function is passed on without
 * its object, so it must not rely on `this`.
 */
async function asPage<Result>(url: string, job: (engine: BulkEngine) => Promise<Result>): Promise<Result> {
  const engine = openBulkEngine(url);
  return job(engine).finally(engine.close);
}

const samples = {
  person: { firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org', city: 'Ulm' },
  company: { companyName: 'Berg Bau GmbH', registrationNumber: 'HRB 1234', city: 'Ulm' },
};

it.each(['person', 'company'] as const)('submits, finds and removes records of a %s', async (useCaseId) => {
  const endpointUrl = await start(useCaseId);
  const events: EntityEvent[] = [];
  const client = createEntityStreamClient(endpointUrl);
  // Subscribed before the first record is submitted, or its events could be missed. An answer
  // without data adds nothing to the list.
  client.subscribe<{ entityEvents: EntityEvent }>(
    { query: ENTITY_EVENTS_SUBSCRIPTION },
    { next: ({ data }) => data && events.push(data.entityEvents), error: () => {}, complete: () => {} },
  );

  const sample = samples[useCaseId];
  // Records differ in their id alone, which is why 'a' and 'b' end up in one entity.
  const record = (id: string) => toRecordInput({ id, ...sample }, useCaseId);
  expect(
    await httpQueryCore(endpointUrl, submitMutation(useCaseId), { input: { records: [record('a')] } }),
  ).toMatchObject({
    submit: { recordsAdded: 1 },
  });
  await asPage(endpointUrl, async (engine) => {
    expect(await submitRecord(engine, useCaseId, record('b'))).toMatchObject({
      recordsAdded: 1,
      records: [{ id: 'b' }],
    });
    // What the engine refuses is its word on this record alone.
    await expect(submitRecord(engine, useCaseId, { ...record('c'), height: 1 })).rejects.toThrow(/height/);
    // Assembly goes on after a submit is answered, so the reads below have to wait for it. The
    // connection is still of use after the refused record.
    await waitForAssemblyReady(engine);
  });

  const entity = await entityByRecordId(endpointUrl, 'a');
  expect(entity?.recordIds).toEqual(['a', 'b']);
  expect(await recordByRecordId(endpointUrl, 'b', useCaseId)).toMatchObject({ id: 'b', address: { city: 'Ulm' } });
  expect(await httpQueryCore(endpointUrl, entityQuery('entity', useCaseId), { id: entity?.id })).toMatchObject({
    found: { entity: { id: entity?.id, duplicates: {} } },
  });
  // Records take the city as a flat field, the search wants it inside an address.
  const { city, ...fields } = sample;
  const input = { parameters: toSearchParams({ ...fields, address: { city } }, useCaseId), page: 1, pageSize: 5 };
  expect(await httpQueryCore(endpointUrl, searchQuery(useCaseId), { input })).toMatchObject({
    search: { totalCount: 1, entities: [{ id: entity?.id }] },
  });

  expect(events.flatMap(({ data }) => data.entities).map(({ id }) => id)).toContain(entity?.id);
  await client.dispose();

  // An engine that died holds what it had answered, under the same ids.
  const died = once(runtime, 'change');
  const orphaned = openBulkEngine(endpointUrl);
  await waitForAssemblyReady(orphaned);
  // SIGKILL can't be caught, so the engine gets no chance to save anything on its way out. The
  // listener for the change is already in place by then.
  process.kill(runningEngines()[0]!, 'SIGKILL');
  await died;
  // A connection opened before the kill has to fail with its own error type instead of waiting for
  // an answer.
  await expect(submitRecord(orphaned, useCaseId, record('d'))).rejects.toThrow(EngineGoneError);
  const restarted = await start(useCaseId);
  expect(await entityByRecordId(restarted, 'b')).toEqual(entity);

  // Each way removes one record: 'a' goes by the HTTP query, 'b' by the bulk connection. Lookups
  // of what is gone answer null and don't throw.
  expect(await httpQueryCore(restarted, DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: ['a'] } })).toEqual({
    disassemble: { triggered: true },
  });
  expect(await asPage(restarted, (engine) => disassembleRecords(engine, { recordIDs: ['b'] }))).toBe(true);
  expect([await entityByRecordId(restarted, 'a'), await recordByRecordId(restarted, 'b', useCaseId)]).toEqual([
    null,
    null,
  ]);
});
