/*
 * Screens CSV files through the agent's tools, once and as lists whose runs are compared, against
 * a deployment and against an engine here. The first test takes a list through its whole life, the
 * second gathers refusals, and the third cancels a long search while others ask. The profile
 * People, active after the first test, serves the other two. The folder of files and the settings
 * are shared as well, so the order counts. The tests also check that no row files are left behind.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { devNull } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { initMainI18n } from '../../src/main/i18n.ts';
import { persistence } from '../../src/main/persistence/index.ts';
import {
  discardBatchSearch,
  findBatchSearchResult,
  giveUpSearches,
} from '../../src/main/services/batch-search/batch-search.ts';
import { upsertProfile } from '../../src/main/services/profiles.ts';
import { openScreeningListRun, runScreeningList } from '../../src/main/services/screening-lists/list-runs.ts';
import { createUnmanagedProfile } from '../../src/main/services/unmanaged.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import { exportStamp } from '../../src/shared/export-filenames.ts';
import { Agent, startAgentServer } from '../agent.ts';
import type { Deployment } from '../deployments/deployment.ts';
import { startEngineDeployment } from '../deployments/engine-deployment.ts';
import { rowFiles } from './row-files.ts';
import { runningEngines } from './running-engines.ts';

let agent: Agent;
/**
 * A second session on the same server, to ask while the first one's search is under way.
 */
let other: Agent;
let engine: RunningEngine;
let deployment: Deployment;
let people: string;
let elsewhere: string;

const ask = (tool: string, args?: object) => agent.json(`vandrel_amblet_${tool}`, { ...args });
/** Of tools that answer a run: the document and its note. */
async function run(tool: string, args: object) {
  const { texts } = await agent.call(`vandrel_amblet_${tool}`, { ...args });
  // A refusal comes as a single text, so it is thrown for `rejects.toThrow` to see.
  if (texts.length === 1) throw new Error(texts[0]);
  return { text: texts[0]!, note: JSON.parse(texts[1]!) };
}

const folder = join(appDataDir, 'queries');
/**
 * Without lines the file has just its header, which the second test uses as a file with no data
 * rows.
 */
function fileOf(name: string, ...lines: string[]): string {
  const filePath = join(folder, name);
  writeFileSync(filePath, ['ID,First Name,Last Name,Date of Birth,Status', ...lines].join('\n'));
  return filePath;
}
/**
 * Anna is the one who gets submitted as a record. Status isn't searched; the row filter picks by
 * it. The IDs are the keys by which runs and files are compared.
 */
const ANNA = '1,Anna,Berg,1980-02-03,new';
const BEN = '2,Ben,Linden,1990-05-06,old';
const ZOE = '3,Zoe,Unheard,2001-01-01,old';

beforeAll(async () => {
  await initMainI18n();
  mkdirSync(folder);
  const dataDir = join(appDataDir, 'deployment');
  mkdirSync(dataDir);
  engine = await RunningEngine.start({ dataDir });
  deployment = await startEngineDeployment(() => engine, { isOpen: true });
  people = upsertProfile({ name: 'People', useCaseId: 'person' }).id;
  const draft = { name: 'Elsewhere', apiUrl: deployment.apiUrl };
  elsewhere = (await createUnmanagedProfile({ draft })).id;
  const endpoint = await startAgentServer();
  agent = await Agent.connect(endpoint);
  other = await Agent.connect(endpoint);
});
afterAll(async () => {
  await agent.endSession();
  await other.endSession();
  deployment.close();
  await engine.stop();
  await vandrelRuntime.shutdown();
});

