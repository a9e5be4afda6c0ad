/*
 * Drives searches against a stubbed bridge and checks two things: the state that a tab ends up
 * with, and the order of calls that the main process got. Runs stay open until a test finishes
 * them, and progress is sent by hand, so a test can close a tab or cancel at an exact moment. The
 * tab store is shared by all tests and therefore emptied before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { BatchSearchResult } from '../../../shared/batch-search.ts';
import type { FileProfile } from '../../../shared/file-profile.ts';
import { isTabAtWork } from '../workspace/tabs-at-work.ts';
import { cancelRun, type RunPlace, runDraft, runList } from './run-search.ts';
import { forgetClosedTabs, type SearchDraft, searchTabs, showInTab } from './search-tabs.ts';

/** The calls that the main process got, and what it answers in place of success. */
let calls: string[];
/**
 * Error text by call name; a call without an entry succeeds.
 */
let failing: Record<string, string>;
/**
 * Runs that were let through, in order of their start. A refused one isn't among them.
 */
let runs: { id: string; finish: () => void }[];
/**
 * Reaches the listener of the latest run only, since each new one overwrites it.
 */
let sendProgress: (progress: object) => void;
/** Of the file as it is when the search begins. */
let columns: string[];

beforeEach(() => {
  // Closing the tabs left by the last test can itself cancel and discard runs, so it has to come
  // before `calls` is replaced.
  forgetClosedTabs(() => false);
  calls = [];
  failing = {};
  runs = [];
  columns = ['Name', 'Born'];
  const call =
    <Answer>(name: string, answer: (runId: string) => Answer) =>
    async (...args: unknown[]) => {
      // Noted before the failure is thrown, so refused calls are in the list too.
      calls.push(name);
      if (failing[name]) throw new Error(failing[name]);
      // The last argument is the run id for `run`, `cancel` and `discard`; the other answers
      // ignore it.
      return answer(String(args.at(-1)));
    };
  const result = (runId: string) =>
    ({ metadata: { runId, counts: {}, searchRules: {}, input: {} } }) as unknown as BatchSearchResult;
  // The promise stays pending until `finish` is called, as a search would that is still going on.
  const begin = (id: string) =>
    new Promise<BatchSearchResult>((resolve) => runs.push({ id, finish: () => resolve(result(id)) }));
  const vandrel = {
    analytics: { track: async () => null },
    batchSearch: {
      // Not wrapped in `call`: the check of the file never shows up in `calls`. It reads `columns`
      // when it is asked, so a test can change them first.
      preflight: async () => ({ columns }),
      start: call('start', () => begin('plain')),
      cancel: call('cancel', () => null),
      discard: call('discard', () => null),
      onProgress(follow: typeof sendProgress) {
        sendProgress = follow;
        return () => {};
      },
    },
    screeningLists: {
      getRetention: call('getRetention', () => 30),
      create: call('create', () => ({ id: 'new-list', versions: [] })),
      remove: call('remove', () => null),
      run: call('run', begin),
    },
  };
  vi.stubGlobal('window', { vandrel });
});

/**
 * Gives back key and values as text, so that a test can see both in an error.
 */
const t = ((key: string, values: object) => `${key} ${JSON.stringify(values)}`) as unknown as RunPlace['t'];
const place: RunPlace = { tabId: 'tab', connection: 'local', onResult: () => {}, t };
const file = { filePath: '/in/people.csv', columns: ['Name', 'Born', 'Note'] } as unknown as FileProfile;
const mapping = { Name: 'lastName', Born: 'dateOfBirth', Note: '' };
const draft = { file, mapping } as unknown as SearchDraft;
const shown = () => searchTabs.get('tab');

it('keeps a file as a list, and takes the list away again when its first run is refused', async () => {
  failing = { run: "Error invoking remote method 'x': BatchSearchError: Another search is running." };
  await runDraft(place, draft);
  // `remove` comes last: the list had been made before its run was refused.
  expect(calls).toEqual(['getRetention', 'create', 'run', 'remove']);
  expect(shown()).toMatchObject({ step: 'running', run: { error: 'Another search is running.', job: { draft } } });
});

it('stays at the mapping when the file can’t be kept', async () => {
  failing = { create: 'Error: The disk is full.' };
  await runDraft(place, draft);
  expect(shown()).toMatchObject({ step: 'mapping', draft, error: 'The disk is full.', isStarting: false });
});

it('searches no file that has lost a mapped column meanwhile', async () => {
  columns = ['Name'];
  await runDraft(place, draft);
  // `Note` is absent from `columns` as well, yet only `Born` is named. The backslashes stem from
  // `t`, which turns the already quoted name into JSON.
  const error = 'main.fileProblem.columnsGone {"file":"people.csv","columns":"\\"Born\\""}';
  expect(shown()).toMatchObject({ step: 'mapping', draft, error, isStarting: false });
  expect(calls).toEqual([]);
});

