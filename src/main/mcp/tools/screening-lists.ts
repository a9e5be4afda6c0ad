/*
 * Keeps screening lists for agents: creates, changes, updates, runs, reopens and deletes them
 * through the screening services. Tools that answer with a list share describeList, and the two
 * that answer with rows share runArguments, deliverRun and noteOfRun. A list holds versions of its
 * file and its runs, both with the newest last, so at(-1) is the current one. Large results need a
 * save path, which is checked before a new search but only after opening a stored run.
 */
import { z } from 'zod';
import type { BatchSearchResult } from '../../../shared/batch-search.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import {
  listIdSchema,
  screeningListCreateSchema,
  screeningListKeySchema,
  screeningListRenameSchema,
} from '../../../shared/ipc-contracts/screening.ts';
import { isPinned, keyColumnEditable, type ScreeningList, screeningExpiresAt } from '../../../shared/screening-list.ts';
import { persistence } from '../../persistence/index.ts';
import { suggestBatchSearch } from '../../services/batch-search/batch-search.ts';
import { findScreeningListForFile } from '../../services/screening-lists/find-list.ts';
import {
  getScreeningRunDiff,
  isListSearched,
  openScreeningListRun,
  removedScreeningRows,
  runScreeningList,
} from '../../services/screening-lists/list-runs.ts';
import {
  createScreeningList,
  deleteScreeningList,
  getScreeningList,
  listScreeningLists,
  previewScreeningListUpdate,
  renameScreeningList,
  setScreeningListKey,
  setScreeningListPermanent,
  updateScreeningList,
} from '../../services/screening-lists/screening-lists.ts';
import { documentArguments } from '../documents.ts';
import { defineTool } from '../framework.ts';
import { whileProfileIsActive } from '../guards.ts';
import { jsonResult } from '../results.ts';
import {
  deliverRun,
  describeMatch,
  MCP_INLINE_MAX_ROWS,
  requireSavePath,
  screeningArguments,
} from '../screening-answers.ts';

const listId = listIdSchema.describe('From vandrel_amblet_screening_lists.');

function describeList(list: ScreeningList) {
  const { id, name, keyColumn, columnMapping, searchRules, rowFilter, versions, runs } = list;
  // The newest version is the file in use. A list without one gets file: null instead of failing.
  const file = versions.at(-1);
  // Only a digest of the list: of the file its name, row count and import time, of each run the
  // id, end, outcome and counts. expiresAt is worked out anew in each call from the current
  // retention setting, so it can move without a change to the list.
  return {
    listId: id,
    name,
    keyColumn,
    columnMapping,
    searchRules,
    rowFilter,
    pinned: isPinned(list),
    expiresAt: screeningExpiresAt(list, persistence.getScreeningRetentionDays()),
    keyColumnEditable: keyColumnEditable(list),
    file: file ? { fileName: file.fileName, rows: file.rows, importedAt: file.importedAt } : null,
    runs: runs.map(({ runId, finishedAt, outcome, counts }) => ({ runId, finishedAt, outcome, counts })),
  };
}

const screeningLists = defineTool({
  name: 'vandrel_amblet_screening_lists',
  title: 'Screening lists',
  description:
    "Lists the active profile's screening history, newest first, each screening with its file and its last three runs, newest last. " +
    'Those that are not pinned leave it at `expiresAt`.',
  input: z.object({}),
  // Takes no arguments and reorders nothing: the lists come in the order of listScreeningLists.
  run: async () => jsonResult((await listScreeningLists()).map(describeList)),
});