// The table is read before `beforeAll` has set the ids, hence functions. People comes last and so
// stays active for the next tests.
it.each([
  ['a deployment', () => elsewhere],
  ['an engine here', () => people],
])('screens files against %s, and compares the runs of a list', async (_name, id) => {
  await ask('activate_profile', { id: id() });
  const anna = { firstName: 'Anna', lastName: 'Berg', dateOfBirth: '1980-02-03' };
  const { recordId } = await ask('submit_record', { record: anna });
  // A submitted record can be searched only after a while; a screening before that would miss
  // Anna.
  await expect.poll(() => ask('search', { params: anna })).toMatchObject({ totalCount: 1 });

  const filePath = fileOf('people.csv', ANNA, BEN, ZOE);
  // Validates without searching, so no list exists afterwards. That holds in the second round too,
  // although the first leaves a history in the other profile: lists belong to a profile.
  const checked = await ask('batch_search', { filePath, validateOnly: true });
  expect(checked).toMatchObject({ rows: 3, rowFilter: null, matchingList: null, canRun: true });
  // Status is mapped to no field and can still serve as the row filter below.
  expect(checked.columnMapping).toMatchObject({ 'Last Name': 'lastName', Status: '' });
  expect(await ask('screening_lists')).toEqual([]);

  const screened = await run('batch_search', { filePath, rowFilter: { column: 'Status', values: ['new'] } });
  const { metadata, rows } = JSON.parse(screened.text);
  // Rows that the filter leaves out stay in the result as "filtered", so there are 3 rows and 1
  // match.
  expect(rows.map(({ status }: { status: string }) => status)).toEqual(['matched', 'filtered', 'filtered']);
  expect(screened.note).toMatchObject({
    outcome: 'complete',
    counts: { rows: 3, matched: 1 },
    profile: { profileId: id() },
    input: { fileName: 'people.csv', sha256: metadata.input.sha256 },
    history: { name: 'people', keyColumn: 'ID', keptDaysAfterLastRun: 30 },
  });
  // The search has made a list by itself. It isn't pinned and expires, unlike the one created by
  // hand below.
  const [history] = await ask('screening_lists');
  expect(history).toMatchObject({
    listId: screened.note.history.listId,
    pinned: false,
    runs: [{ counts: { rows: 3 } }],
  });
  expect(Date.parse(history.expiresAt)).toBeGreaterThan(Date.now());

  const list = { name: ' Watch list ', filePath, keyColumn: 'ID' };
  // The file's IDs 1, 2 and 3 are those of the history, so the tool names that list rather than
  // creating a second one. `allowMatchingList` insists on it.
  await expect(ask('screening_list_create', list)).rejects.toThrow(
    `This file belongs to the screening list "people" (${history.listId}): it shares 3 row ids with it.`,
  );
  const created = await ask('screening_list_create', { ...list, allowMatchingList: true });
  expect(created).toMatchObject({ name: 'Watch list', pinned: true, expiresAt: null, file: { rows: 3 }, runs: [] });
  const { listId } = created;
  await expect(ask('screening_list_open_run', { listId })).rejects.toThrow('The list has no run yet');

  // With nothing to compare with, the first run returns all its rows.
  const first = await run('screening_list_run', { listId });
  expect(JSON.parse(first.text).rows).toHaveLength(3);
  expect(first.note).toMatchObject({ comparedWithPreviousRun: false, counts: { matched: 1 } });
  // Takes Anna's record away, so that the next run loses its match. The poll makes sure that the
  // search has noticed.
  await ask('delete_records', { recordIds: [recordId] });
  await expect.poll(() => ask('search', { params: anna })).toMatchObject({ totalCount: 0 });
  // Zoe's row is missing, which is the one removed row.
  const newer = fileOf('people-2.csv', ANNA, BEN);
  // The preview stores nothing: the update after it still finds one row to remove.
  expect(await ask('screening_list_update', { listId, filePath: newer, previewOnly: true })).toEqual({
    columnsChanged: false,
    rows: { added: 0, removed: 1, changed: 0, unchanged: 2 },
  });
  expect(await ask('screening_list_update', { listId, filePath: newer })).toMatchObject({
    rows: { removed: 1 },
    list: { file: { fileName: 'people-2.csv', rows: 2 }, keyColumnEditable: false },
  });
  const second = await run('screening_list_run', { listId, format: 'csv' });
  // The first three cells of each line. Ben is unchanged and left out, Zoe has no row any more and
  // stands in the note, so only Anna follows the header.
  expect(second.text.split('\n').map((line) => line.split(',').slice(0, 3))).toEqual([
    ['row', 'status', 'change'],
    ['1', 'no-hit', 'match-lost'],
  ]);
  expect(second.note).toMatchObject({
    comparedWithPreviousRun: true,
    changes: { 'match-lost': 1, unchanged: 1, 'removed-row': 1 },
    configChanged: false,
    removedRows: [{ key: 'k:3', input: { 'First Name': 'Zoe' }, records: 0 }],
  });

  // The user may look at the same run, and goes on when the agent is done.
  const { runId } = second.note;
  await openScreeningListRun(listId, runId);
  // Without a `runId` the latest run is opened. It has to equal the answer of the run itself, text
  // and note.
  expect(await run('screening_list_open_run', { listId, format: 'csv' })).toEqual(second);
  const all = await run('screening_list_open_run', { listId, runId: first.note.runId, view: 'all' });
  // An earlier run keeps its own rows, so Zoe is still among them although the list's file has
  // changed.
  expect(JSON.parse(all.text).rows).toHaveLength(3);
  // The agent's reading has ended, but the user's has not. Once that is discarded too, the row
  // files must be gone.
  expect(findBatchSearchResult(runId)).not.toBeNull();
  await discardBatchSearch(runId);
  expect(rowFiles()).toEqual([]);

  // Each change is stored at once, also when the next one is refused.
  await expect(ask('screening_list_set', { listId, pinned: false, keyColumn: null })).rejects.toThrow('is fixed');
  expect(await ask('screening_list_set', { listId, name: 'Watched' })).toMatchObject({
    name: 'Watched',
    pinned: false,
  });
  expect(await ask('screening_list_delete', { listId })).toEqual({ deleted: listId });
  // The history that the one-off search made is a list of its own and outlives the deleted one.
  expect(await ask('screening_lists')).toMatchObject([{ listId: history.listId }]);
});

