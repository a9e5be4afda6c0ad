/*
 * Drives batch searches and screening lists through the registered IPC handlers against a real
 * engine. Each test gets a new profile, whose engine holds just the records that the test submits;
 * `endpointUrl` and `profileId` lead to its endpoint and folder. Broadcast progress gathers in
 * `progress`, which tests poll to step in while a run is going on. A result is held under its run
 * id until it is discarded, while lists and their kept runs lie as files in the `screening`
 * folder, where tests read, damage or delete them.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { broadcastTo } from '../../src/main/broadcast.ts';
import { registerAllIpcHandlers } from '../../src/main/ipc/index.ts';
import { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { giveUpSearches } from '../../src/main/services/batch-search/batch-search.ts';
import { requireReadyConnection } from '../../src/main/services/connection.ts';
import { connectedEntityEngine } from '../../src/main/services/engine-access/entity-engine.ts';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { defaultDataDir } from '../../src/main/vandrel/profile-dirs.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import type { BatchSearchProgress, BatchSearchResult } from '../../src/shared/batch-search.ts';
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { ScreeningList } from '../../src/shared/screening-list.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { DISASSEMBLE_MUTATION_STRING, submitMutation } from '../../src/shared/vandrel-documents.ts';
import { bridgeCall } from './bridge-call.ts';
import { rowFiles } from './row-files.ts';
import { runningEngines } from './running-engines.ts';

const registry = new HandlerRegistry();
const call = bridgeCall(registry);

/**
 * Polls look at the last entry, so a test that waits for progress of a second run must empty this
 * first, or the run before would answer.
 */
const progress: BatchSearchProgress[] = [];
let endpointUrl: string;
let profileId: string;

beforeAll(async () => {
  registerAllIpcHandlers(registry);
  // One receiver takes the broadcasts and drops those of other channels, so each entry of
  // `progress` belongs to a search.
  broadcastTo(() => [
    {
      send: (event, payload) =>
        event === channelOf('batchSearch.onProgress') && progress.push(payload as BatchSearchProgress),
    },
  ]);
});
afterAll(() => vandrelRuntime.shutdown());

async function newProfile(): Promise<string> {
  const { id } = await call('profiles.upsert', { name: 'Screening', useCaseId: 'person' });
  const state = await call('runtime.activate', id);
  // Stops here with the whole state, since otherwise the queries would go to the endpoint of an
  // earlier test or to none.
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  // The parentheses are needed: a statement that begins with a brace would be read as a block.
  ({ endpointUrl } = state);
  return id;
}

beforeEach(async () => {
  profileId = await newProfile();
  progress.length = 0;
});
// Ends a run still going and lets go of held results, so a failed test leaves no search that would
// make the next start be refused.
afterEach(giveUpSearches);

/**
 * Sends one mutation for each record and waits for it, so the engine gets the records in the order
 * given.
 */
async function submit(...records: Record<string, string>[]): Promise<void> {
  for (const record of records) {
    await httpQueryCore(endpointUrl, submitMutation('person'), {
      input: { records: [toRecordInput(record, 'person')] },
    });
  }
}

/**
 * Without an id, so that tests can submit the same person several times: `a1` and `a2` with these
 * values join into one entity.
 */
const anna = { firstName: 'Anna', lastName: 'Berg', dateOfBirth: '1980-02-03', source: 'crm' };
const ben = { firstName: 'Ben', lastName: 'Linden', dateOfBirth: '1990-05-06', source: 'shop' };
/**
 * `id` and `status` are left out on purpose. They aren't searched with, but come back as context
 * columns.
 */
const columnMapping = { first: 'firstName', last: 'lastName', born: 'dateOfBirth' };

let files = 0;
/**
 * The counter gives each file a path of its own, so a newer version never overwrites the file it
 * is compared with. Without lines the file has only its header.
 */
function fileOf(...lines: string[]): string {
  const path = join(appDataDir, `queries-${++files}.csv`);
  writeFileSync(path, `${['id,first,last,born,status', ...lines].join('\n')}\n`);
  return path;
}

