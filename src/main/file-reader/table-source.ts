import type { FailedRow } from '../../shared/ipc-contracts/common.ts';

export interface ReadRow {
  /** Where the user finds it: its line in a text, its row in a sheet, its position in a JSON document. */
  place: number;
  cells: string[];
}

/** One that failed can't be read by anybody, so that its data is lost. */
export type SourceRow = ReadRow | FailedRow;

export const isFailed = (row: object): row is FailedRow => 'error' in row;

export const isBlank = (cells: readonly string[]): boolean => cells.every((cell) => cell.trim() === '');

/** What the reader of a format finds in a file: cells by position, and none where the file has none. */
export interface TableSource {
  /** As they stand in the file: blank and repeated ones too. Complete once all rows have been taken. */
  readonly header: readonly string[];
  /** Where the row stands that the header was taken from; JSON has none. */
  readonly headerPlace?: number;
  readonly rows: Iterable<SourceRow>;
  /** The name of the sheet, when it isn't the first of its workbook. */
  readonly sheet?: string;
}
