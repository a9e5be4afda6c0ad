import type { BatchSearchRow, BatchSearchRowCounts, SharedEntity } from './batch-search.ts';
import type { ColumnKind } from './column-profile/column-kind.ts';
import type { ColumnProfile } from './column-profile/column-profile.ts';
import type { MatchMode } from './column-profile/filter-chip.ts';

/**
 * A column of a run's table: "status", "entities", "score" or "rules", or "input." and the name of a file column.
 * The first four are named by the page, in its language.
 */
export interface BatchSearchColumn {
  id: string;
  label: string;
  kind: ColumnKind;
  match: MatchMode;
}

export const INPUT_PREFIX = 'input.';

/** What all rows that pass the filter amount to. */
export interface BatchSearchView {
  columns: BatchSearchColumn[];
  /** By column id. */
  profiles: Record<string, ColumnProfile & { kind: ColumnKind; match: MatchMode }>;
  counts: BatchSearchRowCounts;
  shared: SharedEntity[];
  /** The rows with a hit on an entity that another of them hit too. */
  sharedRows: number;
}

/** Some rows of a run; the view comes with them when profiles are asked for. */
export interface BatchSearchPage extends Partial<BatchSearchView> {
  /** The rows that pass the filter. */
  total: number;
  rows: BatchSearchRow[];
}
