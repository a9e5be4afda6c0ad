/** Readers guess the delimiter, and some trim what isn't quoted: so other delimiters and outer blanks are quoted too. */
const NEEDS_QUOTES = /[",;|\t\r\n\0]|^\s|\s$/;

export function escapeCsv(cell: string): string {
  // A single zero byte would make a file that nobody reads as text any more.
  return NEEDS_QUOTES.test(cell) ? `"${cell.replaceAll('\0', '').replaceAll('"', '""')}"` : cell;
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