it('finds the entities of each row of a file, and exports them', async () => {
  await submit({ id: 'a1', ...anna }, { id: 'a2', ...anna, source: 'web' }, { id: 'b1', ...ben });
  const engine = connectedEntityEngine(requireReadyConnection());
  expect(await engine.search({ firstName: 'Anna', lastName: 'Berg' }, { page: 1, pageSize: 20 })).toMatchObject({
    totalCount: 1,
    entities: [{ records: [{ id: 'a1' }, { id: 'a2' }], hitScore: 1 }],
  });
  // One row for each outcome: 1 and 4 match, 2 is empty, 3 has an id and a status but nothing to
  // search with, 5 is unknown to the engine, and 6 has a status that the filter below leaves out.
  const filePath = fileOf(
    '1,Anna,Berg,1980-02-03,"new, ""x"""',
    ',,,,',
    '3,,,,no name',
    '4,Ben,Linden,1990-05-06,old',
    '5,Zoe,Unheard,2001-01-01,old',
    '6,Anna,Berg,1980-02-03,left out',
  );
  expect(await call('batchSearch.plan')).toMatchObject({
    ruleSets: [
      { name: 'default', ruleCount: 12 },
      { name: 'related', ruleCount: 9 },
    ],
    ruleConfigKnown: true,
    canSelectRuleSet: true,
  });
  // Names and date of birth are enough for four of the rules. The preflight reports the others as
  // an issue but doesn't refuse the file.
  expect(await call('batchSearch.preflight', { filePath, columnMapping })).toMatchObject({
    rows: 6,
    columns: ['id', 'first', 'last', 'born', 'status'],
    issues: [{ code: 'rules-unreachable' }],
    reachableRules: ['WORDS', 'WORDS_LIKE', 'BIRTH', 'BIRTH_LIKE'],
  });

  // The values are those of the parsed cells, so row 1 is meant by `new, "x"`, without the doubled
  // quotes of the file.
  const rowFilter = { column: 'status', values: ['new, "x"', 'no name', 'old', ''] };
  const runId = 'bs_1a2b3c';
  const result: BatchSearchResult = await call('batchSearch.start', { runId, filePath, columnMapping, rowFilter });
  // The outcomes add up to the rows: 2 matched, 1 without a hit, 2 skipped and 1 filtered make 6.
  // `hits` and `uniqueEntities` count entities instead, here Anna's and Ben's.
  expect(result.metadata).toMatchObject({
    runId,
    profile: { profileId, name: 'Screening', schema: 'person' },
    columnMapping,
    contextColumns: ['id', 'status'],
    outcome: 'complete',
    counts: { rows: 6, matched: 2, noHit: 1, skipped: 2, filtered: 1, notRun: 0, error: 0, hits: 2, uniqueEntities: 2 },
  });
  // A set keeps the order of first appearance, so this checks the order of the phases however
  // often each was reported.
  expect([...new Set(progress.map(({ phase }) => phase))]).toEqual(['reading', 'searching', 'done']);
  // `done` reaches 6 because skipped and filtered rows count as done too.
  expect(progress.at(-1)).toMatchObject({ total: 6, done: 6, matched: 2, noHit: 1, skipped: 2, filtered: 1 });

  const { rows, total, profiles } = await call('batchSearch.rows', { runId, offset: 0, limit: 10, withProfiles: true });
  expect(total).toBe(6);
  // The profile of a column covers the whole file, with row 6, which was filtered, and row 2 as
  // the empty one.
  expect(profiles['input.status']).toMatchObject({ total: 6, empty: 1 });
  expect(rows.map(({ row, status, reason }: Record<string, unknown>) => [row, status, reason])).toEqual([
    [1, 'matched', undefined],
    [2, 'skipped', 'empty-row'],
    [3, 'skipped', 'no-searchable-value'],
    [4, 'matched', undefined],
    [5, 'no-hit', undefined],
    [6, 'filtered', undefined],
  ]);
  // Takes the first row only, Anna's: her two records are one entity and so one hit.
  const [{ hits, totalHits, moreHits }] = rows;
  expect({ totalHits, moreHits }).toEqual({ totalHits: 1, moreHits: false });
  expect(hits).toMatchObject([
    {
      rank: 1,
      label: 'Anna Berg 1980-02-03',
      recordCount: 2,
      sources: ['crm', 'web'],
      rulesFired: ['BIRTH', 'WORDS'],
      matchedFields: ['firstName', 'lastName', 'dateOfBirth'],
      fingerprint: { firstName: 1, lastName: 1, dateOfBirth: 1 },
      coherence: 'strong',
    },
  ]);
  expect(Object.keys(hits[0].hitsByRecord)).toEqual(['a1', 'a2']);

  const lines = (await call('batchSearch.csv', runId)).split('\n');
  // The header and six rows. A line break at the end would give an eighth, empty piece, and one
  // within a cell would split its row.
  expect(lines).toHaveLength(7);
  expect(lines[0]).toMatch(/^row,status,reason,error,hitRank,entityId,.*,input.id,input.first,/);
  // The records and sources of a hit share a cell, joined by a bar, and the status is quoted again
  // as it was in the file.
  expect(lines[1]).toMatch(/^1,matched,,,1,.*,"a1\|a2",2,"crm\|web",1,false,1,Anna,Berg,1980-02-03,"new, ""x"""$/);

  await call('batchSearch.discard', runId);
  await expect(call('batchSearch.rows', { runId, offset: 0, limit: 1 })).rejects.toThrow(
    `No batch search result "${runId}" is held any more. Run it again.`,
  );
});

