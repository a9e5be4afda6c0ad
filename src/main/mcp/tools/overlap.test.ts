/*
 * Tests the overlap and page options tools from the agent's side, against an account service and a
 * deployment started for the run. The first two tests read local profiles whose batches are
 * written in beforeAll; the other two activate instances whose analytics tables hold the records
 * below. Agent, services and stored profiles are shared, so the tests depend on their order: the
 * first needs that no profile is active yet, and the last returns to an instance that the third
 * has set up.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startAccountService } from '../../../../test/account-service/account-service.ts';
import { signInTo } from '../../../../test/account-service/main-process.ts';
import { recordTables, type StoredRecord } from '../../../../test/account-service/record-tables.ts';
import { startOlderDeployment } from '../../../../test/deployments/older-service.ts';
import { freePort } from '../../../../test/free-port.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';

// How datasets overlap, and which of them the pages can be steered to: files that were imported here, or the sources of
// an instance's records.

const cloud = await startOlderDeployment({ isOpen: true });
/**
 * One deployment answers for both instances. Their analytics tables are set under their own ids,
 * each in the test that needs it.
 */
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl, priyalab: cloud.apiUrl },
});
const { signInAs } = await signInTo(service);
/**
 * Static imports would be evaluated before the awaits above. These modules are therefore loaded
 * dynamically, once the service runs and signInTo has finished.
 */
const { Agent, startAgentServer } = await import('../../../../test/agent.ts');
const { persistence } = await import('../../persistence/index.ts');
const { createUnmanagedProfile } = await import('../../services/unmanaged.ts');
const { writeReconciled } = await import('../../vandrel/datasets/batch-files.ts');

const agent = await Agent.connect(await startAgentServer());
const ask = (tool: string, args?: object) => agent.json(`vandrel_amblet_${tool}`, { ...args });
const overlap = (args?: object) => ask('dataset_overlap', args);
const options = (page: string, args?: object) => ask('get_page_options', { page, ...args });

/**
 * Makes one record per source, all of the same entity. A source given twice means two records from
 * it, and null a record that names no source.
 */
const entity = (entityId: string, ...sources: (string | null)[]): StoredRecord[] =>
  sources.map((source) => ({ entityId, data: { data_source: source } }));
/**
 * Seven records of four entities. Entity two has two records from shop, which sets record counts
 * apart from entity counts; four has no source. The source __proto__ must be counted like any
 * other name, which a plain object used as a map would not do.
 */
const records = [
  ...entity('one', 'crm', '__proto__'),
  ...entity('two', 'crm', 'shop', 'shop'),
  ...entity('three', 'web'),
  ...entity('four', null),
];

beforeAll(async () => {
  await signInAs('u-priya');
  persistence.saveProfiles([
    { id: 'people', name: 'People', useCaseId: 'person' },
    { id: 'firms', name: 'Firms', useCaseId: 'company' },
  ]);
  // The three batches share a total of 3 and differ in what is left of them: a has 2 records, gone
  // has none, and b carries no current count.
  const dataset = { profileId: 'people', useCaseId: 'person', totalRecords: 3 };
  persistence.saveBatch({ ...dataset, id: 'a', fileName: 'a.csv', currentRecords: 2 } as BatchHistoryEntry);
  persistence.saveBatch({ ...dataset, id: 'b', fileName: '' } as BatchHistoryEntry);
  persistence.saveBatch({ ...dataset, id: 'gone', fileName: 'gone.csv', currentRecords: 0 } as BatchHistoryEntry);
  // Pairs of record id and entity id. E1 is in both files, E2 just in a and E3 just in b, which
  // makes three entities, one of them shared. In b, two records fall to E1, so its 3 records make
  // 2 entities.
  await writeReconciled('people', 'a', [
    ['a0', 'E1'],
    ['a1', 'E2'],
  ]);
  await writeReconciled('people', 'b', [
    ['b0', 'E1'],
    ['b1', 'E1'],
    ['b2', 'E3'],
  ]);
});
afterAll(async () => {
  // The agent's session ends while the servers behind it are still up.
  await agent.endSession();
  for (const server of [cloud, service]) server.close();
});

