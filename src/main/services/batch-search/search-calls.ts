import { copyFileSync, readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { parentPort } from 'node:worker_threads';
import { autoMap } from '../../../shared/auto-map.ts';
import type { BatchSearchProgress, BatchSearchResult } from '../../../shared/batch-search.ts';
import {
  type BatchSearchIssue,
  type CheckedFile,
  hasBlockingIssue,
  preflightBatchSearch,
} from '../../../shared/batch-search-preflight.ts';
import type { BatchSearchPage } from '../../../shared/batch-search-table.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { BatchSearchPreflight, BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import { suggestScreening } from '../../../shared/known-formats.ts';
import { type IndexedRuleSet, indexSearchRuleSet } from '../../../shared/rule-fields.ts';
import {
  diffVersions,
  type RemovedRow,
  type RowIdentity,
  type ScreeningListUpdatePreview,
  type ScreeningListVersion,
  type ScreeningRunDiff,
} from '../../../shared/screening-list.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { writeAtomic } from '../../write-atomic.ts';
import { HeldRun } from './held-run.ts';
import { parseFile, readScreenedFile, type ScreenedFile, sha256Of } from './screened-file.ts';
import { type SearchJob, searchRows } from './search-run.ts';
import type { SearchTarget } from './search-target.ts';

// What the searching thread does for the main process, which decides what runs and how long a result is kept.

export interface SuggestedMapping {
  columnMapping: ColumnMapping;
  /** The name of the known format that the file has. */
  format: string | null;
  keyColumn: string | null;
}

const running = new Map<string, AbortController>();
const held = new Map<string, HeldRun>();

function heldRun(runId: string): HeldRun {
  const run = held.get(runId);
  if (!run) throw new Error(`The rows of ${runId} are gone.`);
  return run;
}

function hold(runId: string, run: HeldRun): BatchSearchResult {
  held.get(runId)?.close();
  held.set(runId, run);
  return run.result;
}

function check(file: ScreenedFile, request: BatchSearchPreflight, target: SearchTarget) {
  const requestedRuleSet = request.searchRules?.trim() || 'default';
  const { ruleConfig, capabilities, searchFields } = target;
  const ruleSet: IndexedRuleSet | null | undefined =
    ruleConfig === null ? undefined : indexSearchRuleSet(ruleConfig.raw, requestedRuleSet);
  const { issues, reachableRules } = preflightBatchSearch({
    rows: file.rows.length,
    truncated: file.truncated,
    columns: file.columns,
    columnMapping: request.columnMapping,
    searchFields: searchFields.map(({ id }) => id),
    requestedRuleSet,
    ...(ruleSet !== undefined && { ruleSet }),
    canSelectRuleSet: capabilities.searchRules,
    hitsCapability: capabilities.hits,
  });
  return { issues, reachableRules, ruleSet };
}

function checkFile(request: BatchSearchPreflight, target: SearchTarget): CheckedFile {
  const file = readScreenedFile(request.filePath);
  const { issues, reachableRules } = check(file, request, target);
  return { issues, reachableRules, rows: file.rows.length, columns: file.columns };
}

const SAMPLES = 50;

function suggestMapping(filePath: string, config: Pick<SchemaConfig, 'id' | 'fields'>): SuggestedMapping {
  const { columns, rows } = readScreenedFile(filePath);
  const known = suggestScreening(columns, config);
  if (known) {
    const { format, columnMapping } = known;
    return { columnMapping, format: format.name, keyColumn: format.keyColumn };
  }
  const samplesOf = (column: string) => {
    const cells = rows.values().map(({ values }) => values[column]?.trim() ?? '');
    return [...cells.filter((cell) => cell !== '').take(SAMPLES)];
  };
  const samples = Object.fromEntries(columns.map((column) => [column, samplesOf(column)]));
  return { columnMapping: autoMap(columns, config, { fullName: true, samples }), format: null, keyColumn: null };
}

/** Answers the findings instead when one of them keeps the file from being searched. */
async function search(job: SearchJob): Promise<BatchSearchResult | { blocked: BatchSearchIssue[] }> {
  const { runId, filePath } = job.request;
  const controller = new AbortController();
  if (job.isCanceled) controller.abort();
  running.set(runId, controller);
  try {
    const file = readScreenedFile(filePath);
    const { issues, ruleSet } = check(file, job.request, job.target);
    if (hasBlockingIssue(issues)) return { blocked: issues };
    const onProgress = (progress: BatchSearchProgress) => parentPort!.postMessage(progress);
    const run = await searchRows(job, { file, ruleSet, warnings: issues, signal: controller.signal, onProgress });
    return hold(runId, new HeldRun(run));
  } finally {
    running.delete(runId);
  }
}

const cancel = (runId: string): void => running.get(runId)?.abort();

const page = ({ runId, ...request }: BatchSearchRowsRequest): BatchSearchPage => heldRun(runId).page(request);

type RowsWanted = BatchSearchRowsRequest['view'];

function documentText(runId: string, format: 'csv' | 'json', view?: RowsWanted): string {
  return [...heldRun(runId).document(format, { view })].join('');
}

async function writeDocument(path: string, runId: string, format: 'csv' | 'json', view?: RowsWanted): Promise<void> {
  await writeAtomic(path, inPieces(heldRun(runId).document(format, { view })));
}

const PIECE_LENGTH = 100_000;

function* inPieces(texts: Iterable<string>): Generator<string> {
  let piece = '';
  for (const text of texts) {
    piece += text;
    if (piece.length < PIECE_LENGTH) continue;
    yield piece;
    piece = '';
  }
  yield piece;
}

function discard(runId: string): void {
  held.get(runId)?.close();
  held.delete(runId);
}

type VersionFile = Pick<ScreeningListVersion, 'fileName' | 'sha256' | 'sizeBytes' | 'rows' | 'columns'>;

function describeFile(filePath: string): VersionFile {
  const { fileName, sha256, sizeBytes, rows, columns } = readScreenedFile(filePath);
  return { fileName, sha256, sizeBytes, rows: rows.length, columns };
}

/** Copies a file into a list, and tells what is in the copy. */
function copyFile(filePath: string, copyPath: string): VersionFile {
  const version = describeFile(filePath);
  copyFileSync(filePath, copyPath);
  // It may have been written to since it was read.
  return version.sha256 === sha256Of(readFileSync(copyPath))
    ? version
    : { ...describeFile(copyPath), fileName: version.fileName };
}

/** What a newer file would change of a list's. */
function compareFiles(listFile: string, newerFile: string, identity: RowIdentity): ScreeningListUpdatePreview {
  const earlier = parseFile(listFile);
  const newer = readScreenedFile(newerFile);
  const columnsChanged =
    earlier.columns.length !== newer.columns.length ||
    newer.columns.some((column) => !earlier.columns.includes(column));
  const [before, after] = [earlier, newer].map(({ rows }) => rows.map(({ values }) => values));
  return { columnsChanged, rows: diffVersions(before!, after!, identity) };
}

/** The first of these lists that has a key of the file, and how many rows of the file have such a key. */
function findSharedKeys(
  filePath: string,
  lists: readonly { listId: string; file: string; keyColumn: string }[],
): { listId: string; sharedKeys: number } | null {
  const keysIn = ({ rows }: ScreenedFile, column: string) => rows.map(({ values }) => values[column]?.trim() ?? '');
  const file = readScreenedFile(filePath);
  for (const { listId, file: listFile, keyColumn } of lists) {
    const known = new Set(keysIn(parseFile(listFile), keyColumn));
    known.delete('');
    const sharedKeys = keysIn(file, keyColumn).filter((key) => known.has(key)).length;
    if (sharedKeys > 0) return { listId, sharedKeys };
  }
  return null;
}

async function openRunFile(runId: string, path: string): Promise<BatchSearchResult> {
  return hold(runId, await HeldRun.open(path));
}

/** Compares a run with an earlier one of the same list; null when that one can't be read any more. */
async function compareRuns(
  runId: string,
  previousPath: string,
  identity: RowIdentity,
): Promise<ScreeningRunDiff['counts'] | null> {
  return heldRun(runId).compareWith(previousPath, identity);
}

const removedRows = (runId: string): RemovedRow[] => [...heldRun(runId).removedRows()];

/** Says of which list a run is. */
function describeRun(runId: string, fileName: string, list: BatchSearchResult['metadata']['list']): BatchSearchResult {
  const run = heldRun(runId);
  const { metadata, summary } = run.result;
  run.result = { metadata: { ...metadata, input: { ...metadata.input, fileName }, list: list! }, summary };
  return run.result;
}

const writeRunFile = (path: string, runId: string): Promise<void> => writeFile(path, heldRun(runId).file());

export const searchCalls = {
  checkFile,
  suggestMapping,
  search,
  cancel,
  page,
  documentText,
  writeDocument,
  discard,
  describeFile,
  copyFile,
  compareFiles,
  findSharedKeys,
  openRunFile,
  compareRuns,
  removedRows,
  describeRun,
  writeRunFile,
};
export type SearchCalls = typeof searchCalls;