it('ends when it is cancelled, and when its engine does', async () => {
  await submit({ id: 'a1', ...anna });
  // So many rows that the run is still going on when the test cancels it or kills the engine.
  const filePath = fileOf(...Array.from({ length: 20_000 }, (_, n) => `${n},Anna ${n},Berg,1980-02-03,`));
  const start = (runId: string) => call('batchSearch.start', { runId, filePath, columnMapping });

  // Not awaited, because the second start has to meet a run that is going on.
  const cancelled = start('cancelled');
  await expect(start('second')).rejects.toThrow('A batch search is already running.');
  await expect.poll(() => progress.at(-1)?.done).toBeGreaterThan(0);
  // Cancelling goes by run id. `second` was refused, so there is nothing to end under that id.
  await call('batchSearch.cancel', 'second');
  await call('batchSearch.cancel', 'cancelled');
  const { metadata }: BatchSearchResult = await cancelled;
  expect(metadata).toMatchObject({ outcome: 'canceled', counts: { rows: 20_000, error: 0 } });
  // Rows that the run didn't reach count as not run, not as errors, and are still part of the
  // 20,000.
  expect(metadata.counts.notRun).toBeGreaterThan(0);
  // Offsets begin at 0 and rows at 1, so this page begins with row 20,000. It holds that one row
  // although ten are asked for.
  const lastPage = await call('batchSearch.rows', { runId: 'cancelled', offset: 19_999, limit: 10 });
  expect(lastPage.rows).toEqual([{ row: 20_000, input: expect.anything(), status: 'not-run', hits: [] }]);

  // Otherwise the last entry of the cancelled run would satisfy the poll below before this run has
  // done anything.
  progress.length = 0;
  const killed = start('killed');
  await expect.poll(() => progress.at(-1)?.done).toBeGreaterThan(0);
  // Listens before the kill, so that the change can't be missed. Once it has come, the runtime
  // knows that the engine is gone.
  const died = once(vandrelRuntime, 'change');
  process.kill(runningEngines(profileId)[0]!, 'SIGKILL');
  await died;
  // Losing the engine fails the run as a whole, so no single row is marked with an error.
  expect((await killed).metadata).toMatchObject({
    outcome: 'failed',
    error: { code: 'connection-changed', detail: 'The profile disconnected or changed during the run.' },
    counts: { error: 0 },
  });
});

