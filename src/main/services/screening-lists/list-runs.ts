import { existsSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { BatchSearchResult } from '../../../shared/batch-search.ts';
import { messageOf } from '../../../shared/error-message.ts';
import type { RemovedRow, ScreeningList, ScreeningListRun, ScreeningRunDiff } from '../../../shared/screening-list.ts';
import { log } from '../../logger.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { temporaryPath } from '../../write-atomic.ts';
import {
  findBatchSearchResult,
  getBatchSearchResult,
  holdResult,
  holdRun,
  type Reader,
  type RunHooks,
  searchFile,
  searchThread,
} from '../batch-search/batch-search.ts';
import {
  inTurn,
  keepOnly,
  latestVersion,
  listFolder,
  noFile,
  readList,
  renewColumnNames,
  runningLists,
  ScreeningListError,
  versionPath,
  writeList,
} from './stored-lists.ts';

/** The runs that a list keeps. */
const MAX_RUNS = 3;

const runPath = (folder: string, runId: string) => join(folder, 'runs', `${runId}.json`);
const unknownRun = (runId: string, cause?: unknown) =>
  new ScreeningListError('not-found', `The list has no run ${runId}.`, { cause });

/** Compares a run with an earlier one of its list, as long as that is there. */
async function compareRun(
  folder: string,
  list: ScreeningList,
  runId: string,
  previous: ScreeningListRun | undefined,
): Promise<ScreeningRunDiff | null> {
  if (!previous) return null;
  return searchThread.ask('compareRuns', runId, previous, runPath(folder, previous.runId), list);
}

/** What is different from the run before; null for a run that was compared with none, or that nobody looks at. */
export async function getScreeningRunDiff(runId: string): Promise<ScreeningRunDiff | null> {
  return findBatchSearchResult(runId) && searchThread.ask('diffOf', runId);
}

/** The first rows of the run before that the file doesn't hold any more, for a run that is held. */
export async function removedScreeningRows(runId: string, limit: number): Promise<RemovedRow[]> {
  getBatchSearchResult(runId);
  return searchThread.ask('removedRows', runId, limit);
}

/** Screens the latest file of a list, compares with the run before, and keeps the run when it is complete. */
export async function runScreeningList(
  listId: string,
  runId: string,
  hooks: RunHooks = {},
): Promise<BatchSearchResult> {
  const folder = listFolder(listId);
  return holdRun(runId, hooks, async () => {
    runningLists.add(folder);
    try {
      await renewColumnNames(folder);
      const list = await readList(folder);
      const version = latestVersion(list);
      const { columnMapping, searchRules, rowFilter, name } = list;
      const filePath = versionPath(folder, version);
      if (!existsSync(filePath)) throw noFile(list);
      await searchFile({ runId, filePath, columnMapping, searchRules, rowFilter });
      const diff = await compareRun(folder, list, runId, list.runs.at(-1));
      const result = await searchThread.ask('describeRun', runId, version.fileName, {
        listId,
        name,
        versionId: version.versionId,
        ...(diff && { previousRunId: diff.previousRunId }),
      });
      if (result.metadata.outcome !== 'complete') return result;
      try {
        await storeRun(folder, version.versionId, result);
        return result;
      } catch (error) {
        // On a full disk, say, or because the list is gone. What a long search has found can still be looked at and exported.
        log.error(`[screening] could not keep the run ${runId}:`, error);
        return { ...result, notKept: messageOf(error) };
      }
    } finally {
      runningLists.delete(folder);
    }
  });
}

const storeRun = finishedBeforeQuit(async (folder: string, versionId: string, { metadata }: BatchSearchResult) => {
  const { runId, startedAt, finishedAt, outcome, counts, config } = metadata;
  // Outside the list's folder: the list may be deleted while its run is written.
  const written = temporaryPath(folder);
  try {
    await searchThread.ask('writeRunFile', written, runId);
    await inTurn(folder, async () => {
      // Much may have happened to the list since the run began.
      const list = await readList(folder);
      await mkdir(join(folder, 'runs'), { recursive: true });
      await rename(written, runPath(folder, runId));
      const run = { runId, versionId, startedAt, finishedAt, outcome, counts, configSha256: config?.sha256 ?? null };
      const runs = [...list.runs, run].slice(-MAX_RUNS);
      await writeList(folder, { ...list, runs, updatedAt: finishedAt });
      await keepOnly(runs.map((kept) => runPath(folder, kept.runId)));
    });
  } finally {
    await rm(written, { force: true });
  }
});

/** For whoever may not end the work of others. */
export const isListSearched = (listId: string): boolean => runningLists.has(listFolder(listId));

/** Reads a stored run back, to be looked at like one that has just ended. */
export async function openScreeningListRun(listId: string, runId: string, reader?: Reader): Promise<BatchSearchResult> {
  const folder = listFolder(listId);
  const open = async () => {
    const list = await readList(folder);
    const at = list.runs.findIndex((run) => run.runId === runId);
    if (at === -1) throw unknownRun(runId);
    // Another tab may show it, or write it into a file at this moment.
    const shown = findBatchSearchResult(runId);
    if (shown) return shown;
    const result = await searchThread.ask('openRunFile', runId, runPath(folder, runId)).catch((error) => {
      throw unknownRun(runId, error);
    });
    await compareRun(folder, list, runId, list.runs[at - 1]);
    return result;
  };
  return holdResult(runId, open, reader);
}