it('refuses what would find nothing, too much or more than an agent reads, and keeps nothing of it', async () => {
  const before = await ask('screening_lists');
  // One row above the thousand that may be returned without `savePath`.
  const lines = Array.from({ length: 1001 }, (_, n) => `x${n},Anna,Berg ${n},,`);
  const filePath = fileOf('long.csv', ...lines);
  // Valid by itself, so that the unknown column "First" is the only reason to refuse.
  const last = { 'Last Name': 'lastName' };
  for (const [args, refusal] of [
    [{}, 'The file has 1001 rows. Above 1000 rows, pass savePath'],
    [{ columnMapping: { ID: 'lastname' } }, 'cannot start:\n- No column is mapped to a search field.'],
    [{ searchRules: 'strict' }, '\n- This profile has no search rule set strict.'],
    [{ columnMapping: { ...last, First: 'firstName' } }, 'The file has no column "First". It has "ID", "First Name"'],
    [{ rowFilter: { column: 'Kind', values: ['a'] }, validateOnly: true }, 'The file has no column "Kind".'],
    [{ rowFilter: { column: 'ID', values: ['a'], exclude: true } }, 'Unrecognized key: "exclude"'],
    [{ filePath: join(folder, 'gone.csv') }, `"gone.csv" isn't there.`],
    [{ savePath: devNull }, 'is neither a file nor a folder.'],
    [{ savePath: join(filePath, 'new/run.json') }, 'long.csv is no folder.'],
  ] as const) {
    // The case comes after `filePath` and may replace it, as the one with "gone.csv" does.
    await expect(ask('batch_search', { filePath, ...args })).rejects.toThrow(refusal);
  }
  const lost = { name: 'Lost', filePath, columnMapping: { ...last, First: 'firstName' } };
  await expect(ask('screening_list_create', lost)).rejects.toThrow('The file has no column "First".');
  await expect(ask('screening_list_run', { listId: crypto.randomUUID() })).rejects.toThrow('No screening list');
  expect(await ask('screening_lists')).toEqual(before);

  // The size is no obstacle to creating a list; it counts when a run would have to return the
  // rows.
  const { listId } = await ask('screening_list_create', { name: 'Long', filePath });
  await expect(ask('screening_list_run', { listId })).rejects.toThrow('The list has 1001 rows. Above 1000 rows');
  // Two obstacles at once, no rows and no mapped column: the refusal has to list both.
  const unmapped = { name: 'Unmapped', filePath: fileOf('short.csv'), columnMapping: {}, allowMatchingList: true };
  const blocked = ask('screening_list_run', { listId: (await ask('screening_list_create', unmapped)).listId });
  await expect(blocked).rejects.toThrow('cannot start:\n- The file has no data rows.\n- No column is mapped');
  // With a path the result goes into the file, and the answer merely says where.
  const first = await run('screening_list_run', { listId, savePath: join(folder, 'run.json') });
  expect(first.text).toMatch(/^Saved \d+-byte JSON to .*run\.json$/);
  // A name of 300 characters is longer than common file systems take, so writing fails after the
  // search is done. The run must not be lost with it.
  const unwritable = run('screening_list_run', { listId, savePath: join(folder, 'n'.repeat(300)) });
  await expect(unwritable).rejects.toThrow(/^E\w+: .* The run is kept: read it with .*open_run/);
  const all = ask('screening_list_open_run', { listId, view: 'all' });
  await expect(all).rejects.toThrow('1001 rows to return. Above 1000 rows');
  // The latest run is the one that couldn't be written. Compared with the run before it nothing
  // has changed, so the default view has no rows and stays below the limit that "all" exceeds.
  expect(JSON.parse((await run('screening_list_open_run', { listId })).text).rows).toEqual([]);
  expect(rowFiles()).toEqual([]);
});

