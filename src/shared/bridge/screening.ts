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
import { event, packed, request } from './members.ts';

export const batchSearch = {
  plan: request<() => unknown>(),
  preflight: request<(request: BatchSearchPreflight) => unknown>(batchSearchPreflightSchema),
  /** Answers when the run has ended; its rows are then read page by page. */
  start: request<(request: BatchSearchRequest) => unknown>(batchSearchRequestSchema),
  /** Stops a run of a screening list too. */
  cancel: request<(runId: string) => null>(text),
  rows: request<(request: BatchSearchRowsRequest) => unknown>(batchSearchRowsSchema),
  discard: request<(runId: string) => null>(text),
  save: packed<(runId: string, format: BatchSearchSave['format']) => string | null, BatchSearchSave>(
    batchSearchSaveSchema,
    (runId, format) => ({ runId, format }),
  ),
  csv: request<(runId: string) => string>(text),
  /** Runs of screening lists report here too. */
  onProgress: event<unknown>(),
};

const fileOfList = (listId: string, filePath: string): ScreeningListFile => ({ listId, filePath });
const runOfList = (listId: string, runId: string): ScreeningListRunRef => ({ listId, runId });

export const screeningLists = {
  list: request<() => unknown>(),
  get: request<(listId: string) => unknown>(text),
  create: request<(request: ScreeningListCreate) => unknown>(screeningListCreateSchema),
  previewUpdate: packed<(listId: string, filePath: string) => unknown, ScreeningListFile>(
    screeningListFileSchema,
    fileOfList,
  ),
  update: packed<(listId: string, filePath: string) => unknown, ScreeningListFile>(screeningListFileSchema, fileOfList),
  rename: packed<(listId: string, name: string) => unknown, ScreeningListRename>(
    screeningListRenameSchema,
    (listId, name) => ({ listId, name }),
  ),
  setPermanent: packed<(listId: string, permanent: boolean) => unknown, ScreeningListPermanent>(
    screeningListPermanentSchema,
    (listId, permanent) => ({ listId, permanent }),
  ),
  setKey: packed<(listId: string, keyColumn: string | null) => unknown, ScreeningListKey>(
    screeningListKeySchema,
    (listId, keyColumn) => ({ listId, keyColumn }),
  ),
  getRetention: request<() => number>(),
  setRetention: request<(days: number) => void>(screeningRetentionSchema),
  remove: request<(listId: string) => null>(text),
  run: packed<(listId: string, runId: string) => unknown, ScreeningListRunRef>(screeningListRunSchema, runOfList),
  openRun: packed<(listId: string, runId: string) => unknown, ScreeningListRunRef>(screeningListRunSchema, runOfList),
  runDiff: request<(runId: string) => unknown>(text),
  findForFile: request<(filePath: string) => unknown>(text),
};
