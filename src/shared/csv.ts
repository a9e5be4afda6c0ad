/** Readers guess the delimiter, and some trim what isn't quoted: so other delimiters and outer blanks are quoted too. */
const NEEDS_QUOTES = /[",;|\t\r\n]|^\s|\s$/;

export function escapeCsv(cell: string): string {
  return NEEDS_QUOTES.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}

/** One line without its line break: large exports write line by line instead of building the whole document. */
export function toCsvLine(row: readonly string[]): string {
  // A line without any character would read back as no row at all.
  if (row.length === 1 && row[0] === '') return '""';
  return row.map(escapeCsv).join(',');
}

export function toCsv(header: readonly string[], rows: readonly (readonly string[])[]): string {
  return [header, ...rows].map(toCsvLine).join('\n');
}
