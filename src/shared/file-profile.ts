import type { ColumnKind } from './column-profile/column-kind.ts';
import type { ColumnProfile } from './column-profile/column-profile.ts';
import type { MatchMode } from './column-profile/filter-chip.ts';
import type { FailedRow } from './ipc-contracts/common.ts';

/** A row of a data file: a text for every column, in the order of `columns`. */
export type FileRow = Record<string, string>;

/** A row that can't be read has no cells, and yet a "constructor", which may be the name of a column. */
export const cellOf = (row: FileRow, column: string): string => (Object.hasOwn(row, column) ? row[column]! : '');

/** How a data file begins. */
export interface FileHeader {
  filePath: string;
  /** Empty for a file without a header or without rows. */
  columns: string[];
  preview: FileRow[];
}

/** What is known of a data file before anything of it is imported. */
export interface FileProfile extends FileHeader {
  /** The first rows that pass the filters. */
  preview: FileRow[];
  /** The rows that pass the filters, of those that were profiled. */
  totalRows: number;
  truncatedAt100k: boolean;
  /** The sheet that was read of a workbook whose first is empty. */
  sheet?: string;
  sizeBytes: number;
  profiles: Record<string, ColumnProfile & { kind: ColumnKind; match: MatchMode }>;
}

/** Some of the rows that pass the filters, and how many there are. */
export interface PreviewRows {
  rows: FileRow[];
  totalRows: number;
}

/** So many failed rows are told one by one, the first of the file. */
export const MAX_TOLD_FAILURES = 100;

/** A data file as records, by a column mapping. */
export interface ParsedRecords {
  records: Record<string, unknown>[];
  /** Of each record in the file. */
  places: number[];
  totalRows: number;
  /** How many more records the file has than were wanted. */
  moreRecords: number;
  /** Rows of the file that nobody can read, such as broken lines of JSON: they are in no other number. */
  brokenRows: number;
  firstBroken: FailedRow[];
}
