import { once } from 'node:events';
import { Client, fetchExchange } from 'urql';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildEngine } from '../../engine/build.ts';
import { createEntityStreamClient, httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId, recordByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { VandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import {
  batchSubmitDocument,
  DISASSEMBLE_MUTATION,
  waitForAssemblyReady,
} from '../../src/renderer/lib/vandrel-graphql.ts';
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
beforeAll(buildEngine);
afterAll(() => runtime.shutdown());

async function start(useCaseId: Profile['useCaseId']): Promise<string> {
  const state = await runtime.activate({ id: `operations-${useCaseId}`, name: useCaseId, useCaseId });
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  return state.endpointUrl;
}

const pageClient = (url: string) => new Client({ url, exchanges: [fetchExchange], preferGetMethod: false });

const samples = {
  person: { firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org', city: 'Ulm' },
  company: { companyName: 'Berg Bau GmbH', registrationNumber: 'HRB 1234', city: 'Ulm' },
};

it.each(['person', 'company'] as const)('submits, finds and removes records of a %s', async (useCaseId) => {
  const endpointUrl = await start(useCaseId);
  const events: EntityEvent[] = [];
  const client = createEntityStreamClient(endpointUrl);
  client.subscribe<{ entityEvents: EntityEvent }>(
    { query: ENTITY_EVENTS_SUBSCRIPTION },
    { next: ({ data }) => data && events.push(data.entityEvents), error: () => {}, complete: () => {} },
  );

  const sample = samples[useCaseId];
  const submission = (id: string) => ({ input: { records: [toRecordInput({ id, ...sample }, useCaseId)] } }) as const;
  expect(await httpQueryCore(endpointUrl, submitMutation(useCaseId), submission('a'))).toMatchObject({
    submit: { recordsAdded: 1 },
  });
  const page = pageClient(endpointUrl);
  const submitted = await page.mutation(batchSubmitDocument(useCaseId), submission('b'));
  expect(submitted.data?.submit).toMatchObject({ recordsAdded: 1, records: [{ id: 'b' }] });
  await waitForAssemblyReady(page);

  const entity = await entityByRecordId(endpointUrl, 'a');
  expect(entity?.recordIds).toEqual(['a', 'b']);
  expect(await recordByRecordId(endpointUrl, 'b', useCaseId)).toMatchObject({ id: 'b', address: { city: 'Ulm' } });
  expect(await httpQueryCore(endpointUrl, entityQuery(useCaseId), { id: entity?.id })).toMatchObject({
    entity: { entity: { id: entity?.id, duplicates: {} } },
  });
  const { city, ...fields } = sample;
  const input = { parameters: toSearchParams({ ...fields, address: { city } }, useCaseId), page: 1, pageSize: 5 };
  expect(await httpQueryCore(endpointUrl, searchQuery(useCaseId), { input })).toMatchObject({
    search: { totalCount: 1, entities: [{ id: entity?.id }] },
  });

  expect(events.flatMap(({ data }) => data.entities).map(({ id }) => id)).toContain(entity?.id);
  await client.dispose();

  // An engine that died holds what it had answered, under the same ids.
  const died = once(runtime, 'change');
  process.kill(runningEngines()[0]!, 'SIGKILL');
  await died;
  const restarted = await start(useCaseId);
  expect(await entityByRecordId(restarted, 'b')).toEqual(entity);

  const removal = (id: string) => ({ input: { recordIDs: [id] } });
  expect(await httpQueryCore(restarted, DISASSEMBLE_MUTATION_STRING, removal('a'))).toEqual({
    disassemble: { triggered: true },
  });
  const removed = await pageClient(restarted).mutation(DISASSEMBLE_MUTATION, removal('b'));
  expect(removed.data?.disassemble.triggered).toBe(true);
  expect([await entityByRecordId(restarted, 'a'), await recordByRecordId(restarted, 'b', useCaseId)]).toEqual([
    null,
    null,
  ]);
});
