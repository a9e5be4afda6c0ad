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
import type { InstanceTarget } from '../../external/transport.ts';
import { fileReader } from '../../file-reader/file-reader.ts';
import { log } from '../../logger.ts';
import { appVersion } from '../../program-files.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { keyedQueue } from '../../serial-queue.ts';
import { CallThread } from '../../thread-calls.ts';
import { vandrelRuntime } from '../../vandrel/runtime.ts';
import { temporaryPath } from '../../write-atomic.ts';
import { readyProfileId } from '../connection.ts';
import { BatchSearchError } from './batch-search-error.ts';
import type { SuggestedMapping, screeningFileCalls } from './file-calls.ts';
import type { SearchCalls } from './search-calls.ts';
import { resolveSearchTarget } from './search-target.ts';

const filesThread = fileReader.knowing<typeof screeningFileCalls>();

export interface RunHooks {
  onProgress?: (progress: BatchSearchProgress) => void;
  signal?: AbortSignal | undefined;
  reader?: Reader | undefined;
}

/** Who looks at a run, and discards it: the page, unless a call of an agent has named itself. */
export type Reader = string;
const PAGE: Reader = 'page';

interface ActiveRun {
  runId: string;
  reader: Reader;
  onProgress: (progress: BatchSearchProgress) => void;
  last: BatchSearchProgress;
  isCanceled: boolean;
  ended: PromiseWithResolvers<void>;
}

let active: ActiveRun | undefined;
/** What the run under way searches, if that runs elsewhere. */
let instance: InstanceTarget | undefined;
/** What somebody looks at, or waits to see: the result is null until it is there. */
const held = new Map<string, { result: BatchSearchResult | null; readers: Set<Reader> }>();

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './search-thread.ts' : './batch-search.js', import.meta.url);

/** Searches files, and keeps the rows of all runs. */
export const searchThread = new CallThread<SearchCalls>(program, {
  name: 'batch-search',
  outOfMemory: 'There is not enough memory for this search.',
  idleMs: 10 * 60_000,
  isNeeded: () => held.size > 0,
  onMessage(progress) {
    if (!active) return;
    active.last = progress as BatchSearchProgress;
    active.onProgress(active.last);
  },
  onQuestion: async (refusedToken) => instance?.token(refusedToken as string | undefined),
  onEnd: () => held.clear(),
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
  return filesThread.ask('checkFile', request, await resolveSearchTarget());
}

/** The mapping that a file gets without asking. */
export async function suggestBatchSearch(filePath: string): Promise<SuggestedMapping> {
  const { recordConfig, searchFields } = await resolveSearchTarget();
  return filesThread.ask('suggestMapping', filePath, { id: recordConfig.id, fields: searchFields });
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

/** Whether a search of the window is under way. */
export const isPageSearching = (): boolean => active?.reader === PAGE && !active.isCanceled;

/** Searches a file row by row. A run that is cancelled or fails on its way has a result, too. */
export async function runBatchSearch(request: BatchSearchRequest, hooks: RunHooks = {}): Promise<BatchSearchResult> {
  return holdRun(request.runId, hooks, () => searchFile(request));
}

/**
 * For what makes a result and more of it than a search: it counts as one run until `run` is through. While another one is
 * under way, it is refused; one that was cancelled is waited for.
 */
export async function holdRun(
  runId: string,
  { onProgress = () => {}, signal, reader = PAGE }: RunHooks,
  run: () => Promise<BatchSearchResult>,
): Promise<BatchSearchResult> {
  while (active?.isCanceled) await active.ended.promise;
  if (active) {
    if (reader === PAGE) onProgress(active.last); // so that it learns which one: it shows none of the agents'
    throw new BatchSearchError('already-running');
  }
  const none = { total: 0, done: 0, matched: 0, noHit: 0, skipped: 0, filtered: 0, errors: 0 };
  const last: BatchSearchProgress = { runId, phase: 'reading', ...none };
  const ended = Promise.withResolvers<void>();
  active = { runId, reader, onProgress, last, isCanceled: signal?.aborted ?? false, ended };
  const cancel = () => cancelBatchSearch(runId);
  signal?.addEventListener('abort', cancel);
  try {
    onProgress(last);
    return await holdResult(runId, run, reader);
  } finally {
    signal?.removeEventListener('abort', cancel);
    active = undefined;
    ended.resolve();
  }
}

/** A run may be given up and opened again before the thread has done either. */
const inTurn = keyedQueue();

/** A thread that ends meanwhile has let go of everything. */
const letGo = (runId: string): Promise<void> => searchThread.ask('discard', runId).catch(() => {});

/** Holds what `make` leaves in the searching thread until it is discarded, which may be before it is there. */
export async function holdResult(
  runId: string,
  make: () => Promise<BatchSearchResult>,
  reader = PAGE,
): Promise<BatchSearchResult> {
  if (!held.has(runId)) held.set(runId, { result: null, readers: new Set() });
  held.get(runId)!.readers.add(reader);
  return inTurn(runId, async () => {
    try {
      const result = await make();
      const run = held.get(runId);
      if (run) run.result = result;
      return result;
    } catch (error) {
      if (!findBatchSearchResult(runId)) leave(runId, reader);
      throw error;
    } finally {
      if (!held.has(runId)) await letGo(runId);
    }
  });
}

/** The search itself; its rows stay in the thread until they are discarded. */
export async function searchFile(request: BatchSearchRequest): Promise<BatchSearchResult> {
  const target = await resolveSearchTarget();
  const { profileId } = target.profile;
  instance = 'schema' in target.engine ? externalConnection.connected(profileId).target : undefined;
  const { isConnected, stop } = watchConnection(profileId);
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
  searchThread.ask('cancel', active.runId).catch(() => {});
}

function leave(runId: string, reader: Reader): void {
  const readers = held.get(runId)?.readers;
  readers?.delete(reader);
  if (readers?.size === 0) held.delete(runId);
}

/** Lets go of a run that nobody else looks at. One under way is not held, either, when it ends. */
export async function discardBatchSearch(runId: string, reader = PAGE): Promise<void> {
  const isThere = findBatchSearchResult(runId) !== null;
  leave(runId, reader);
  if (isThere) await inTurn(runId, () => (held.has(runId) ? undefined : letGo(runId)));
}

/** To be called when a page has crashed or was reloaded: nobody sees its runs any more, or could cancel one. */
export async function giveUpSearches(): Promise<void> {
  if (active?.reader === PAGE) cancelBatchSearch();
  await Promise.all([...held.keys()].map((runId) => discardBatchSearch(runId)));
}

export const findBatchSearchResult = (runId: string): BatchSearchResult | null => held.get(runId)?.result ?? null;

export function getBatchSearchResult(runId: string): BatchSearchResult {
  const result = findBatchSearchResult(runId);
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

/** A run as one text, on its way to the page. Look at `fitsIntoText` first. */
export async function batchSearchTextForPage(
  runId: string,
  { format, view }: DocumentOptions,
): Promise<WrittenValue<string>> {
  getBatchSearchResult(runId);
  return searchThread.forPage('documentText', runId, format, view);
}

export async function batchSearchText(runId: string, { format, view }: DocumentOptions): Promise<string> {
  getBatchSearchResult(runId);
  return searchThread.ask('documentText', runId, format, view);
}

/** Writes a run into a file that the user chose. */
export const writeBatchSearch = finishedBeforeQuit(
  async (path: string, runId: string, { format, view }: DocumentOptions): Promise<void> => {
    getBatchSearchResult(runId);
    await searchThread.ask('writeDocument', path, runId, format, view);
  },
);
