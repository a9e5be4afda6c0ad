import { join } from 'node:path';
import type { BatchSearchPlan, BatchSearchProgress, BatchSearchResult } from '../../../shared/batch-search.ts';
import type { CheckedFile } from '../../../shared/batch-search-preflight.ts';
import type { BatchSearchPage } from '../../../shared/batch-search-table.ts';
import type {
  BatchSearchPreflight,
  BatchSearchRequest,
  BatchSearchRowsRequest,
} from '../../../shared/ipc-contracts/screening.ts';
import { indexSearchRuleSet, searchRuleSetNames } from '../../../shared/rule-fields.ts';
import type { WrittenValue } from '../../../shared/wire/value-slices.ts';
import { appDataDir } from '../../app-data-dir.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { readInThread } from '../../file-reader/file-reader.ts';
import { log } from '../../logger.ts';
import { appVersion } from '../../program-files.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { CallThread } from '../../thread-calls.ts';
import { vandrelRuntime } from '../../vandrel/runtime.ts';
import { temporaryPath } from '../../write-atomic.ts';
import { readyProfileId } from '../connection.ts';
import { BatchSearchError } from './batch-search-error.ts';
import type { SuggestedMapping } from './file-calls.ts';
import type { SearchCalls } from './search-calls.ts';
import { resolveSearchTarget } from './search-target.ts';

/** Finished runs that can still be looked at. */
const MAX_KEPT_RUNS = 2;

export interface RunHooks {
  onProgress?: (progress: BatchSearchProgress) => void;
  signal?: AbortSignal | undefined;
  /** False for a result that the caller itself discards, and that takes no other one's place. */
  keep?: boolean;
}

interface ActiveRun {
  runId: string;
  onProgress: (progress: BatchSearchProgress) => void;
  /** Somebody still wants to see its result. */
  isWanted: boolean;
  isCanceled: boolean;
}

let active: ActiveRun | undefined;
/** The oldest first. */
const kept = new Map<string, BatchSearchResult>();
const aside = new Map<string, BatchSearchResult>();

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './search-thread.ts' : './batch-search.js', import.meta.url);

/** Searches files, and keeps the rows of all runs. */
export const searchThread = new CallThread<SearchCalls>(program, {
  name: 'batch-search',
  outOfMemory: 'There is not enough memory for this search.',
  idleMs: 10 * 60_000,
  isNeeded: () => kept.size + aside.size > 0,
  onMessage: (progress) => active?.onProgress(progress as BatchSearchProgress),
  onEnd() {
    kept.clear();
    aside.clear();
  },
});

export async function planBatchSearch(): Promise<BatchSearchPlan> {
  const { ruleConfig, capabilities } = await resolveSearchTarget();
  const { searchRules: canSelectRuleSet, ...rest } = capabilities;
  const ruleSets = searchRuleSetNames(ruleConfig?.raw).map((name) => ({
    name,
    ruleCount: indexSearchRuleSet(ruleConfig?.raw, name)?.rules.length ?? null,
  }));
  return {
    ruleSets: ruleSets.length > 0 ? ruleSets : [{ name: 'default', ruleCount: null }],
    ruleConfigKnown: ruleConfig !== null,
    canSelectRuleSet,
    capabilities: rest,
  };
}

export async function preflightBatchSearchRequest(request: BatchSearchPreflight): Promise<CheckedFile> {
  return readInThread('checkFile', request, await resolveSearchTarget());
}

/** The mapping that a file gets without asking. */
export async function suggestBatchSearch(filePath: string): Promise<SuggestedMapping> {
  const { recordConfig, searchFields } = await resolveSearchTarget();
  return readInThread('suggestMapping', filePath, { id: recordConfig.id, fields: searchFields });
}

/** Follows whether the profile that is connected now stays so, in memory that the searching thread sees at once. */
function watchConnection(profileId: string): { isConnected: Int32Array; stop: () => void } {
  const isConnected = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT)).fill(1);
  const look = () => {
    if (readyProfileId() !== profileId) Atomics.store(isConnected, 0, 0);
  };
  look();
  vandrelRuntime.on('change', look);
  const stopListening = externalConnection.onStateChange(look);
  const stop = () => {
    vandrelRuntime.off('change', look);
    stopListening();
  };
  return { isConnected, stop };
}

/** Searches a file row by row. A run that is cancelled or fails on its way has a result, too. */
export async function runBatchSearch(request: BatchSearchRequest, hooks: RunHooks = {}): Promise<BatchSearchResult> {
  return holdRun(request.runId, hooks, () => searchFile(request));
}