/**
 * The spaces around the name are there to be trimmed: runs name the list `Watch list`. `more`
 * comes last and so replaces the defaults.
 */
const newList = (filePath: string, more: object = {}): Promise<ScreeningList> =>
  call('screeningLists.create', { name: ' Watch list ', filePath, columnMapping, keyColumn: 'id', ...more });
/**
 * Reads `profileId` at each call, as every test has another profile and so another folder.
 */
const screeningFolder = (...names: string[]) => join(defaultDataDir(profileId), 'screening', ...names);
const allRows = { offset: 0, limit: 100 };

it('tells what is different from the run before', async () => {
  await submit({ id: 'a1', ...anna }, { id: 'b1', ...ben });
  const { id } = await newList(
    fileOf('1,Anna,Berg,1980-02-03,', '2,Ben,Linden,1990-05-06,', '3,Zoe,Unheard,2001-01-01,'),
  );
  let runs = 0;
  // Runs the list once more under the next number and gathers what has changed. The first run has
  // none to compare with, so its `counts` and `kinds` are undefined.
  const run = async (): Promise<{
    counts: Record<string, number>;
    kinds: string[];
    rows: Record<string, object>[];
  }> => {
    const runId = `bs_run${++runs}`;
    const { metadata }: BatchSearchResult = await call('screeningLists.run', id, runId);
    expect(metadata.list).toMatchObject({ listId: id, name: 'Watch list' });
    const { rows } = await call('batchSearch.rows', { runId, ...allRows });
    const diff = await call('screeningLists.runDiff', runId);
    return { counts: diff?.counts, rows, kinds: rows.map((row: { change?: { kind: string } }) => row.change?.kind) };
  };

  expect(await run()).toMatchObject({ counts: undefined, kinds: [undefined, undefined, undefined] });
  expect((await run()).kinds).toEqual(['unchanged', 'unchanged', 'unchanged']);
  await submit({ id: 'a2', ...anna });
  const found = await run();
  // `a2` joins the entity that row 1 had already hit. It is a new match all the same, since the
  // records of the hits are compared.
  expect(found.kinds).toEqual(['new-match', 'unchanged', 'unchanged']);
  expect(found.rows[0]!.change).toMatchObject({ newRecords: ['a2'], lostRecords: [] });
  // Takes `a2` out of Anna's entity and `b1` out of Ben's. Row 1 still hits `a1` and row 2 hits
  // nothing, but both count as a lost match.
  await httpQueryCore(endpointUrl, DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: ['a2'] } });
  await httpQueryCore(endpointUrl, DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: ['b1'] } });
  const lost = await run();
  expect(lost.kinds).toEqual(['match-lost', 'match-lost', 'unchanged']);
  expect(lost.rows[1]!.change).toMatchObject({
    lostRecords: ['b1'],
    lostEntities: [{ label: 'Ben Linden 1990-05-06' }],
  });

  // By key, 4 is added, 3 is gone and 1 has another last name. Key 2 differs only in `status`,
  // which isn't mapped, so it counts as unchanged. The order of the rows doesn't matter.
  const newer = fileOf('4,New,Person,1999-09-09,', '1,Anna,Bergen,1980-02-03,', '2,Ben,Linden,1990-05-06,other');
  expect(await call('screeningLists.findForFile', newer)).toMatchObject({
    list: { id },
    sharedKeys: 2,
    rows: { added: 1, removed: 1, changed: 1, unchanged: 1 },
  });
  const { versions }: ScreeningList = await call('screeningLists.update', id, newer);
  // The list still names both versions, but only the file of the newest one stays on the disk.
  expect(readdirSync(screeningFolder(id, 'versions'))).toEqual([`${versions[1]!.versionId}.csv`]);
  const changed = await run();
  // The removed row counts here though it isn't among the rows of the result: four changes for
  // three rows. Ben's row is unchanged because its match was already lost in the run before.
  expect(changed.counts).toEqual({
    ...{ 'new-row': 1, 'row-changed': 1, unchanged: 1, 'removed-row': 1 },
    ...{ 'new-match': 0, 'match-lost': 0, 'not-compared': 0 },
  });
  expect(changed.rows[1]!.change).toMatchObject({ previousInput: { last: 'Berg' } });

  const list: ScreeningList = await call('screeningLists.get', id);
  // Of five runs the last three are kept, both in the list and as files.
  expect(list.runs.map(({ runId }) => runId)).toEqual(['bs_run3', 'bs_run4', 'bs_run5']);
  expect(readdirSync(screeningFolder(id, 'runs')).sort()).toEqual(['bs_run3.json', 'bs_run4.json', 'bs_run5.json']);
  const stored = JSON.parse(readFileSync(screeningFolder(id, 'runs', 'bs_run5.json'), 'utf8'));
  expect(stored.rows).toEqual(changed.rows);

  // Read back, a run says the same again; the first one kept has none before it any more.
  await call('batchSearch.discard', 'bs_run5');
  // After the discard nothing is held under this id, so the result has to come from the file of
  // the run.
  const opened: BatchSearchResult = await call('screeningLists.openRun', id, 'bs_run5');
  expect(opened).toEqual({ metadata: stored.metadata, summary: stored.summary });
  expect((await call('batchSearch.rows', { runId: 'bs_run5', ...allRows })).rows).toEqual(changed.rows);
  expect((await call('screeningLists.runDiff', 'bs_run5')).counts).toEqual(changed.counts);
  await call('batchSearch.discard', 'bs_run3');
  await call('screeningLists.openRun', id, 'bs_run3');
  // The changes against `bs_run2` are still there although that run is no longer kept, because
  // they are stored with the rows.
  expect((await call('batchSearch.rows', { runId: 'bs_run3', ...allRows })).rows).toEqual(found.rows);
  await expect(call('screeningLists.openRun', id, 'bs_run1')).rejects.toThrow('The list has no run bs_run1.');

  const csv: string = await call('batchSearch.csv', 'bs_run5');
  // Splitting at commas works because the first three cells hold none. The removed row has no line
  // of its own.
  expect(csv.split('\n').map((line) => line.split(',').slice(0, 3))).toEqual([
    ['row', 'status', 'change'],
    ['1', 'no-hit', 'new-row'],
    ['2', expect.any(String), 'row-changed'],
    ['3', 'no-hit', 'unchanged'],
  ]);
});