const create = defineTool({
  name: 'vandrel_amblet_screening_list_create',
  title: 'Create a screening list',
  description:
    'Keeps a file in the screening history, pinned, to run it again later and compare each run with the one before. ' +
    'Searches nothing: vandrel_amblet_screening_list_run does. ' +
    'What vandrel_amblet_batch_search screens is in the history anyway, unpinned.',
  input: z.object({
    name: screeningListCreateSchema.shape.name,
    ...screeningArguments,
    keyColumn: screeningListKeySchema.shape.keyColumn
      .optional()
      .describe(
        'Identifies a row in newer versions of the file, such as id. Default: that of a known format (OpenSanctions), else null: an edited row then counts as one removed and one added.',
      ),
    allowMatchingList: z
      .boolean()
      .optional()
      .describe('Also for a file that is a newer version of a list, which is refused otherwise.'),
  }),
  async run({ allowMatchingList, columnMapping, keyColumn, ...request }) {
    // Taken before the file is read and compared, which takes a while; the check below then makes
    // sure that the list is created in the profile it was meant for.
    const requireSameProfile = whileProfileIsActive();
    // A given column mapping makes the suggestion needless, so the file isn't examined for one.
    const suggested = columnMapping ? undefined : await suggestBatchSearch(request.filePath);
    // With allowMatchingList the search for a matching list is skipped altogether, and null lets
    // the creation go on.
    const match = allowMatchingList ? null : describeMatch(await findScreeningListForFile(request.filePath));
    if (match) {
      const { name, listId, sharedRowIds, rows } = match;
      // Refusing leaves the choice to the agent: the message has the id of the list and the row
      // counts, enough to update that one or to insist on a separate list.
      throw new Error(
        `This file belongs to the screening list "${name}" (${listId}): it shares ${sharedRowIds} row ids with it. ` +
          `Updating that list with vandrel_amblet_screening_list_update would add ${rows.added}, remove ${rows.removed} and change ${rows.changed} rows, and keeps its runs. ` +
          'Pass allowMatchingList: true to create a separate list anyway.',
      );
    }
    // The last step before something is stored. Moved further up, it would miss a switch of
    // profile during the awaits above.
    requireSameProfile();
    // For keyColumn null and undefined differ: null is the agent's choice of no key and is kept,
    // undefined takes the suggested key. With a suggestion of "id", null stores null and leaving
    // it out stores "id"; a plain ?? would give "id" both times.
    const list = await createScreeningList({
      ...request,
      columnMapping: columnMapping ?? suggested?.columnMapping ?? {},
      keyColumn: keyColumn === undefined ? (suggested?.keyColumn ?? null) : keyColumn,
    });
    return jsonResult(describeList(list));
  },
});

const set = defineTool({
  name: 'vandrel_amblet_screening_list_set',
  title: 'Pin, rename or re-key a screening',
  description: 'Changes what is given of a screening in the history, in this order.',
  input: z.object({
    listId,
    pinned: z.boolean().optional().describe('Kept until deleted; false: until some days after its last run.'),
    name: screeningListRenameSchema.shape.name.optional(),
    keyColumn: screeningListKeySchema.shape.keyColumn
      .optional()
      .describe('Identifies a row, null for none. Fixed once the list has had a newer file.'),
  }),
  async run({ listId, pinned, name, keyColumn }) {
    // Read first so that there is a list to answer with even if nothing is to be changed. Each
    // step then replaces it by its own result, and the answer shows the state after the last one.
    // The steps are stored one by one: if renaming fails, the pinning before it stays.
    let list = await getScreeningList(listId);
    // Compared with undefined, since false is a wish too: it unpins.
    if (pinned !== undefined) list = await setScreeningListPermanent(listId, pinned);
    if (name !== undefined) list = await renameScreeningList(listId, name);
    if (keyColumn !== undefined) list = await setScreeningListKey(listId, keyColumn);
    return jsonResult(describeList(list));
  },
});

const update = defineTool({
  name: 'vandrel_amblet_screening_list_update',
  title: 'Update a screening list',
  description:
    "Replaces a list's file by a newer version of it, and tells how many rows that adds, removes and changes. " +
    'The next run is compared with the one before. ' +
    'A file with other columns (`columnsChanged`) is refused: screen it with vandrel_amblet_batch_search.',
  input: z.object({
    listId,
    filePath: screeningArguments.filePath,
    previewOnly: z.boolean().optional().describe('Only tells, and stores nothing.'),
  }),
  async run({ listId, filePath, previewOnly }) {
    // Has to run before the update, as it compares the new file with the one that the list still
    // has. previewOnly ends here, before anything is stored; otherwise the same numbers go out
    // with the updated list.
    const preview = await previewScreeningListUpdate(listId, filePath);
    if (previewOnly) return jsonResult(preview);
    return jsonResult({ ...preview, list: describeList(await updateScreeningList(listId, filePath)) });
  },
});

/**
 * Shared by running and opening, so that a stored run can be asked for in the same forms as a
 * fresh one.
 */
const runArguments = {
  view: z.enum(['changes', 'all']).default('changes').describe('changes: without unchanged rows.'),
  ...documentArguments,
};

