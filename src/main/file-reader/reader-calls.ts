/*
 * Gathers the work on files in one object, `readerCalls`, which the reading thread hands to
 * answerCalls. Profiles and previews share the file kept in memory, while a header is read
 * straight from the disk.
 */
import type { FileHeader, ParsedRecords } from '../../shared/file-profile.ts';
import type { ColumnMapping } from '../../shared/ipc-contracts/common.ts';
import { mapRowToRecord } from '../../shared/row-record.ts';
import { screeningFileCalls } from '../services/batch-search/file-calls.ts';
import { exportText } from '../services/data-export/export-text.ts';
import { readProjection } from '../vandrel/batch-reads.ts';
import { previewRows, profileFile, readAllRows } from './profiled-file.ts';
import { readRawRows } from './read-rows.ts';

const HEADER_ROWS = 5;

function readFileHeader(filePath: string): FileHeader {
  // Doesn't go through `profiled`, so the file that the user is looking at stays in memory.
  const { columns, rows } = readRawRows(filePath, HEADER_ROWS);
  return { filePath, columns, preview: rows };
}

function parseRecords(filePath: string, columnMapping: ColumnMapping): ParsedRecords {
  const { rows, broken } = readAllRows(filePath);
  // A row that fills no mapped field gives no record but still counts in totalRows.
  const records = rows
    .map((row) => mapRowToRecord(row, columnMapping))
    .filter((record) => Object.keys(record).length > 0);
  const [first] = broken;
  return {
    records,
    totalRows: rows.length,
    brokenRows: broken.length,
    ...(first && { firstBroken: `${first.place}: ${first.error}` }),
  };
}

/** What the reading thread does for the others. */
export const readerCalls = {
  readFileHeader,
  profileFile,
  previewRows,
  parseRecords,
  exportText,
  readProjection,
  ...screeningFileCalls,
};
/**
 * Derived from the object, so a changed signature reaches the callers' types by itself.
 */
export type ReaderCalls = typeof readerCalls;