it('keeps nothing when it can’t be told for how long', async () => {
  failing = { getRetention: 'no settings' };
  // Not awaited, because nobody finishes this run and the promise would stay pending.
  void runDraft(place, draft);
  await expect.poll(() => calls).toEqual(['getRetention', 'start']);
});

it('ends the run of a closed tab, and shows nothing of it when its result comes later', async () => {
  const running = runList(place, { id: 'list', name: 'People' });
  await expect.poll(() => runs).toHaveLength(1);
  forgetClosedTabs((id) => id === 'another tab');
  // `splice(0)` empties the list while reading it, so the check at the end sees only what came
  // after the tab was closed.
  expect(calls.splice(0)).toEqual(['run', 'cancel', 'discard']);
  runs[0]!.finish();
  await running;
  expect(shown()).toEqual({ step: 'new' });
  expect(calls).toEqual([]);
});

it('lets go of a run when the last tab that shows it is closed', () => {
  const result = { metadata: { runId: 'shared' } } as BatchSearchResult;
  showInTab('tab', { step: 'results', result });
  // Opening a run counts as showing it, so closing the first tab must not end it.
  showInTab('other tab', { step: 'opening', runId: 'shared' });
  forgetClosedTabs((id) => id === 'other tab');
  // The tab goes from opening to results of the same run, which therefore stays.
  showInTab('other tab', { step: 'results', result });
  expect(calls).toEqual([]);
  forgetClosedTabs(() => false);
  expect(calls).toEqual(['cancel', 'discard']);
});

// Results survive their tab only with a list, a complete outcome and no `notKept`; each case after
// the first breaks just one of these. The metadata has no run id, so replacing it in the tab ends
// nothing.
it.each([
  ['that their list keeps', { list: {}, outcome: 'complete' }, {}, false],
  ['of a file that is no list', { outcome: 'complete' }, {}, true],
  ['of a run that ended early', { list: {}, outcome: 'failed' }, {}, true],
  ['that the disk had no room for', { list: {}, outcome: 'complete' }, { notKept: 'The disk is full.' }, true],
])('tells whether results %s would be lost with their tab', (_case, metadata, more, areLost) => {
  showInTab('tab', { step: 'results', result: { metadata, ...more } as unknown as BatchSearchResult });
  expect(isTabAtWork('tab')).toBe(areLost);
});

it('cancels once more what had not begun yet, and lets the rows of an earlier run go', async () => {
  const first = runList(place, { id: 'list', name: 'People' });
  await expect.poll(() => runs).toHaveLength(1);
  const { id, finish } = runs[0]!;
  cancelRun('tab', id);
  sendProgress({ runId: 'another', phase: 'searching' });
  sendProgress({ runId: id, phase: 'searching' });
  // One `cancel` comes from the user's click, the second from the first progress of that run. The
  // progress of another run causes none.
  expect(calls.splice(0)).toEqual(['run', 'cancel', 'cancel']);
  finish();
  await first;
  expect(shown()).toMatchObject({ step: 'results', result: { metadata: { runId: id } } });

  void runList(place, { id: 'list', name: 'People' });
  await expect.poll(() => runs).toHaveLength(2);
  // Until the second run reports progress, the first results stay in the tab and their rows must
  // not be discarded.
  expect(calls.splice(0)).toEqual(['run']);
  sendProgress({ runId: runs[1]!.id, phase: 'reading' });
  expect(shown()).toMatchObject({ step: 'running', run: { id: runs[1]!.id } });
  // These two are for the first run, whose results have just been replaced.
  expect(calls).toEqual(['cancel', 'discard']);
});

it('keeps earlier results when the next run is refused, and ends one whose tab was closed before it began', async () => {
  const result = { metadata: { runId: 'earlier' } } as BatchSearchResult;
  showInTab('tab', { step: 'results', result });
  failing = { run: 'Error: Another search is running.' };
  await runList(place, { id: 'list', name: 'People' });
  // The earlier results are still the same object, now with the reason beside them; no call has
  // ended their run.
  expect(shown()).toEqual({ step: 'results', result, error: 'Another search is running.' });
  expect(calls.splice(0)).toEqual(['run']);

  failing = {};
  void runList(place, { id: 'list', name: 'People' });
  await expect.poll(() => runs).toHaveLength(1);
  forgetClosedTabs(() => false);
  // `cancel` and `discard` are for the earlier run here, the only one that the tab showed.
  expect(calls.splice(0)).toEqual(['run', 'cancel', 'discard']);
  sendProgress({ runId: runs[0]!.id, phase: 'reading' });
  // This pair is for the new run: its first progress finds no tab that shows it.
  expect(calls).toEqual(['cancel', 'discard']);
});
