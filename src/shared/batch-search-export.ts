import type { BatchSearchRowCounts } from './batch-search.ts';

/** Such a text takes some 50 MB: what is longer is written into a file instead. */
const MAX_TEXT_LINES = 100_000;

/** Whether a page can take the CSV of a run as one text. */
export function fitsIntoText({ rows, hits }: Pick<BatchSearchRowCounts, 'rows' | 'hits'>): boolean {
  return rows + hits <= MAX_TEXT_LINES;
}