it('holds every run that is looked at, and nothing of the others', async () => {
  await submit({ id: 'a1', ...anna });
  const filePath = fileOf('1,Anna,Berg,1980-02-03,', '2,Zoe,Unheard,2001-01-01,');
  const plainRun = (runId: string) => call('batchSearch.start', { runId, filePath, columnMapping });
  // A long file for the run that is cancelled. The list then gets the short file, so that the five
  // runs after it are quick.
  const { id } = await newList(fileOf(...Array.from({ length: 20_000 }, (_, n) => `${n},Anna,Berg ${n},,`)));
  const cancelled = call('screeningLists.run', id, 'cancelled');
  await expect.poll(() => progress.at(-1)?.done).toBeGreaterThan(0);
  await call('batchSearch.cancel', 'cancelled');
  await cancelled;
  await call('screeningLists.update', id, filePath);
  // More runs than a list keeps, so results must stay readable although the list has dropped their
  // files, and even when the list itself is removed.
  const listRuns = ['list1', 'list2', 'list3', 'list4', 'list5'];
  for (const runId of listRuns) await call('screeningLists.run', id, runId);
  await call('screeningLists.remove', id);
  await plainRun('plain1');
  await plainRun('plain2');

  await expect(call('screeningLists.openRun', id, 'list5')).rejects.toThrow('No screening list');
  const shown = ['cancelled', ...listRuns, 'plain1', 'plain2'];
  const matched = { ...allRows, chips: [{ id: '', field: 'status', op: '=', values: ['matched'] }] };
  // The cancelled run is left out, as the number of its matches depends on when the cancelling
  // came.
  for (const runId of shown.slice(1)) {
    expect(await call('batchSearch.rows', { runId, ...matched })).toMatchObject({ total: 1, rows: [{ row: 1 }] });
  }
  expect(await call('batchSearch.rows', { runId: 'cancelled', ...allRows })).toMatchObject({ total: 20_000 });
  expect(await call('screeningLists.runDiff', 'list2')).toMatchObject({ counts: { unchanged: 2 } });
  expect((await call('batchSearch.csv', 'plain1')).split('\n')).toHaveLength(3);

  for (const runId of shown) await call('batchSearch.discard', runId);
  // The handlers run in this process, so a result that still held its rows would show among its
  // open files.
  expect(rowFiles()).toEqual([]);

  // Given up while they are made or opened, and by a page that can't say so any more.
  const other = await newList(filePath);
  // The discard comes while the run is being made. It drops only the held result: the list keeps
  // the run, which is opened from there next.
  await Promise.all([call('screeningLists.run', other.id, 'given_up'), call('batchSearch.discard', 'given_up')]);
  const open = () => call('screeningLists.openRun', other.id, 'given_up');
  await Promise.all([open(), call('batchSearch.discard', 'given_up')]);
  expect(rowFiles()).toEqual([]);
  // The discard counts for the opening before it, not for the one after, so the result is held in
  // the end.
  await Promise.all([open(), call('batchSearch.discard', 'given_up'), open()]);
  expect(await call('batchSearch.rows', { runId: 'given_up', ...allRows })).toMatchObject({ total: 2 });
  const running = plainRun('plain3');
  // Cancels the run that is going on and also lets go of `given_up`, which the step before left
  // open.
  await Promise.all([giveUpSearches(), running]);
  expect(await running).toMatchObject({ metadata: { outcome: 'canceled' } });
  expect(rowFiles()).toEqual([]);
});

