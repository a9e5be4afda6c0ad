/*
 * Starts searches and keeps their tab in step with them. A draft is checked, usually stored as a
 * list and then launched; a list is launched directly. Both ways end in `run`, which makes the run
 * id, follows the progress and puts the result or the error into the tab. The user can close or
 * reuse a tab during each wait, so what follows first compares the tab's state with the one it
 * left there.
 */
import type { TFunction } from 'i18next';
import type { BatchSearchMetadata, BatchSearchResult } from '../../../shared/batch-search.ts';
import { baseName } from '../../../shared/file-names.ts';
import { guessKeyColumn, listNameFor, missingColumns } from '../../../shared/screening-list.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { track } from '../../lib/track.ts';
import {
  endUnlessShown,
  isRunShown,
  type SearchDraft,
  type SearchJob,
  type SearchRun,
  searchTabs,
  showInTab,
} from './search-tabs.ts';

/** Where a run is shown. */
export interface RunPlace {
  tabId: string;
  connection: 'external' | 'local';
  /**
   * Called only when the tab still shows the run as its result arrives.
   */
  onResult: (metadata: BatchSearchMetadata) => void;
  t: TFunction;
}

/** Screens the file of a draft. It is kept as a list, unless the user keeps no history. */
export async function runDraft(place: RunPlace, draft: SearchDraft): Promise<void> {
  const { tabId } = place;
  // Serves as the mark of this attempt: later steps check whether the tab still holds this very
  // object. A copy with equal values would not pass.
  const starting = { step: 'mapping', draft, error: null, isStarting: true } as const;
  showInTab(tabId, starting);
  const { screeningLists, batchSearch } = vandrelBridge();
  const { file, mapping: columnMapping, ruleSet: searchRules, rowFilter } = draft;
  const request = { filePath: file.filePath, columnMapping, searchRules, rowFilter };
  // Back to the mapping with a reason, unless the tab has moved on; then the error is dropped.
  const stay = (error: string) => {
    if (searchTabs.get(tabId) === starting) showInTab(tabId, { ...starting, error, isStarting: false });
  };
  try {
    const checked = await batchSearch.preflight({ filePath: file.filePath, columnMapping, searchRules });
    const columns = missingColumns(checked.columns, { columnMapping, rowFilter });
    if (columns.length > 0) {
      const values = { file: baseName(file.filePath), columns: columns.map((column) => `"${column}"`).join(', ') };
      return stay(place.t('main.fileProblem.columnsGone', values));
    }
  } catch (error) {
    return stay(ipcErrorMessage(error));
  }
  // A setting that can't be read counts as 0 days, so in doubt nothing is stored.
  const keepDays = await screeningLists.getRetention().catch(() => 0);
  const job: SearchJob = { kind: 'file', draft };
  if (keepDays === 0) {
    if (searchTabs.get(tabId) !== starting) return;
    return run(place, job, (runId) => batchSearch.start({ ...request, runId }));
  }

  let listId: string;
  try {
    // The key column of a known format wins over a guess from the column names.
    const keyColumn = draft.suggestion?.format.keyColumn ?? guessKeyColumn(file.columns);
    const name = listNameFor(file.filePath);
    const list = await screeningLists.create({ ...request, name, keyColumn, permanent: false });
    listId = list.id;
    track('Screening List Created', {
      rows: list.versions.at(-1)?.rows ?? 0,
      keyed: keyColumn === null ? 'no' : 'yes',
      filtered: rowFilter === null ? 'no' : 'yes',
      permanent: 'no',
    });
  } catch (error) {
    return stay(ipcErrorMessage(error));
  }
  // A list whose first run never began is of no use: the next attempt makes another one.
  const removeList = () =>
    screeningLists.remove(listId).catch((error) => console.error('[batch-search] failed to remove a list', error));
  // The list exists by now, so an attempt that the tab has left must take it away before it stops.
  if (searchTabs.get(tabId) !== starting) return void (await removeList());
  const launch = async (runId: string) => {
    try {
      return await screeningLists.run(listId, runId);
    } catch (error) {
      // `removeList` logs its own failure, so the error that reaches the tab is the one of the
      // run.
      await removeList();
      throw error;
    }
  };
  return run(place, job, launch);
}

/** Screens the file of a list once more. */
export function runList(place: RunPlace, list: { id: string; name: string }): Promise<void> {
  const job: SearchJob = { kind: 'list', listId: list.id, name: list.name };
  return run(place, job, (runId) => vandrelBridge().screeningLists.run(list.id, runId));
}