it('tells how far it is, goes on without the window, and writes nothing once it is cancelled', async () => {
  // With 0 days, searches leave no history. The setting changes twice below, to show what would be
  // recorded.
  persistence.setScreeningRetentionDays(0);
  const lists = await ask('screening_lists');
  // Enough rows for the search to be caught in the middle.
  const filePath = fileOf('many.csv', ...Array.from({ length: 20_000 }, (_, n) => `${n},Anna ${n},Berg,1980-02-03,`));
  const saved = join(folder, 'saved');
  mkdirSync(saved);
  // The file is named by its day, which may end before the search does.
  const days = [0, 3_600_000].map((laterMs) => exportStamp(new Date(Date.now() + laterMs)));
  // One name, or two if midnight is less than an hour away.
  const names = [...new Set(days)].map((day) => `batch-search-${day}.csv`);
  // Files already there under the expected names: their text shows whether a search has written.
  for (const name of names) writeFileSync(join(saved, name), 'earlier');
  const texts = () => readdirSync(saved).map((name) => readFileSync(join(saved, name), 'utf8'));

  const args = { filePath, format: 'csv', savePath: saved };
  const told: { progress: number; total?: number | undefined; message?: string | undefined }[] = [];
  const onprogress = (progress: (typeof told)[number]) => told.push(progress);
  const cancelling = new AbortController();
  const options = { onprogress, signal: cancelling.signal };
  // Not awaited, as the test goes on while it searches.
  const cancelled = agent.call('vandrel_amblet_batch_search', args, options);
  await expect.poll(() => told.at(-1)?.progress).toBeGreaterThan(0);
  const [searched] = runningEngines(people);
  // Halts the engine's process, so the search can't finish until it is continued below.
  process.kill(searched!, 'SIGSTOP'); // so that it is still under way when others ask
  // The first message comes before the rows have been counted.
  expect(told[0]).toMatchObject({ progress: 0, message: '0 of 0 rows' });
  expect(told.at(-1)).toMatchObject({ total: 20_000, message: expect.stringMatching(/^\d+ of 20000 rows$/) });

  await giveUpSearches(); // as when the page is loaded again
  const more = { filePath: fileOf('few.csv', ANNA, BEN), format: 'csv' };
  // A function, as it is called now to be refused and polled later until it succeeds.
  const searchOther = () => other.call('vandrel_amblet_batch_search', more);
  // With a retention of 30 days a history would be kept, so an unchanged list of lists shows that
  // the refused search has left nothing. "Already running" also proves that the agent's search has
  // survived the page.
  persistence.setScreeningRetentionDays(30);
  const kept = await ask('screening_lists');
  expect(await searchOther()).toMatchObject({ isError: true, texts: [expect.stringContaining('already running')] });
  expect(await ask('screening_lists')).toEqual(kept);
  persistence.setScreeningRetentionDays(0);

  // Cancelled before the engine continues, or the search might still complete and write its file.
  cancelling.abort();
  await expect(cancelled).rejects.toThrow();
  process.kill(searched!, 'SIGCONT');
  // The cancelled search may take a moment to end, and others are refused until then.
  await expect.poll(searchOther).toMatchObject({ isError: false });
  expect(texts()).toEqual(names.map(() => 'earlier'));
  // A completed search does replace the earlier file, under the same name: a header and two rows
  // make 3 lines.
  const { note } = await run('batch_search', { ...more, savePath: saved });
  expect(note).not.toHaveProperty('history');
  expect(readdirSync(saved).sort()).toEqual(names);
  expect(
    texts()
      .find((text) => text !== 'earlier')
      ?.split('\n'),
  ).toHaveLength(3);
  // Keeping 0 days has removed the histories; pinned lists remain.
  expect(await ask('screening_lists')).toEqual(lists.filter(({ pinned }: { pinned: boolean }) => pinned));

  // What the user searches stays.
  const { listId } = await ask('screening_list_create', { name: 'Many', filePath, allowMatchingList: true });
  // Resolved once a row is done, so that the deletion is tried during the search and not before
  // it.
  const began = Promise.withResolvers<void>();
  const stopping = new AbortController();
  // Started through the service under an id of its own, as a search by the user rather than by an
  // agent.
  const search = runScreeningList(listId, 'bs_user', {
    onProgress: ({ done }) => done > 0 && began.resolve(),
    signal: stopping.signal,
  });
  await began.promise;
  await expect(ask('screening_list_delete', { listId })).rejects.toThrow('"Many" is being searched');
  stopping.abort();
  // The stopped search has to end before the list can be deleted. It resolves when aborted, so no
  // catch is needed.
  await search;
  await discardBatchSearch('bs_user');
  expect(await ask('screening_list_delete', { listId })).toEqual({ deleted: listId });
  expect(rowFiles()).toEqual([]);
});
