/** A row that nobody can read, so that its data is lost. */
export interface BrokenRow {
  /** Where the user finds it, as in "Line 17". */
  place: string;
  error: string;
}

export type SourceRow = string[] | BrokenRow;

export const isBroken = (row: SourceRow): row is BrokenRow => !Array.isArray(row);

/** What the reader of a format finds in a file: cells by position, and none where the file has none. */
export interface TableSource {
  /** As they stand in the file: blank and repeated ones too. Complete once all rows have been taken. */
  readonly header: readonly string[];
  readonly rows: Iterable<SourceRow>;
}