/** For what makes a result and more of it than a search: it counts as one run until `run` is through. */
export async function holdRun(
  runId: string,
  { onProgress = () => {}, signal, keep = true }: RunHooks,
  run: () => Promise<BatchSearchResult>,
): Promise<BatchSearchResult> {
  if (active) throw new BatchSearchError('already-running');
  const own: ActiveRun = { runId, onProgress, isWanted: true, isCanceled: signal?.aborted ?? false };
  active = own;
  const cancel = () => cancelBatchSearch(runId);
  signal?.addEventListener('abort', cancel);
  try {
    const none = { total: 0, done: 0, matched: 0, noHit: 0, skipped: 0, filtered: 0, errors: 0 };
    onProgress({ runId, phase: 'reading', ...none });
    const result = await run();
    if (!own.isWanted) await searchThread.ask('discard', runId);
    else if (keep) await keepBatchSearchResult(result);
    else aside.set(runId, result);
    return result;
  } catch (error) {
    await searchThread.ask('discard', runId).catch(() => {});
    throw error;
  } finally {
    signal?.removeEventListener('abort', cancel);
    active = undefined;
  }
}

/** The search itself; its rows stay in the thread until they are discarded. */
export async function searchFile(request: BatchSearchRequest): Promise<BatchSearchResult> {
  const target = await resolveSearchTarget();
  const { isConnected, stop } = watchConnection(target.profile.profileId);
  const rowsPath = temporaryPath(join(appDataDir, 'batch-search'));
  try {
    const answer = await searchThread.ask('search', {
      request,
      target,
      isConnected,
      isCanceled: active?.isCanceled ?? false,
      rowsPath,
      ambletVersion: appVersion,
    });
    if ('blocked' in answer) throw new BatchSearchError('blocked', undefined, answer.blocked);
    const { outcome, counts } = answer.metadata;
    if (outcome !== 'complete') {
      const done = counts.rows - counts.notRun;
      log.warn(`[batch-search] run ${request.runId} ${outcome} after ${done} of ${counts.rows} rows`);
    }
    return answer;
  } finally {
    stop();
  }
}

/** Another id than that of the active run does nothing. */
export function cancelBatchSearch(runId = active?.runId): void {
  if (!active || runId !== active.runId) return;
  // The thread may not have heard of the run yet.
  active.isCanceled = true;
  void searchThread.ask('cancel', active.runId);
}

/** Keeps a result to be looked at, in the place of the oldest one if need be. */
export async function keepBatchSearchResult(result: BatchSearchResult): Promise<void> {
  kept.delete(result.metadata.runId);
  kept.set(result.metadata.runId, result);
  for (const runId of [...kept.keys()].slice(0, -MAX_KEPT_RUNS)) await discardBatchSearch(runId);
}

/** The run under way is not kept either, when it ends. */
export async function discardBatchSearch(runId: string): Promise<void> {
  if (active?.runId === runId) active.isWanted = false;
  const isHeld = kept.delete(runId) || aside.delete(runId);
  if (isHeld) await searchThread.ask('discard', runId);
}

export function getBatchSearchResult(runId: string): BatchSearchResult {
  const result = kept.get(runId) ?? aside.get(runId);
  if (!result) throw BatchSearchError.unknownRun(runId);
  return result;
}

/** Some rows of a run, on their way to the page. */
export async function getBatchSearchRows(request: BatchSearchRowsRequest): Promise<WrittenValue<BatchSearchPage>> {
  getBatchSearchResult(request.runId);
  return searchThread.forPage('page', request);
}

export interface DocumentOptions {
  format: 'csv' | 'json';
  /** "changes" leaves out the rows that are as they were in the list's run before. */
  view?: BatchSearchRowsRequest['view'];
}

/** A run as one text, for the page and for agents. Look at `fitsIntoText` first. */
export async function batchSearchText(runId: string, { format, view }: DocumentOptions): Promise<WrittenValue<string>> {
  getBatchSearchResult(runId);
  return searchThread.forPage('documentText', runId, format, view);
}

/** Writes a run into a file that the user chose. */
export const writeBatchSearch = finishedBeforeQuit(
  async (path: string, runId: string, { format, view }: DocumentOptions): Promise<void> => {
    getBatchSearchResult(runId);
    await searchThread.ask('writeDocument', path, runId, format, view);
  },
);