it('keeps what is done to a list while its run is going on', async () => {
  await submit({ id: 'a1', ...anna });
  const rows = Array.from({ length: 2000 }, (_, n) => `${n},Anna ${n},Berg,1980-02-03,`);
  await call('screeningLists.setRetention', 0);
  const { id } = await newList(fileOf(...rows), { permanent: false });
  const [engine] = runningEngines(profileId);
  /** The run stands still until the engine goes on. */
  const startHeldRun = async (runId: string) => {
    // A stopped engine keeps its connections open, so the searches wait for an answer instead of
    // failing.
    process.kill(engine!, 'SIGSTOP');
    progress.length = 0;
    const run = call('screeningLists.run', id, runId);
    await expect.poll(() => progress.at(-1)?.phase).toBe('searching');
    // Wrapped in an object, because an async function that returned the promise itself would wait
    // for the run, which can't end while the engine stands still.
    return { run };
  };
  const { run } = await startHeldRun('bs_long');
  // The list isn't permanent and the retention is 0, yet it stays as long as its run is going on.
  expect(await call('screeningLists.list')).toHaveLength(1);
  await call('screeningLists.rename', id, 'Renamed');
  await call('screeningLists.setPermanent', id, true);
  // The run goes on with the 2000 rows it started with, while the list already has a version with
  // 2001.
  await call('screeningLists.update', id, fileOf(...rows, 'x,Ben,Linden,,'));
  process.kill(engine!, 'SIGCONT');
  await run;
  // The end of the run adds to the list as it is by then. Writing back the list from the start of
  // the run would undo the new name, the mark as permanent and the second version.
  expect(await call('screeningLists.get', id)).toMatchObject({
    name: 'Renamed',
    permanent: true,
    versions: [{ rows: 2000 }, { rows: 2001 }],
    runs: [{ runId: 'bs_long', counts: { rows: 2000, notRun: 0 } }],
  });

  // One that is deleted meanwhile doesn't come back, and one that was cancelled leaves the list as it was.
  for (const [runId, end] of [
    ['bs_cancelled', () => call('batchSearch.cancel', 'bs_cancelled')],
    ['bs_deleted', () => call('screeningLists.remove', id)],
  ] as const) {
    const other = await startHeldRun(runId);
    // The engine still stands still, so the cancelling or deletion surely comes before the run can
    // finish.
    await end();
    process.kill(engine!, 'SIGCONT');
    await other.run;
    // Only `bs_long` is in the list, as a cancelled run isn't added.
    if (runId === 'bs_cancelled') expect((await call('screeningLists.get', id)).runs).toHaveLength(1);
  }
  // The deleted list's run ended after the deletion, and must not have made the folder anew to
  // store its result.
  expect(readdirSync(screeningFolder())).toEqual([]);
  expect(readdirSync(appDataDir).filter((name) => name.endsWith('.tmp'))).toEqual([]);
});

