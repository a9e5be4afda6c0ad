/*
 * Declares the calls and the one event for batch searches and for stored lists that are run as
 * such searches. Calls with a single argument hand it to the handler as it leaves its schema,
 * while those with two positional arguments first pack them into one record, so that one schema
 * checks the pair. `screeningLists.run` takes the run id from its caller, who therefore knows it
 * before the answer arrives and can pass it to `batchSearch.cancel` in the meantime.
 */
import type { BatchSearchPlan, BatchSearchProgress, BatchSearchResult } from '../batch-search.ts';
import type { CheckedFile } from '../batch-search-preflight.ts';
import type { BatchSearchPage } from '../batch-search-table.ts';
import { text } from '../ipc-contracts/coerced.ts';
import {
  type BatchSearchPreflight,
  type BatchSearchRequest,
  type BatchSearchRowsRequest,
  type BatchSearchSave,
  batchSearchPreflightSchema,
  batchSearchRequestSchema,
  batchSearchRowsSchema,
  batchSearchSaveSchema,
  type ScreeningListCreate,
  type ScreeningListFile,
  type ScreeningListKey,
  type ScreeningListPermanent,
  type ScreeningListRename,
  type ScreeningListRunRef,
  screeningListCreateSchema,
  screeningListFileSchema,
  screeningListKeySchema,
  screeningListPermanentSchema,
  screeningListRenameSchema,
  screeningListRunSchema,
  screeningRetentionSchema,
} from '../ipc-contracts/screening.ts';
import type {
  ScreeningList,
  ScreeningListMatch,
  ScreeningListUpdatePreview,
  ScreeningRunDiff,
} from '../screening-list.ts';
import { event, packed, request } from './members.ts';

/**
 * As `start` stays pending for the whole run, progress needs the event and stopping needs a call
 * of its own. `save` reaches its handler as one argument: ('r1', format) becomes { runId: 'r1',
 * format }.
 */
export const batchSearch = {
  plan: request<() => BatchSearchPlan>(),
  preflight: request<(request: BatchSearchPreflight) => CheckedFile>(batchSearchPreflightSchema),
  /** Answers when the run has ended; its rows are then read page by page. */
  start: request<(request: BatchSearchRequest) => BatchSearchResult>(batchSearchRequestSchema),
  /** Stops a run of a screening list too. */
  cancel: request<(runId: string) => null>(text),
  rows: request<(request: BatchSearchRowsRequest) => BatchSearchPage>(batchSearchRowsSchema),
  discard: request<(runId: string) => null>(text),
  save: packed<(runId: string, format: BatchSearchSave['format']) => string | null, BatchSearchSave>(
    batchSearchSaveSchema,
    (runId, format) => ({ runId, format }),
  ),
  csv: request<(runId: string) => string>(text),
  /** Runs of screening lists report here too. */
  onProgress: event<BatchSearchProgress>(),
};

/**
 * Serves both `previewUpdate` and `update`, so the two get the same shape and the same check:
 * ('l1', 'a.csv') becomes { listId: 'l1', filePath: 'a.csv' }.
 */
const fileOfList = (listId: string, filePath: string): ScreeningListFile => ({ listId, filePath });
/**
 * Both arguments are strings, so a swapped order would still compile; it has to match the
 * signatures of `run` and `openRun`.
 */
const runOfList = (listId: string, runId: string): ScreeningListRunRef => ({ listId, runId });

/**
 * The calls that create or alter a single list are typed to answer with the whole list, so a page
 * can replace its copy without another `get`. `runDiff` finds its run by the run id alone, whereas
 * `openRun` needs the list's id too.
 */
export const screeningLists = {
  list: request<() => ScreeningList[]>(),
  get: request<(listId: string) => ScreeningList>(text),
  create: request<(request: ScreeningListCreate) => ScreeningList>(screeningListCreateSchema),
  previewUpdate: packed<(listId: string, filePath: string) => ScreeningListUpdatePreview, ScreeningListFile>(
    screeningListFileSchema,
    fileOfList,
  ),
  update: packed<(listId: string, filePath: string) => ScreeningList, ScreeningListFile>(
    screeningListFileSchema,
    fileOfList,
  ),
  rename: packed<(listId: string, name: string) => ScreeningList, ScreeningListRename>(
    screeningListRenameSchema,
    (listId, name) => ({ listId, name }),
  ),
  setPermanent: packed<(listId: string, permanent: boolean) => ScreeningList, ScreeningListPermanent>(
    screeningListPermanentSchema,
    (listId, permanent) => ({ listId, permanent }),
  ),
  setKey: packed<(listId: string, keyColumn: string | null) => ScreeningList, ScreeningListKey>(
    screeningListKeySchema,
    (listId, keyColumn) => ({ listId, keyColumn }),
  ),
  getRetention: request<() => number>(),
  setRetention: request<(days: number) => void>(screeningRetentionSchema),
  remove: request<(listId: string) => null>(text),
  run: packed<(listId: string, runId: string) => BatchSearchResult, ScreeningListRunRef>(
    screeningListRunSchema,
    runOfList,
  ),
  openRun: packed<(listId: string, runId: string) => BatchSearchResult, ScreeningListRunRef>(
    screeningListRunSchema,
    runOfList,
  ),
  runDiff: request<(runId: string) => ScreeningRunDiff | null>(text),
  findForFile: request<(filePath: string) => ScreeningListMatch | null>(text),
};
