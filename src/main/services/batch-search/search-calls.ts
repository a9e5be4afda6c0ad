/*
 * Carries out searches on a worker thread and holds their results between calls. A search parses
 * and checks the file, runs through its rows, and leaves the finished run in `held` under its ID,
 * where opening a saved run file puts one, too. The calls that page, export, compare or save look
 * the run up there, and fail once it has been discarded. A run is in `running` only while it is
 * searched, which is what makes it possible to cancel it.
 */
import { writeFile } from 'node:fs/promises';
import { parentPort } from 'node:worker_threads';
import type { BatchSearchProgress, BatchSearchResult } from '../../../shared/batch-search.ts';
import { type BatchSearchIssue, hasBlockingIssue } from '../../../shared/batch-search-preflight.ts';
import type { BatchSearchPage } from '../../../shared/batch-search-table.ts';
import type { BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import type { RemovedRow, RowIdentity, ScreeningListRun, ScreeningRunDiff } from '../../../shared/screening-list.ts';
import type { InstanceTarget } from '../../external/transport.ts';
import { inPieces } from '../../in-pieces.ts';
import { askMainProcess } from '../../thread-calls.ts';
import { writeAtomic } from '../../write-atomic.ts';
import { checkScreening } from './file-calls.ts';
import { HeldRun } from './held-run.ts';
import { parseScreenedFile } from './screened-file.ts';
import { type SearchJob, searchRows } from './search-run.ts';

// What the searching thread does for the main process, which decides what runs and how long a result is kept.

const running = new Map<string, AbortController>();
/**
 * Each entry owns open files, so it has to be closed whenever it is replaced or removed.
 */
const held = new Map<string, HeldRun>();

function heldRun(runId: string): HeldRun {
  const run = held.get(runId);
  if (!run) throw new Error(`The rows of ${runId} are gone.`);
  return run;
}

/**
 * A run held under the same ID is closed first, or its file would stay open with nothing left to
 * close it.
 */
function hold(runId: string, run: HeldRun): BatchSearchResult {
  held.get(runId)?.close();
  held.set(runId, run);
  return run.result;
}

/** Answers the findings instead when one of them keeps the file from being searched. */
async function search(job: SearchJob): Promise<BatchSearchResult | { blocked: BatchSearchIssue[] }> {
  const { runId, filePath } = job.request;
  const controller = new AbortController();
  // The cancelled run still goes through `searchRows`, so that it ends with a result that lists
  // its rows as not run.
  if (job.isCanceled) controller.abort();
  running.set(runId, controller);
  try {
    const file = parseScreenedFile(filePath);
    const { issues, ruleSet } = checkScreening(file, job.request, job.target);
    // Issues that don't block go along as the run's warnings.
    if (hasBlockingIssue(issues)) return { blocked: issues };
    const onProgress = (progress: BatchSearchProgress) => parentPort!.postMessage(progress);
    const { signal } = controller;
    const token: InstanceTarget['token'] = (refused) => askMainProcess(refused);
    const run = await searchRows(job, { file, ruleSet, warnings: issues, token, signal, onProgress });
    return hold(runId, new HeldRun(run));
  } finally {
    // Also after a failure or a blocked file, so that a later cancel finds nothing to abort.
    running.delete(runId);
  }
}

/**
 * Does nothing for a run that has ended. One under way still resolves its `search`, with what it
 * found so far.
 */
const cancel = (runId: string): void => running.get(runId)?.abort();

const page = ({ runId, ...request }: BatchSearchRowsRequest): BatchSearchPage => heldRun(runId).page(request);

type RowsWanted = BatchSearchRowsRequest['view'];

function documentText(runId: string, format: 'csv' | 'json', view?: RowsWanted): string {
  // Holds the whole text in memory at once, unlike `writeDocument`, which passes the pieces on.
  return [...heldRun(runId).document(format, { view })].join('');
}

async function writeDocument(path: string, runId: string, format: 'csv' | 'json', view?: RowsWanted): Promise<void> {
  await writeAtomic(path, inPieces(heldRun(runId).document(format, { view })));
}

function discard(runId: string): void {
  held.get(runId)?.close();
  held.delete(runId);
}

async function openRunFile(runId: string, path: string): Promise<BatchSearchResult> {
  return hold(runId, await HeldRun.open(path));
}

/** Compares a run with an earlier one of the same list; null when that one can't be read any more. */
async function compareRuns(
  runId: string,
  previous: ScreeningListRun,
  previousPath: string,
  identity: RowIdentity,
): Promise<ScreeningRunDiff | null> {
  const run = heldRun(runId);
  await run.compareWith(previous, previousPath, identity);
  return run.diff;
}

const diffOf = (runId: string): ScreeningRunDiff | null => heldRun(runId).diff;

/**
 * `take` ends the generator, so no more than `limit` rows are read from the earlier run's file. A
 * run without a comparison gives an empty list.
 */
const removedRows = (runId: string, limit: number): RemovedRow[] => [...heldRun(runId).removedRows().take(limit)];

/** Says of which list a run is. */
function describeRun(runId: string, fileName: string, list: BatchSearchResult['metadata']['list']): BatchSearchResult {
  const run = heldRun(runId);
  const { metadata, summary } = run.result;
  // A later `writeRunFile` writes this result, so the list and file name must be set before it to
  // be in the saved file.
  run.result = { metadata: { ...metadata, input: { ...metadata.input, fileName }, list: list! }, summary };
  return run.result;
}

const writeRunFile = (path: string, runId: string): Promise<void> => writeFile(path, heldRun(runId).file());

export const searchCalls = {
  search,
  cancel,
  page,
  documentText,
  writeDocument,
  discard,
  openRunFile,
  compareRuns,
  diffOf,
  removedRows,
  describeRun,
  writeRunFile,
};
export type SearchCalls = typeof searchCalls;