it('compares the imported files of a profile without its engine', async () => {
  // Holds only as long as nothing has been activated, so these calls come before any test that
  // sets an active profile.
  await expect(overlap()).rejects.toThrow('No profile is active. Pass profileId, or activate one first.');
  await expect(options('search')).rejects.toThrow('No active profile.');
  await expect(options('search', { profileId: 'claimsdb' })).rejects.toThrow('is not one this Amblet runs');
  // Each entity counts in one intersection, the one of exactly the files it occurs in: E1 under a
  // and b, E3 under b, E2 under a. The three counts thus add up to totalEntities. The datasets are
  // expected in the reverse of the order they were saved in.
  expect(await overlap({ profileId: 'people' })).toEqual({
    profileId: 'people',
    name: 'People',
    tags: ['local'],
    schema: 'person',
    ready: false,
    datasetCount: 3,
    totalEntities: 3,
    sharedEntities: 1,
    datasets: [
      { id: 'gone', name: 'gone.csv', entityCount: 0, recordCount: 0 },
      { id: 'b', name: 'b', entityCount: 2, recordCount: 3 },
      { id: 'a', name: 'a.csv', entityCount: 2, recordCount: 2 },
    ],
    intersections: [
      { datasetIds: ['a', 'b'], datasetNames: ['a.csv', 'b'], entityCount: 1 },
      { datasetIds: ['b'], datasetNames: ['b'], entityCount: 1 },
      { datasetIds: ['a'], datasetNames: ['a.csv'], entityCount: 1 },
    ],
    truncated: false,
  });
  // A profile without imports gets an answer with zeros, not an error.
  expect(await overlap({ profileId: 'firms' })).toMatchObject({ datasetCount: 0, totalEntities: 0, intersections: [] });
});

it('tells what the pages of a profile take', async () => {
  // With firms active, the call for people shows that a given profileId wins. The calls further
  // down leave it out and get firms.
  persistence.setActiveProfileId('firms');
  const { dataColumns, ...datasets } = await options('datasets', { profileId: 'people' });
  // Compares the whole answer, so a `ready` in it would fail the test: for a local profile the
  // options leave it out.
  expect(datasets).toEqual({
    profileId: 'people',
    name: 'People',
    tags: ['local'],
    schema: 'person',
    page: 'datasets',
    overlapModes: ['venn', 'upset'],
    entitiesColumns: expect.arrayContaining(['composition', 'golden.email']),
    entitiesSortKeys: expect.arrayContaining(['risk', 'golden.email']),
    datasets: [
      { id: 'gone', name: 'gone.csv' },
      { id: 'b', name: '' },
      { id: 'a', name: 'a.csv' },
    ],
  });
  expect(dataColumns).toContainEqual({ key: 'golden.email', fieldId: 'email', label: 'Email' });

  const search = await options('search');
  expect(search).toMatchObject({ profileId: 'firms', resultColumns: expect.arrayContaining(['golden.companyName']) });
  expect(search.searchFields).toContainEqual({ id: 'companyName', label: 'Company Name', type: 'text' });
  expect(search.searchFields).not.toContainEqual(expect.objectContaining({ id: 'recordedAt' }));
  const { recordColumns, attributeIds, diagrams } = await options('entity');
  expect(recordColumns).toEqual(expect.arrayContaining(['_id', '_source', 'normalized.companyName']));
  expect(attributeIds).not.toContain('sourceID');
  expect(diagrams).toContainEqual({ mode: 'timeline', attributes: ['groupBy'] });
  const batch = (await options('batch')).recordColumns;
  expect(batch.slice(0, 4)).toEqual(['_entity', '_count', '_id', '_source']);
  expect(batch).not.toContain('normalized.companyName');
  expect((await options('review')).verdictShape.verdict).toEqual(['keep', 'reject', 'undecided']);
});

