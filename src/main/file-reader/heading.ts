import { findField, normalizeColumn, USUAL_FIELDS, WHOLE_PERSON_NAME } from '../../shared/auto-map.ts';
import { inferKind } from '../../shared/column-profile.ts';

/** So far down a heading may stand. */
export const TITLE_ROWS = 20;

type Cells = readonly string[];

/**
 * The position of a table's heading below its title; 0 for a table that begins with it. A title may have a date beside it,
 * and groups of columns may have names of their own: such a row has fewer cells than the heading.
 *
 * Only known names tell: a list that has nothing but names has one cell in its heading, too, and its first person would be
 * taken for the heading.
 */
export function headingBelowTitle(rows: readonly Cells[]): number {
  const [title = []] = rows;
  const top = rows.slice(0, TITLE_ROWS);
  const heading = top.findIndex((cells) => new Set(cells.flatMap(fieldNamed)).size > 1);
  if (filled(title).length !== 1) {
    return heading > 0 && filled(title).length < filled(top[heading]!).length ? heading : 0;
  }
  return Math.max(0, heading > 0 || title.some(isKnown) ? heading : headingWithOneName(top));
}

/**
 * A single known name may be a value: somebody is called Land, a way to write to them "Mail". In a heading it is in the
 * widest row so far, which has a word above nothing but numbers, dates, addresses or the like.
 */
function headingWithOneName(rows: readonly Cells[]): number {
  return rows.findIndex((cells, at) => {
    const isWidest = rows.slice(1, at).every((above) => filled(above).length < filled(cells).length);
    return (
      isWidest && cells.some(isKnown) && cells.some((cell, column) => isWordAbove(cell, column, rows.slice(at + 1)))
    );
  });
}

function isWordAbove(cell: string, column: number, rows: readonly Cells[]): boolean {
  const [word] = filled([cell]);
  const kinds = new Set(filled(rows.map((cells) => cells[column] ?? '')).map(kindOf));
  return word !== undefined && kindOf(word) === 'string' && kinds.size === 1 && !kinds.has('string');
}

const kindOf = (value: string) => inferKind([value]);

const filled = (cells: Cells) => cells.map((cell) => cell.trim()).filter((cell) => cell !== '');

const isKnown = (cell: string) => fieldNamed(cell).length > 0;

function fieldNamed(cell: string): string[] {
  const name = cell.trim();
  if (WHOLE_PERSON_NAME.has(normalizeColumn(name))) return ['name'];
  const field = findField(name, USUAL_FIELDS);
  return field ? [field.id] : [];
}
