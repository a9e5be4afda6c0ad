/*
 * Turns the rows of a data file into header previews and import records, and gathers these calls
 * with the profiling ones into one object for the reading thread. Rows stream through
 * `parseRecords` one at a time, which sorts them into broken, empty, kept and surplus ones.
 * `parseIdentifiedRecords` builds on its result and relies on `records` and `places` running in
 * parallel.
 */
import { basename } from 'node:path';
import { type FileHeader, MAX_TOLD_FAILURES, type ParsedRecords } from '../../shared/file-profile.ts';
import { givenText } from '../../shared/given-text.ts';
import type { ColumnMapping } from '../../shared/ipc-contracts/common.ts';
import { mapRowToRecord } from '../../shared/row-record.ts';
import { FileProblem } from './file-problem.ts';
import { idsByPlace } from './lasting-ids.ts';
import { eachRow, previewRows, profileFile } from './profiled-file.ts';
import { readRawRows } from './read-rows.ts';
import { isFailed } from './table-source.ts';

const HEADER_ROWS = 5;

function readFileHeader(filePath: string): FileHeader {
  const { columns, rows } = readRawRows(filePath, HEADER_ROWS);
  return { filePath, columns, preview: rows.map(({ values }) => values) };
}

/** Hands over so many records at most, and counts the others. */
function parseRecords(
  filePath: string,
  columnMapping: ColumnMapping,
  maxRecords = Number.POSITIVE_INFINITY,
): ParsedRecords {
  const parsed: ParsedRecords = {
    records: [],
    places: [],
    moreRecords: 0,
    totalRows: 0,
    brokenRows: 0,
    firstBroken: [],
  };
  // Columns mapped to an empty text are left out on purpose, so the file may lack them. Each other
  // one stays here until some row has it.
  const missing = new Set(Object.keys(columnMapping).filter((column) => columnMapping[column]));
  for (const row of eachRow(filePath)) {
    if (isFailed(row)) {
      parsed.brokenRows++;
      // Only the list is capped; `brokenRows` goes on counting.
      if (parsed.firstBroken.length < MAX_TOLD_FAILURES) parsed.firstBroken.push(row);
      continue;
    }
    const { place, values } = row;
    for (const column of missing) if (Object.hasOwn(values, column)) missing.delete(column);
    parsed.totalRows++;
    const record = mapRowToRecord(values, columnMapping);
    // A row without any mapped value still counts in `totalRows`, but neither as a record nor in
    // `moreRecords`.
    if (Object.keys(record).length === 0) continue;
    if (parsed.records.length === maxRecords) {
      parsed.moreRecords++;
      continue;
    }
    parsed.records.push(record);
    parsed.places.push(place);
  }
  if (missing.size > 0) {
    const file = basename(filePath);
    // This must come first: without rows no column was ever seen, and all of them would be
    // reported as lost.
    if (parsed.totalRows === 0) throw new FileProblem('rowsGone', { file });
    throw new FileProblem('columnsGone', { file, columns: [...missing].map((column) => `"${column}"`).join(', ') });
  }
  return parsed;
}

/** All records, each with an id that it has again when the file is read once more. */
function parseIdentifiedRecords(filePath: string, columnMapping: ColumnMapping): Pick<ParsedRecords, 'records'> {
  const idOf = idsByPlace(filePath);
  const { records, places } = parseRecords(filePath, columnMapping);
  // The place goes into the id, so two equal rows still get different ones.
  return { records: records.map((record, at) => ({ ...record, id: givenText(record.id) ?? idOf(places[at]!) })) };
}

/** What the reading thread does with data files. Others have it read more: see `src/main/reader-thread.ts`. */
export const fileCalls = { readFileHeader, profileFile, previewRows, parseRecords, parseIdentifiedRecords };
