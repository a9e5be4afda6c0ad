/*
 * Drives DatasetsJob from query to stored list against a local account service, and reads the
 * result back through the job's own methods. A test assigns records, lets listed run the job to an
 * end phase and then looks at status, pages or events. The list on disk under ID is shared: it
 * outlives each job, so a new job sees what an earlier one stored. Tests that swap the table or
 * patch fs put it back in a finally block, because the later ones use the same.
 */
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startAccountService } from '../../../../test/account-service/account-service.ts';
import type { PlannedQuery } from '../../../../test/account-service/analytics-api.ts';
import { signInTo } from '../../../../test/account-service/main-process.ts';
import { recordTables, type StoredRecord } from '../../../../test/account-service/record-tables.ts';
import { freePort } from '../../../../test/free-port.ts';
import type { DatasetsStatus } from '../../../shared/external-datasets.ts';
import { broadcastTo } from '../../broadcast.ts';
import { externalInstanceDir } from '../../vandrel/profile-dirs.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
afterAll(() => service.close());
const { tables, planNext } = service.analytics;
const { signInAs } = await signInTo(service);
/**
 * Imported only now, since a static import would be evaluated before the service runs and the
 * sign-in is done.
 */
const { DatasetsJob } = await import('./job.ts');

const ID = 'claimsdb';
/** A field's name may hold whatever JSON and SQL have a meaning for. */
const SOURCE = `it's "the" source`;
let records: StoredRecord[] = [];
const events: DatasetsStatus[] = [];
beforeAll(async () => {
  tables.set(
    ID,
    recordTables(() => records),
  );
  broadcastTo(() => [{ send: (_event, status) => void events.push(status as DatasetsStatus) }]);
  await signInAs('u-priya');
});

/**
 * One record per source given, and null for a record without one. The number of arguments is
 * therefore the size of the entity: four nulls would make a size of 4.
 */
const entity = (entityId: string, ...sources: (string | null)[]): StoredRecord[] =>
  sources.map((source) => ({ entityId, data: { [SOURCE]: source } }));

async function listed(job: InstanceType<typeof DatasetsJob>, force = true, sourceField: string | null = SOURCE) {
  // A forced run has set the phase to checking by the time it returns, so the poll cannot take the
  // end of an earlier run for its own.
  await job.run(ID, force, sourceField);
  await expect.poll(() => job.getStatus().phase).toMatch(/^(ready|failed|analytics-disabled)$/);
  return job.getStatus();
}

it('lists all entities with their sources, whatever these are called', async () => {
  // These names hold a separator, a key that plain objects treat specially, and a comma with a
  // letter of two bytes.
  const names = ['A|B', '__proto__', 'Müller, Basel'] as const;
  // "two" has its last name twice: its size is 4, yet it counts once among the entities of that
  // source.
  records = [
    ...entity('one', names[0], names[1]),
    ...entity('two', ...names, names[2]),
    ...entity('three', names[1]),
    ...entity('four', null, null, null),
  ];
  const job = new DatasetsJob();
  events.length = 0;
  expect(await listed(job)).toMatchObject({ phase: 'ready', totalCount: 4, hasSourceField: true });
  // A long download is told of more than once.
  expect([...new Set(events.map(({ phase }) => phase))]).toEqual(['checking', 'running', 'downloading', 'ready']);

  const { rows, totalCount, hasMore } = await job.page(ID, 0, 2, 'desc');
  expect([rows.map(({ entityId, size }) => [entityId, size]), totalCount, hasMore]).toEqual([
    [
      ['two', 4],
      ['four', 3],
    ],
    4,
    true,
  ]);
  expect((await job.page(ID, 0, 1, 'asc')).rows).toMatchObject([{ entityId: 'three' }]);
  // The query is in capitals and the ids are not. "three" has no o, and the others come by size:
  // 4, 3, 2.
  expect((await job.filter(ID, 'O')).rows.map(({ entityId }) => entityId)).toEqual(['two', 'four', 'one']);
  const { aggregate } = await job.overlap(ID);
  expect(Object.entries(aggregate!.sourceSizes).sort()).toEqual([
    ['A|B', 2],
    ['Müller, Basel', 1],
    ['__proto__', 3],
  ]);
  // Counting and paging find the entities of a combination by separate code, so the two must agree
  // on the number.
  for (const { sources, count } of aggregate!.combos) {
    expect((await job.regionPage(ID, { include: sources, scope: null }, 0, 25)).rows).toHaveLength(count);
  }
});