/**
 * Shows a run in its tab, as long as the tab shows this run. Earlier results stay in view until it has begun: while
 * another search goes on it is refused, and they may be kept nowhere else.
 */
async function run(
  { tabId, connection, onResult, t }: RunPlace,
  job: SearchJob,
  launch: (runId: string) => Promise<BatchSearchResult>,
): Promise<void> {
  // Made here and not by the main process, so that progress can be matched and a cancel sent
  // before `launch` has answered.
  const id = `bs_${crypto.randomUUID()}`;
  const before = searchTabs.get(tabId);
  const begin = () =>
    showInTab(tabId, { step: 'running', run: { id, job, progress: null, isCanceling: false, error: null } });
  // With earlier results in the tab, `begin` waits for the first progress of this run; otherwise
  // the tab shows it at once.
  if (before.step !== 'results') begin();
  const isShown = () => shownRun(tabId)?.id === id;
  const { batchSearch } = vandrelBridge();
  let agentRunId: string | undefined;
  // Subscribed before `launch`, so that early progress isn't missed.
  const stopFollowing = batchSearch.onProgress((progress) => {
    // Of searches that no tab shows it tells only whoever is refused because of them.
    if (progress.runId !== id && !isRunShown(progress.runId)) agentRunId = progress.runId;
    if (progress.runId !== id) return;
    // The first progress proves that the run was not refused. `showInTab` now replaces the earlier
    // results and lets go of their run if no other tab shows it.
    if (searchTabs.get(tabId) === before) begin();
    changeRun(tabId, id, { progress });
    // The user may have been faster than the main process: what hasn't begun can't be canceled.
    if (!isShown()) endUnlessShown(id);
    else if (shownRun(tabId)?.isCanceling) void batchSearch.cancel(id);
  });
  try {
    const result = await launch(id);
    // Counted even if the tab is gone, hence before the check.
    trackRun(result.metadata, connection);
    if (!isShown()) return;
    showInTab(tabId, { step: 'results', result });
    onResult(result.metadata);
  } catch (failure) {
    // If progress of a run that no tab shows was heard meanwhile, the message names an agent's
    // search instead of the failure itself.
    const error = agentRunId ? t('batchSearch.run.agentSearching') : ipcErrorMessage(failure);
    const refusal = { error, agentRunId };
    // Refused before it began: the earlier results stay and get the reason beside them. In the
    // other case the error goes to the run, and `changeRun` drops it if the tab shows something
    // else.
    if (before.step === 'results' && searchTabs.get(tabId) === before) searchTabs.set(tabId, { ...before, ...refusal });
    else changeRun(tabId, id, refusal);
  } finally {
    stopFollowing();
  }
}

/**
 * The flag is set as well as the call made: if the call came too early, the progress listener sees
 * the flag and cancels again.
 */
export function cancelRun(tabId: string, runId: string): void {
  changeRun(tabId, runId, { isCanceling: true });
  void vandrelBridge().batchSearch.cancel(runId);
}

/**
 * Undefined for each step but `running`, so a run that still waits behind earlier results doesn't
 * count as shown.
 */
function shownRun(tabId: string): SearchRun | undefined {
  const state = searchTabs.get(tabId);
  return state.step === 'running' ? state.run : undefined;
}

/**
 * Does nothing once the tab shows another run. The run id stays the same, so a plain `set` is
 * enough and there is no run to end.
 */
function changeRun(tabId: string, runId: string, change: Partial<SearchRun>): void {
  const shown = shownRun(tabId);
  if (shown?.id === runId) searchTabs.set(tabId, { step: 'running', run: { ...shown, ...change } });
}

function trackRun(
  { counts, outcome, searchRules, list }: BatchSearchMetadata,
  connection: RunPlace['connection'],
): void {
  const { rows, matched, noHit, skipped, filtered, error: errors } = counts;
  // The name of any other rule set is not sent, only that it is a custom one.
  const { used } = searchRules;
  track('Batch Search Run', {
    connection,
    rows,
    matched,
    noHit,
    skipped,
    filtered,
    errors,
    outcome,
    ruleSet: used === 'default' || used === 'related' ? used : 'custom',
    list: !list ? 'none' : list.previousRunId ? 'compared' : 'first',
  });
}