it('shows and runs the other lists when one is damaged', async () => {
  await submit({ id: 'a1', ...anna });
  const [{ id }, { id: damaged }] = await Promise.all([newList(fileOf('1,Anna,Berg,,')), newList(fileOf())]);
  // Damage of several kinds: no JSON, JSON that is no object, missing fields and fields of the
  // wrong type. Each must hide this list alone.
  for (const text of ['', 'null', '{"permanent":false}', '{"id":"x","versions":{},"runs":null}']) {
    writeFileSync(screeningFolder(damaged, 'list.json'), text);
    expect(await call('screeningLists.list')).toMatchObject([{ id }]);
    await expect(call('screeningLists.get', damaged)).rejects.toThrow(`No screening list "${damaged}".`);
  }

  // A damaged run is as good as none before.
  const run = (runId: string): Promise<BatchSearchResult> => call('screeningLists.run', id, runId);
  await run('bs_1');
  const stored = screeningFolder(id, 'runs', 'bs_1.json');
  // Puts a stray parenthesis before the first hit, so the file can no longer be parsed although
  // the list still names the run.
  writeFileSync(stored, readFileSync(stored, 'utf8').replace('"hits":[{', '"hits":[('));
  expect((await run('bs_2')).metadata.list).not.toHaveProperty('previousRunId');

  // What a run has found can be seen also when it can't be kept, as on a full disk.
  rmSync(screeningFolder(id, 'runs'), { recursive: true });
  // A file now stands where the folder of the runs should be, so making that folder fails with
  // EEXIST.
  writeFileSync(screeningFolder(id, 'runs'), '');
  expect(await run('bs_3')).toMatchObject({
    notKept: expect.stringContaining('EEXIST'),
    metadata: { counts: { rows: 1 } },
  });
  expect(await call('batchSearch.rows', { runId: 'bs_3', ...allRows })).toMatchObject({ total: 1 });
  // `bs_1` and `bs_2` stay in the list without their files, and `bs_3`, which couldn't be kept,
  // isn't added.
  expect((await call('screeningLists.get', id)).runs).toHaveLength(2);
});

