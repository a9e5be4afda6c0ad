import type { ColumnKind } from './column-profile/column-kind.ts';
import type { ColumnProfile } from './column-profile/column-profile.ts';
import type { MatchMode } from './column-profile/filter-chip.ts';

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
  sizeBytes: number;
  profiles: Record<string, ColumnProfile & { kind: ColumnKind; match: MatchMode }>;
}

/** Some of the rows that pass the filters, and how many there are. */
export interface PreviewRows {
  rows: FileRow[];
  totalRows: number;
}

/** A data file as records, by a column mapping. */
export interface ParsedRecords {
  records: Record<string, unknown>[];
  totalRows: number;
  /** Rows of the file that nobody can read, such as broken lines of JSON: they are in no other number. */
  brokenRows: number;
  /** Says which row is the first of them, and what is wrong with it. */
  firstBroken?: string;
}