it('takes the list that is there, unless it is asked for a new one or one of another source field', async () => {
  records = entity('one', 'crm');
  await listed(new DatasetsJob());
  records = entity('one', 'crm').concat(entity('two', 'crm'));
  const asked = service.requests.length;
  // A new job has an idle status, so the answer can only come from the list on disk: still one
  // entity, though the table has two by now, and without a request.
  const job = new DatasetsJob();
  expect(await job.run(ID, false, SOURCE)).toMatchObject({ phase: 'ready', totalCount: 1 });
  expect(service.requests).toHaveLength(asked);
  expect(await listed(job)).toMatchObject({ totalCount: 2 });
  // Not forced, but null differs from the field of the stored list, so a query runs.
  expect(await listed(job, false, null)).toMatchObject({ totalCount: 2, hasSourceField: false });
  expect(await job.overlap(ID)).toMatchObject({ available: false, aggregate: null });
});

// "no more today" matches nothing that classify knows and ends as unknown. The third text matches
// its pattern, which is a phase of its own and no failure.
it.each<[string, PlannedQuery, object]>([
  ['fails', ['FAILED'], { phase: 'failed', error: { code: 'sql-failed' } }],
  ['is refused', { refusal: 'no more today' }, { phase: 'failed', error: { code: 'unknown' } }],
  [
    'is for an instance of an older version',
    { refusal: 'Functionality is not available for instance version 5' },
    { phase: 'analytics-disabled' },
  ],
])('keeps the earlier list when the query %s', async (_case, plan, status) => {
  records = entity('old', 'crm');
  const job = new DatasetsJob();
  await listed(job);
  planNext(plan);
  expect(await listed(job)).toMatchObject(status);
  expect((await job.page(ID, 0, 25, 'desc')).rows).toMatchObject([{ entityId: 'old' }]);
});

it.each([
  ['a web page', ['<!doctype html>\n', '<p>Sign in to go on</p>\n']],
  ['nothing', []],
])('keeps the earlier list when %s comes in place of a new one', async (_case, content) => {
  records = entity('old', 'crm');
  const job = new DatasetsJob();
  await listed(job);
  const given = tables.get(ID)!;
  // The content is served as it stands. Neither a page that starts with "<!doctype" nor an empty
  // file passes the look at the first column's name.
  tables.set(ID, () => () => content);
  try {
    expect(await listed(job)).toMatchObject({ phase: 'failed', error: { code: 'download-failed' } });
  } finally {
    tables.set(ID, given);
  }
  expect((await job.page(ID, 0, 25, 'desc')).rows).toMatchObject([{ entityId: 'old' }]);
});

it('says in the words of the user that the disk is full', async () => {
  const writeFile = vi.spyOn(fs, 'writeFile').mockRejectedValue(new Error('ENOSPC: no space left on device, write'));
  // Names imported from the built-in module follow a patched fs only after this call, so it is
  // needed again once the mock is taken back.
  syncBuiltinESMExports();
  try {
    const detail = 'The disk is full. Free some space and try again.';
    expect(await listed(new DatasetsJob())).toMatchObject({ phase: 'failed', error: { code: 'unknown', detail } });
  } finally {
    writeFile.mockRestore();
    syncBuiltinESMExports();
  }
});

it('says nothing any more once it was cancelled, in the query and in the download', async () => {
  records = entity('old', 'crm');
  const job = new DatasetsJob();
  await listed(job);
  // Holds the download after its first row, so that the job stays in that phase until it is
  // cancelled.
  const { promise: held, resolve: release } = Promise.withResolvers<void>();
  const isGone = Promise.withResolvers<void>();
  const given = tables.get(ID)!;
  tables.set(
    ID,
    () =>
      async function* () {
        try {
          yield '"entity_id","record_count","sources"\n"new","1",""\n';
          await held;
          // This never ends by itself. Only a reader that goes away stops it, which runs the
          // finally block and settles isGone.
          for (;;) yield '"new","1",""\n'.repeat(1_000);
        } finally {
          isGone.resolve();
        }
      },
  );
  try {
    for (const phase of ['running', 'downloading']) {
      if (phase === 'running') planNext(['QUEUED', 'QUEUED']);
      await job.run(ID, true, SOURCE);
      await expect.poll(() => job.getStatus().phase).toBe(phase);
      // Emptied right before the cancel: what events holds at the end was sent after the second
      // one.
      events.length = 0;
      job.cancel();
      expect(job.getStatus()).toEqual({ instanceId: null, phase: 'idle', totalCount: null });
    }
    release();
    await isGone.promise;
    const unfinished = async () => (await fs.readdir(externalInstanceDir(ID))).filter((name) => name.endsWith('.tmp'));
    // Polled, because the ended run removes its file on its own time and nobody waits for it.
    await expect.poll(unfinished).toEqual([]);
    expect(events).toEqual([]);
    expect((await job.page(ID, 0, 25, 'desc')).rows).toMatchObject([{ entityId: 'old' }]);
  } finally {
    tables.set(ID, given);
  }
});