it('goes on with a list in which an earlier version took the title for the names of the columns', async () => {
  await submit({ id: 'a1', ...anna });
  const file = (name: string, ...lines: string[]) => {
    const path = join(appDataDir, name);
    // The title stands in the first line and the names of the columns in the second, so a reader
    // that takes the first line for the header gets the wrong names.
    writeFileSync(path, ['Members,,,', 'No,First Name,Last Name,Date of Birth', ...lines].join('\n'));
    return path;
  };
  const rows = ['1,Anna,Berg,1980-02-03', '2,Ben,Linden,1990-05-06'];
  const fields = ['', 'firstName', 'lastName', 'dateOfBirth'];
  // Pairs names and fields by their place, so the same fields can be mapped under the present
  // names and the older ones.
  const mapped = (columns: string[]) => Object.fromEntries(columns.map((column, at) => [column, fields[at]]));
  const now = ['No', 'First Name', 'Last Name', 'Date of Birth'];
  const then = ['Members', 'Column 2', 'Column 3', 'Column 4'];
  const list: ScreeningList = await newList(file('members.csv', ...rows), {
    columnMapping: mapped(now),
    keyColumn: 'No',
  });
  // Turns the list into what was stored when the title passed for the header: key, mapping, filter
  // and version all use the older names.
  const older = {
    ...list,
    keyColumn: then[0],
    columnMapping: mapped(then),
    rowFilter: { column: then[3], values: ['1980-02-03'] },
    versions: [{ ...list.versions[0], columns: then }],
  };
  writeFileSync(screeningFolder(list.id, 'list.json'), JSON.stringify(older));

  const { metadata }: BatchSearchResult = await call('screeningLists.run', list.id, 'bs_older');
  // Two rows, so the line with the names isn't counted as one. The filter on `Column 4` still
  // finds the dates: Anna's passes and Ben's is filtered.
  expect(metadata.counts).toMatchObject({ rows: 2, matched: 1, filtered: 1 });
  const newer = file('members-2.csv', ...rows, '3,Zoe,Unheard,2001-01-01');
  // Equal columns and two unchanged rows show that the older names were matched to the present
  // ones, by the key too.
  expect(await call('screeningLists.previewUpdate', list.id, newer)).toEqual({
    columnsChanged: false,
    rows: { added: 1, removed: 0, changed: 0, unchanged: 2 },
  });
});

it('refuses what is no list or no newer version of one, and leaves nothing behind', async () => {
  await expect(newList(fileOf('1,Anna,Berg,,'), { keyColumn: 'key' })).rejects.toThrow(
    'The file has no column "key" to identify its rows by.',
  );
  await expect(newList(join(appDataDir, 'gone.csv'))).rejects.toThrow(`"gone.csv" isn't there.`);
  // Neither refusal may leave a folder behind that would later look like a list.
  expect(readdirSync(screeningFolder())).toEqual([]);

  const { id } = await newList(fileOf('1,Anna,Berg,,'));
  const other = join(appDataDir, 'other.csv');
  writeFileSync(other, 'id,name\n1,Anna Berg\n');
  // The preview only tells that the columns differ, while the update refuses the file.
  expect(await call('screeningLists.previewUpdate', id, other)).toMatchObject({ columnsChanged: true });
  await expect(call('screeningLists.update', id, other)).rejects.toThrow('so it is not a newer version of it');
  // This file shares no key with the one before and is taken all the same: the columns decide, not
  // the rows.
  await call('screeningLists.update', id, fileOf('2,Ben,Linden,,'));
  await expect(call('screeningLists.setKey', id, null)).rejects.toThrow(
    'The row key of "Watch list" is fixed: the list already has a newer file.',
  );
  expect(readdirSync(screeningFolder(id, 'versions'))).toHaveLength(1);

  // A list that has lost its file, or what was in it, takes the next one.
  rmSync(screeningFolder(id, 'versions'), { recursive: true });
  await expect(call('screeningLists.run', id, 'bs_1')).rejects.toThrow('The list "Watch list" has no file.');
  // The list still knows its columns without the file, so a file with others is refused as before.
  await expect(call('screeningLists.update', id, other)).rejects.toThrow('so it is not a newer version of it');
  await call('screeningLists.update', id, fileOf('3,Zoe,Unheard,,'));
  // Exactly one file must be there. Emptied, it gives no rows to compare with, and the next update
  // must still succeed.
  const [kept, ...others] = readdirSync(screeningFolder(id, 'versions'));
  expect(others).toEqual([]);
  writeFileSync(screeningFolder(id, 'versions', kept!), '');
  await call('screeningLists.update', id, fileOf('4,Zoe,Unheard,,'));

  // Ids become names of folders and files, so one with `../` would lead out of the folder of the
  // lists. Such a list id is answered like an unknown one, and a run id is held to a set of
  // characters.
  await expect(call('screeningLists.get', '../settings')).rejects.toThrow('No screening list "../settings".');
  await expect(call('screeningLists.run', id, '../../x')).rejects.toThrow('letters, digits');
});
