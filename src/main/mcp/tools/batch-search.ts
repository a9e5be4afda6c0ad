/*
 * Screens a file of rows against the active profile for an MCP client and delivers the outcome as
 * a document or a saved file. A call settles the column mapping, runs a preflight on the file, and
 * then either answers the findings alone or goes on to the search. The search runs directly where
 * the retention setting is zero; otherwise it goes through a screening list made for this file,
 * which gives the run its place in the history. The check on the active profile is taken at the
 * start and repeated after slow steps, since a switch can happen during an await.
 */
import { z } from 'zod';
import type { BatchSearchProgress, BatchSearchResult } from '../../../shared/batch-search.ts';
import { hasBlockingIssue } from '../../../shared/batch-search-preflight.ts';
import { guessKeyColumn, listNameFor, type ScreeningList } from '../../../shared/screening-list.ts';
import { thinned } from '../../../shared/thinned.ts';
import { log } from '../../logger.ts';
import { persistence } from '../../persistence/index.ts';
import {
  preflightBatchSearchRequest,
  runBatchSearch,
  suggestBatchSearch,
} from '../../services/batch-search/batch-search.ts';
import { findScreeningListForFile } from '../../services/screening-lists/find-list.ts';
import { runScreeningList } from '../../services/screening-lists/list-runs.ts';
import {
  createScreeningList,
  deleteScreeningList,
  requireColumns,
} from '../../services/screening-lists/screening-lists.ts';
import { documentArguments } from '../documents.ts';
import { defineTool, type ToolCall } from '../framework.ts';
import { whileProfileIsActive } from '../guards.ts';
import { jsonResult } from '../results.ts';
import {
  blockedError,
  deliverRun,
  describeMatch,
  renderIssue,
  requireSavePath,
  screeningArguments,
} from '../screening-answers.ts';

const PROGRESS_INTERVAL_MS = 1000;

/**
 * Turns the service's progress events into notifications: done 250 of total 1000 is sent as
 * progress 250, total 1000 and the text "250 of 1000 rows".
 */
function progressTo(notifyProgress: ToolCall['notifyProgress']): (progress: BatchSearchProgress) => void {
  const tell = ({ done, total }: BatchSearchProgress) =>
    notifyProgress({ progress: done, total, message: `${done} of ${total} rows` });
  // Made once per run, outside the returned callback: calls can be spaced out only if they share
  // one wrapper, so building it per event would thin nothing.
  const tellSearching = thinned(PROGRESS_INTERVAL_MS, tell);
  // Events of other phases bypass the thinning and go out as they come.
  return (progress) => (progress.phase === 'searching' ? tellSearching : tell)(progress);
}

const batchSearch = defineTool({
  name: 'vandrel_amblet_batch_search',
  title: 'Batch search (screening)',
  description:
    'Screens a file: searches the active profile, which must be ready, for each row, and writes nothing to it. ' +
    'Every row is answered: matched, with its entities and the rules that fired, no-hit, skipped with the reason, error, not-run or filtered. ' +
    'JSON adds what an auditor needs (profile, rules, SHA-256 of the file, counts, times); CSV has a line for each hit, with the columns of the file as input.<column>. ' +
    'A file that no rule could match is refused with the findings. ' +
    'The run is kept in the history (vandrel_amblet_screening_lists), unless the user keeps none. ' +
    'Over 1000 rows need savePath. A call that times out ends the search, and so may the user: its outcome is canceled then.',
  input: z.object({
    ...screeningArguments,
    ...documentArguments,
    validateOnly: z
      .boolean()
      .optional()
      .describe(
        'Searches nothing: answers the findings, and the `matchingList` that the file is a newer version of: give it to vandrel_amblet_screening_list_update instead.',
      ),
  }),
  async run({ format, savePath, validateOnly, ...given }, { signal, notifyProgress }) {
    const { filePath, searchRules, rowFilter = null } = given;
    // Taken before the first await, so that the later checks refer to the profile with which the
    // call began.
    const requireSameProfile = whileProfileIsActive();
    // A mapping from the caller turns the suggestion off altogether: the answer then has no
    // `knownFormat`, and the key column is guessed from the column names.
    const suggested = given.columnMapping ? undefined : await suggestBatchSearch(filePath);
    // With neither a given nor a suggested mapping an empty one goes to the preflight, which
    // judges it like any other.
    const columnMapping = given.columnMapping ?? suggested?.columnMapping ?? {};
    const request = { filePath, columnMapping, searchRules, rowFilter };
    const { issues, rows, columns, reachableRules } = await preflightBatchSearchRequest(request);
    requireSameProfile();
    const canRun = !hasBlockingIssue(issues);
    // Checked only where nothing blocks, so a file with blocking findings is answered with those
    // findings first.
    if (canRun) requireColumns(columns, request);
    // Returns ahead of the two checks below: a file that can't run is still answered here, with
    // `canRun` false and its findings, instead of an error.
    if (validateOnly) {
      return jsonResult({
        rows,
        columns,
        columnMapping,
        rowFilter,
        ...(suggested?.format && { knownFormat: suggested.format }),
        matchingList: describeMatch(await findScreeningListForFile(filePath)),
        reachableRules,
        canRun,
        findings: issues.map(renderIssue),
      });
    }
    if (!canRun) throw blockedError(issues);
    // The number of rows is known only from the preflight. Asking for the path here still comes
    // before a list is created or a row is searched.
    requireSavePath(savePath, rows, `The file has ${rows} rows`);

    // Read once, so that the branch taken in `search` and the number told in `note` agree even if
    // the setting changes during the run.
    const keptDays = persistence.getScreeningRetentionDays();
    // Filled in by `search` and read by `note`. It stays undefined when nothing is kept, which
    // leaves `history` out of the answer.
    let list: ScreeningList | undefined;
    const search = async (runId: string) => {
      const hooks = { signal, onProgress: progressTo(notifyProgress), reader: runId };
      if (keptDays === 0) return runBatchSearch({ ...request, runId }, hooks);
      const keyColumn = suggested?.keyColumn ?? guessKeyColumn(columns);
      list = await createScreeningList({ ...request, name: listNameFor(filePath), keyColumn, permanent: false });
      try {
        // Creating the list was another await. The check stands inside the try, so that the new
        // list is removed again if it fails.
        requireSameProfile();
        // The await matters: a bare return would let a rejection pass the catch below, and the
        // list would stay behind.
        return await runScreeningList(list.id, runId, hooks);
      } catch (error) {
        // It never ran, and the next attempt makes another one.
        const left = (failure: unknown) => log.warn('[mcp] could not remove a screening that never ran:', failure);
        // A failed removal is logged and swallowed, so the caller gets the error that stopped the
        // run and not that of the cleanup.
        await deleteScreeningList(list.id).catch(left);
        throw error;
      }
    };
    // Describes the run from its own metadata and not from the request: the rules told are those
    // that were used.
    const note = ({ metadata }: BatchSearchResult) => {
      const { outcome, error, counts, profile, input } = metadata;
      return {
        outcome,
        ...(error && { error }),
        counts,
        profile,
        searchRules: metadata.searchRules.used,
        input: { fileName: input.fileName, sha256: input.sha256 },
        warnings: metadata.warnings.map(renderIssue),
        ...(list && {
          history: { listId: list.id, name: list.name, keyColumn: list.keyColumn, keptDaysAfterLastRun: keptDays },
        }),
      };
    };
    return deliverRun(search, { format, savePath, signal, note });
  },
});

export const batchSearchTools = [batchSearch];