/** Three lists in turn, each of which has other entities, sources and lengths than the one before. */
const version = (number: number) =>
  Array.from({ length: 3 + number }, (_, at) => entity(`${number}-${at}`, `source ${number}`)).flat();

/** The versions that what is read of the list is from. */
async function versionsRead(job: InstanceType<typeof DatasetsJob>): Promise<unknown[]> {
  // An empty scope looks at no source, so each entity is left with none, which equals the empty
  // include: the region holds the whole list.
  const all = { include: [], scope: [] };
  const [{ rows, totalCount }, { aggregate }, region] = await Promise.all([
    job.page(ID, 0, 25, 'asc'),
    job.overlap(ID),
    job.regionPage(ID, all, 0, 25),
  ]);
  // The id "2-4" is from version 2.
  const numbers = [...rows, ...region.rows].map(({ entityId }) => Number(entityId.split('-')[0]));
  // Version 2 has 3 + 2 entities, so a count less 3 gives the version, as does "source 2" from its
  // eighth character on. One value in the set means that all parts came from the same list.
  return [
    ...new Set([totalCount - 3, rows.length - 3, ...numbers, Number(aggregate!.combos[0]!.sources[0]!.slice(7))]),
  ];
}

it('shows the old list or the new one, whole, wherever the program is killed', async () => {
  const functions = ['mkdir', 'open', 'rename', 'rm', 'writeFile'] as const;
  const originals = Object.fromEntries(functions.map((name) => [name, fs[name]]));
  const seen: unknown[] = [];
  // Each round lets one more call through than the round before, and the last is the one in which
  // no call was refused.
  for (let survivedCalls = 0, isKilled = true; isKilled; survivedCalls++) {
    // Version 1 is stored with the real functions, before they are replaced, so each round starts
    // from the same list.
    records = version(1);
    await listed(new DatasetsJob());
    records = version(2);
    let calls = 0;
    for (const name of functions) {
      Object.assign(fs, {
        // With survivedCalls at 3, calls 0, 1 and 2 go through and all later ones fail, those that
        // clean up included, as if the process were gone.
        [name]: (...args: unknown[]) =>
          calls++ < survivedCalls
            ? (originals[name] as (...args: unknown[]) => unknown)(...args)
            : Promise.reject(new Error('killed')),
      });
    }
    syncBuiltinESMExports();
    try {
      await listed(new DatasetsJob());
    } finally {
      Object.assign(fs, originals);
      syncBuiltinESMExports();
    }
    isKilled = calls > survivedCalls;
    // A new job knows only what is on disk, like a program that was started again.
    const versions = await versionsRead(new DatasetsJob());
    expect(versions, `killed after ${survivedCalls} calls`).toHaveLength(1);
    seen.push(...versions);
  }
  // Guards against a loop that ends early because the replaced functions were not the ones in use.
  expect(seen.length).toBeGreaterThan(10);
  // Sorted means that once the new list shows, no later kill brings the old one back.
  expect(seen).toEqual(seen.toSorted());
  expect(new Set(seen)).toEqual(new Set([1, 2]));
});

it('never mixes two lists in what is read while one takes the place of the other', async () => {
  const job = new DatasetsJob();
  records = version(1);
  await listed(job);
  async function keepReading() {
    // The run has left the ready phase before the readers start, so they read until the new list
    // is in place, and at least once.
    do expect(await versionsRead(job)).toHaveLength(1);
    while (job.getStatus().phase !== 'ready');
  }
  for (let number = 2; number < 8; number++) {
    records = version(number);
    await job.run(ID, true, SOURCE);
    await Promise.all([keepReading(), keepReading(), keepReading()]);
  }
});