/** What an agent needs beside the rows of a list's run. */
async function noteOfRun({ metadata }: BatchSearchResult) {
  const { runId, outcome, counts, list } = metadata;
  // Null means that there is nothing to compare with. The note then has only the run itself, with
  // comparedWithPreviousRun false, and no changes that could be read as zero.
  const diff = await getScreeningRunDiff(runId);
  const run = { runId, outcome, counts, list, comparedWithPreviousRun: diff !== null };
  if (!diff) return run;
  // Rows that left the list aren't among the rows of the run, so they go into the note, up to a
  // limit that keeps the answer small.
  const removedRows = await removedScreeningRows(runId, MCP_INLINE_MAX_ROWS);
  // What the limit cut off: of 30 removed rows with 20 listed, 10 remain. At 0 the field is left
  // out.
  const moreRemovedRows = diff.counts['removed-row'] - removedRows.length;
  return {
    ...run,
    changes: diff.counts,
    configChanged: diff.configChanged,
    removedRows,
    ...(moreRemovedRows > 0 && { moreRemovedRows }),
  };
}

const runList = defineTool({
  name: 'vandrel_amblet_screening_list_run',
  title: 'Run a screening list',
  description:
    "Searches the active profile, which must be ready, for each row of a list's file, and compares with the list's previous run. " +
    "A row's change is new-row, row-changed, new-match (records match that did not), match-lost, unchanged or not-compared; `entityMoves`, the same records in another entity, is only a hint. " +
    'The note has the rows that left the list. ' +
    'A list keeps its last three runs. ' +
    'Over 1000 rows need savePath. A call that times out ends the search.',
  input: z.object({ listId, ...runArguments }),
  async run({ listId, savePath, ...document }, { signal }) {
    // The row count of the current file is known before the search, so a missing save path is
    // refused at once, not after a long run. A list without a file counts as 0 rows.
    const rows = (await getScreeningList(listId)).versions.at(-1)?.rows ?? 0;
    requireSavePath(savePath, rows, `The list has ${rows} rows`);
    // The id that deliverRun hands out serves both as that of the run and as its reader. The
    // signal goes to the search as well as to the delivery, so a cancelled call ends both.
    return deliverRun((runId) => runScreeningList(listId, runId, { signal, reader: runId }), {
      ...document,
      savePath,
      signal,
      note: noteOfRun,
    });
  },
});

const openRun = defineTool({
  name: 'vandrel_amblet_screening_list_open_run',
  title: 'Open a screening list run',
  description:
    'Answers a stored run as vandrel_amblet_screening_list_run did, without searching again. Over 1000 returned rows need savePath.',
  input: z.object({
    listId,
    runId: filledText.optional().describe('Default: the latest run.'),
    ...runArguments,
  }),
  async run({ listId, runId, savePath, ...document }, { signal }) {
    // An id from the agent is used as it is; the list is read only to find the latest run, and has
    // none if it was never run.
    const wanted = runId ?? (await getScreeningList(listId)).runs.at(-1)?.runId;
    if (wanted === undefined) {
      throw new Error('The list has no run yet: run it with vandrel_amblet_screening_list_run.');
    }
    // Here the id from deliverRun is only the reader's; the run opened is the wanted one.
    return deliverRun((reader) => openScreeningListRun(listId, wanted, reader), {
      ...document,
      savePath,
      signal,
      // The size is checked in here and not before, as the number of rows to return is known only
      // once the run is open and its diff read.
      async note(result) {
        const diff = document.view === 'changes' ? await getScreeningRunDiff(wanted) : null;
        // With view changes the unchanged rows aren't returned: 5000 rows with 4800 unchanged
        // leave 200, which the check then goes by. With view all, or without a diff, all 5000
        // count.
        const rows = result.metadata.counts.rows - (diff?.counts.unchanged ?? 0);
        requireSavePath(savePath, rows, `${rows} rows to return`);
        return noteOfRun(result);
      },
    });
  },
});

const remove = defineTool({
  name: 'vandrel_amblet_screening_list_delete',
  title: 'Delete a screening list',
  description: 'Deletes a list with its file and its runs, for good.',
  input: z.object({ listId }),
  async run({ listId }) {
    // Asked right before deleting, with no await between the two when the list is idle. The name
    // is read only for the message.
    if (isListSearched(listId)) {
      const { name } = await getScreeningList(listId);
      throw new Error(`"${name}" is being searched, and what that finds would be lost. Delete it once that is over.`);
    }
    await deleteScreeningList(listId);
    return jsonResult({ deleted: listId });
  },
});

export const screeningListTools = [screeningLists, create, set, update, runList, openRun, remove];
