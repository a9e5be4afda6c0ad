import { copyFileSync, readFileSync } from 'node:fs';
import { type CheckedFile, preflightBatchSearch } from '../../../shared/batch-search-preflight.ts';
import { cellOf } from '../../../shared/file-profile.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { BatchSearchPreflight } from '../../../shared/ipc-contracts/screening.ts';
import { suggestScreening } from '../../../shared/known-formats.ts';
import { proposedMapping } from '../../../shared/proposed-mapping.ts';
import { type IndexedRuleSet, indexSearchRuleSet } from '../../../shared/rule-fields.ts';
import {
  diffVersions,
  type RowIdentity,
  type ScreeningListUpdatePreview,
  type ScreeningListVersion,
} from '../../../shared/screening-list.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { parseScreenedFile, readScreenedFile, type ScreenedFile, sha256Of } from './screened-file.ts';
import type { SearchTarget } from './search-target.ts';

// What the reading thread does for screenings: a run that goes on meanwhile must not stand still for it.

export interface SuggestedMapping {
  columnMapping: ColumnMapping;
  /** The name of the known format that the file has. */
  format: string | null;
  keyColumn: string | null;
}

/** Judges a file and its mapping, with the rules that would search it. */
export function checkScreening(file: ScreenedFile, request: BatchSearchPreflight, target: SearchTarget) {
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
  const { issues, reachableRules } = checkScreening(file, request, target);
  return { issues, reachableRules, rows: file.rows.length, columns: file.columns };
}

function suggestMapping(filePath: string, config: Pick<SchemaConfig, 'id' | 'fields'>): SuggestedMapping {
  const { columns, rows } = readScreenedFile(filePath);
  const known = suggestScreening(columns, config);
  if (known) {
    const { format, columnMapping } = known;
    return { columnMapping, format: format.name, keyColumn: format.keyColumn };
  }
  const preview = rows.map(({ values }) => values);
  return { columnMapping: proposedMapping({ columns, preview }, config, 'search'), format: null, keyColumn: null };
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

/** What a newer file would change of a list's. One that is lost or damaged can be replaced as if it had no rows. */
function compareFiles(
  listFile: string,
  columns: readonly string[],
  newerFile: string,
  identity: RowIdentity,
): ScreeningListUpdatePreview {
  const earlier = parsedOrNull(listFile) ?? { rows: [] };
  const newer = readScreenedFile(newerFile);
  const columnsChanged =
    columns.length !== newer.columns.length || newer.columns.some((column) => !columns.includes(column));
  const [before, after] = [earlier, newer].map(({ rows }) => rows.map(({ values }) => values));
  return { columnsChanged, rows: diffVersions(before!, after!, identity) };
}

function parsedOrNull(path: string): ScreenedFile | null {
  try {
    return parseScreenedFile(path);
  } catch {
    return null;
  }
}

/** The first of these lists that has a key of the file, and how many rows of the file have such a key. */
function findSharedKeys(
  filePath: string,
  lists: readonly { listId: string; file: string; keyColumn: string }[],
): { listId: string; sharedKeys: number } | null {
  const keysIn = ({ rows }: ScreenedFile, column: string) => rows.map(({ values }) => cellOf(values, column).trim());
  const file = readScreenedFile(filePath);
  for (const { listId, file: listFile, keyColumn } of lists) {
    const earlier = parsedOrNull(listFile);
    if (!earlier) continue;
    const known = new Set(keysIn(earlier, keyColumn));
    known.delete('');
    const sharedKeys = keysIn(file, keyColumn).filter((key) => known.has(key)).length;
    if (sharedKeys > 0) return { listId, sharedKeys };
  }
  return null;
}

export const screeningFileCalls = {
  checkFile,
  suggestMapping,
  describeFile,
  copyFile,
  compareFiles,
  findSharedKeys,
};
