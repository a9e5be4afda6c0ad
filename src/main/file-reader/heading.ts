import { findField, normalizeColumn, USUAL_FIELDS, WHOLE_PERSON_NAME } from '../../shared/auto-map.ts';

/** So far down a heading may stand. */
export const TITLE_ROWS = 20;

/**
 * The position of a table's heading below its title, which is alone in its row; 0 for a table that begins with it.
 *
 * Only known names tell: a list that has nothing but names has one cell in its heading, too, and its first person would be
 * taken for the heading.
 */
export function headingBelowTitle(rows: readonly (readonly string[])[]): number {
  const [title = []] = rows;
  if (title.filter((cell) => cell.trim() !== '').length !== 1) return 0;
  const heading = rows.slice(0, TITLE_ROWS).findIndex((cells) => new Set(cells.flatMap(fieldNamed)).size > 1);
  return Math.max(0, heading);
}

function fieldNamed(cell: string): string[] {
  const name = cell.trim();
  if (WHOLE_PERSON_NAME.has(normalizeColumn(name))) return ['name'];
  const field = findField(name, USUAL_FIELDS);
  return field ? [field.id] : [];
}