it('compares the sources of an instance, as soon as its entities are listed', async () => {
  await ask('activate_profile', { id: 'claimsdb' });
  // The refusals come one after the other: first there is no table to query, then a table but no
  // field that tells the source. Each step below removes one obstacle.
  await expect(overlap()).rejects.toThrow('does not have analytics enabled');
  service.analytics.tables.set(
    'claimsdb',
    recordTables(() => records),
  );
  // Without a field for it, no source is known.
  await expect(overlap()).rejects.toThrow('has no source field mapped');
  await ask('update_profile', { id: 'claimsdb', fieldRoles: { source: 'data_source' } });
  // The source field is known by now, but no overlap has been asked for, so the list is empty and
  // the call doesn't wait for one.
  expect((await options('datasets')).datasets).toEqual([]);
  // The source can be grouped by, yet isn't offered as a search field.
  expect((await options('entity')).attributeIds).toContain('source');
  expect((await options('search')).searchFields).not.toContainEqual(expect.objectContaining({ id: 'source' }));

  const { datasets, intersections, ...rest } = await overlap();
  // Three entities and not four, because entity four has no source and belongs to no dataset.
  expect(rest).toMatchObject({ name: 'Claims Archive', ready: true, datasetCount: 4, totalEntities: 3 });
  // crm has one record each in entities one and two, hence 2 and 2. Both records from shop belong
  // to entity two, hence 1 and 2.
  expect(datasets.map(({ id, entityCount, recordCount }: typeof datasets) => [id, entityCount, recordCount])).toEqual([
    ['crm', 2, 2],
    ['__proto__', 1, 1],
    ['shop', 1, 2],
    ['web', 1, 1],
  ]);
  // Entities one, two and three in turn, each with its own combination of sources. The ids within
  // a combination are sorted.
  expect(intersections.map(({ datasetIds }: typeof datasets) => datasetIds)).toEqual([
    ['__proto__', 'crm'],
    ['crm', 'shop'],
    ['web'],
  ]);
  // The same question as before the overlap ran; its sources are now there to be listed.
  const known = await options('datasets');
  expect(known).toMatchObject({ profileId: 'claimsdb', ready: true, entitiesSortKeys: ['size'] });
  expect(known.datasets).toContainEqual({ id: 'shop', name: 'shop' });

  await expect(options('batch', { profileId: 'people' })).rejects.toThrow(
    '"Claims Archive" (tags: managed, external): the batch page shows one imported dataset',
  );
  // Comparing imported files still works for a local profile while an instance is connected,
  // unlike the batch page.
  expect(await overlap({ profileId: 'people' })).toMatchObject({ name: 'People', datasetCount: 3 });
});

it('gives up a list that takes too long, or whose instance has gone', async () => {
  service.analytics.tables.set(
    'priyalab',
    recordTables(() => records),
  );
  await ask('activate_profile', { id: 'priyalab' });
  // Keeps the query running long enough for the clock to be moved and the profile to be switched
  // before a result arrives.
  service.analytics.planNext(new Array(100).fill('RUNNING'));

  /** Gives the answer to come as soon as the agent has heard that the query runs. */
  async function whileItRuns() {
    const { promise: hasHeard, resolve } = Promise.withResolvers<void>();
    const onprogress = ({ message = '' }) => message.includes('query is still running') && resolve();
    const answer = agent.call('vandrel_amblet_dataset_overlap', {}, { onprogress });
    await hasHeard;
    // The pending answer is wrapped in a function because an async function that returned the
    // promise itself would wait for it. An answer that isn't an error gives false, which fails
    // toMatch.
    return { refusal: async () => (await answer).isError && (await answer).texts[0] };
  }

  const late = await whileItRuns();
  // Moves the clock ten minutes ahead, past the time that the tool waits. Only Date is faked: with
  // the timers faked too, polling and the connection to the agent would stand still.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  try {
    expect(await late.refusal()).toMatch(/not ready yet — the Athena query is still running\. Call this tool again/);
  } finally {
    // Runs even when the expectation fails, so the moved clock can't spill over into the next
    // step.
    vi.useRealTimers();
  }
  // A second call, started on the real clock, so that what ends it is the switch to another
  // profile and not the time limit.
  const gone = await whileItRuns();
  await ask('activate_profile', { id: 'claimsdb' });
  expect(await gone.refusal()).toMatch(/^"Trials" was disconnected meanwhile/);

  await createUnmanagedProfile({ draft: { name: 'Own', apiUrl: cloud.apiUrl } });
  // claimsdb would have given an answer here, so the refusal shows that the call went to the newly
  // created profile.
  await expect(overlap()).rejects.toThrow('failed (unsupported): the dataset list is built from');
});
