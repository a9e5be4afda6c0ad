import type { RichTableColumn } from './column.ts';

const LINE_PX = 34;
const TWO_LINES_PX = 48;
const THREE_LINES_PX = 62;

/** Tables with more rows show them all alike. */
const ROWS_ASKED = 200;

/** The height that all rows of a table get, filled or not: by the identity with the most lines. */
export function rowHeightOf<Row>(rows: readonly Row[], columns: readonly RichTableColumn<Row>[]): number {
  let height = LINE_PX;
  for (const { display, identity } of columns) {
    if (display !== 'identity' || !identity) continue;
    for (const row of rows.slice(0, ROWS_ASKED)) {
      const { secondary, note, lead } = identity(row);
      if (secondary && note) return THREE_LINES_PX;
      if (secondary || note || lead?.kind === 'avatar') height = TWO_LINES_PX;
    }
  }
  return height;
}
