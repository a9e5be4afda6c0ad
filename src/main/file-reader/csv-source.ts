import { inferKind } from '../../shared/column-profile.ts';
import { headingBelowTitle, TITLE_ROWS } from './heading.ts';
import { isFailed, type ReadRow, type SourceRow, type TableSource } from './table-source.ts';

const DELIMITERS = [',', ';', '\t', '|'];
/** Stands in no text. */
const NO_DELIMITER = '\uffff';
/** So many rows tell the delimiter. */
const SAMPLE_ROWS = 20;
/** Spreadsheet programs write and understand a first line that names the delimiter. */
const DELIMITER_LINE = /^"?sep=(.)"?(?:\r?\n|$)/i;
/** More than this is no cell, but a quote that nobody closed. */
const LONGEST_CELL = 2 ** 25;

/** Reads comma-separated text, which comes in blocks: a file may be longer than a text can be. */
export function csvSource(blocks: Iterable<string>): TableSource {
  const more = blocks[Symbol.iterator]();
  const start: string = more.next().value ?? '';
  const [line = '', named] = DELIMITER_LINE.exec(start) ?? [];
  const delimiters = named ? [named] : DELIMITERS;
  const lines = start.slice(line.length);
  const titleLines = countTitleLines(lines, delimiters);
  const text = behindLines(lines, titleLines);
  const { delimiter, columns } = detectFormat(text, delimiters);
  const scanner = new CsvScanner(text, delimiter, { more, firstLine: titleLines + (line === '' ? 1 : 2) });
  const { header, headerPlace } = scanner;
  const unnamed = Array(Math.max(0, columns - header.length)).fill('');
  return { header: [...header, ...unnamed], headerPlace, rows: scanner.rows() };
}

/** How many lines stand above the heading of a table that has a title. They would hide the delimiter. */
function countTitleLines(text: string, delimiters: readonly string[]): number {
  for (const delimiter of delimiters) {
    const scanner = new CsvScanner(text, delimiter);
    const rows = [...scanner.rows().take(TITLE_ROWS)];
    const heading = headingBelowTitle([scanner.header, ...rows.map((row) => (isFailed(row) ? [] : row.cells))]);
    if (heading > 0) return rows[heading - 1]!.place - 1;
  }
  return 0;
}

function behindLines(text: string, count: number): string {
  const lineBreak = lineBreakOf(text);
  let start = 0;
  for (let line = 0; line < count; line++) start = text.indexOf(lineBreak, start) + 1;
  return text.slice(start);
}

interface Format {
  delimiter: string;
  columns: number;
}

/**
 * The delimiter that cuts most rows into as many cells as the header. In "Nachname, Vorname;Ort" two do: the one with
 * blanks behind it belongs to the text.
 */
function detectFormat(text: string, delimiters: readonly string[]): Format {
  const formats = delimiters.flatMap((delimiter) => {
    const { columns, rows } = sample(text, delimiter);
    if (columns <= 1) return [];
    const share = (1 + rows.filter((row) => row.length === columns).length) / (1 + rows.length);
    const spaced = rows.filter((row) => row.some((cell) => cell.startsWith(' '))).length;
    return { delimiter, columns, share, spaced };
  });
  const [best] = formats.sort((a, b) => b.share - a.share || a.spaced - b.spaced || b.columns - a.columns);
  return best ?? wideTable(text, delimiters) ?? { delimiter: NO_DELIMITER, columns: 1 };
}

function sample(text: string, delimiter: string): { columns: number; rows: string[][] } {
  const scanner = new CsvScanner(text, delimiter);
  const rows = scanner.rows().take(SAMPLE_ROWS);
  return { columns: scanner.header.length, rows: [...rows].map((row) => (isFailed(row) ? [] : row.cells)) };
}

/**
 * The format of a table below a single header cell, such as a title. Most files with such a header are lists, whose
 * lines may hold "Small, Zacharias", "47.37,8.54" or "1,5": there the parts are of one kind, or have blanks between them.
 */
function wideTable(text: string, delimiters: readonly string[]): Format | undefined {
  for (const delimiter of delimiters) {
    const rows = sample(text, delimiter).rows.filter((row) => row.some((cell) => cell !== ''));
    const columns = rows.length > 1 ? rows[0]!.length : 0;
    if (columns <= 1 || rows.some((row) => row.length !== columns || row.some((cell) => cell.startsWith(' '))))
      continue;
    const cellsOf = (column: number) => rows.map((row) => row[column]!);
    const kinds = rows[0]!.map((_, column) => cellsOf(column).some(Boolean) && inferKind(cellsOf(column)));
    if (new Set(kinds).size > 1) return { delimiter, columns };
  }
}

interface Cell {
  text: string;
  /** The position of what follows: a delimiter, or the end of the line or the text. */
  end: number;
}

interface ScannerOptions {
  /** What follows the text. */
  more?: Iterator<string>;
  firstLine?: number;
}

/**
 * Reads comma-separated text. Quoted cells may have line breaks in them, so a quote that nobody closed would make one
 * cell of all that follows, up to another quote or to the end of the file. Only its own line is given up here.
 */
class CsvScanner {
  readonly header: readonly string[];
  readonly headerPlace: number;
  readonly #delimiter: string;
  readonly #lineBreak: string;
  readonly #more: Iterator<string> | undefined;
  /** From the beginning of the next row, as far as it has been read. */
  #text: string;
  #line: number;

  constructor(text: string, delimiter: string, { more, firstLine = 1 }: ScannerOptions = {}) {
    this.#text = text;
    this.#delimiter = delimiter;
    this.#lineBreak = lineBreakOf(text);
    this.#more = more;
    this.#line = firstLine;
    const { place, cells } = this.#firstRow();
    this.header = cells;
    this.headerPlace = place;
  }

  *rows(): Generator<SourceRow, undefined> {
    while (this.#text !== '' || this.#readOn()) yield this.#nextRow();
  }

  #firstRow(): ReadRow {
    while (this.#text !== '' || this.#readOn()) {
      const line = this.#lineAt(0);
      const row = this.#nextRow();
      if (line.trim() !== '') {
        return isFailed(row) ? { place: row.place, cells: line.split(this.#delimiter) } : row;
      }
    }
    return { place: this.#line, cells: [] };
  }

  #readOn(): boolean {
    const next = this.#more?.next();
    if (!next || next.done) return false;
    this.#text += next.value;
    return true;
  }

  #nextRow(): SourceRow {
    const place = this.#line;
    const line = this.#lineAt(0);
    if (!line.includes('"')) {
      this.#goBehind(line.length);
      return { place, cells: line.split(this.#delimiter) };
    }
    const cells = this.#quotedRow();
    if (cells) {
      const { end } = cells.at(-1)!;
      this.#goBehind(end, this.#text.slice(0, end).split(this.#lineBreak).length);
      return { place, cells: cells.map(({ text }) => text) };
    }
    this.#goBehind(line.length);
    return { place, error: 'a quote is never closed' };
  }

  /** The text from a position to the end of its line. */
  #lineAt(start: number): string {
    let lineBreak = this.#text.indexOf(this.#lineBreak, start);
    while (lineBreak === -1) {
      const readTo = this.#text.length;
      if (!this.#readOn()) return this.#text.slice(start);
      lineBreak = this.#text.indexOf(this.#lineBreak, readTo);
    }
    const isWindows = lineBreak > start && this.#text.startsWith('\r\n', lineBreak - 1);
    return this.#text.slice(start, isWindows ? lineBreak - 1 : lineBreak);
  }

  #goBehind(lineEnd: number, lines = 1): void {
    const lineBreak = this.#text.indexOf(this.#lineBreak, lineEnd);
    this.#text = lineBreak === -1 ? '' : this.#text.slice(lineBreak + 1);
    this.#line += lines;
  }

  #quotedRow(): Cell[] | undefined {
    const cells: Cell[] = [];
    let at = 0;
    do {
      const line = this.#lineAt(at);
      const opening = /^ *"/.exec(line)?.[0].length;
      const cell = opening ? this.#quotedCell(at + opening, at + line.length) : this.#plainCell(at, line);
      if (!cell) return undefined;
      cells.push(cell);
      at = cell.end + 1;
    } while (this.#text[at - 1] === this.#delimiter);
    return cells;
  }

  #plainCell(start: number, line: string): Cell {
    const length = line.indexOf(this.#delimiter);
    const text = length === -1 ? line : line.slice(0, length);
    return { text, end: start + text.length };
  }

  #quotedCell(start: number, lineEnd: number): Cell | undefined {
    for (let from = start; ; ) {
      const quote = this.#text.indexOf('"', from);
      if (quote === -1) {
        if (this.#text.length - start > LONGEST_CELL || !this.#readOn()) return undefined;
        continue;
      }
      // What follows the quote is needed to judge it.
      if (quote + 1 === this.#text.length && this.#readOn()) continue;
      if (this.#text[quote + 1] === '"') {
        from = quote + 2;
        continue;
      }
      const rest = this.#lineAt(quote + 1);
      const blanks = /^ */.exec(rest)![0].length;
      if (blanks === rest.length || rest[blanks] === this.#delimiter) {
        return { text: this.#text.slice(start, quote).replaceAll('""', '"'), end: quote + 1 + blanks };
      }
      return quote < lineEnd ? this.#looseCell(start, lineEnd) : undefined;
    }
  }

  /** A cell whose quotes nobody escaped, as in `"Rob "Bob" Smith"` and `"Bob" Smith`. */
  #looseCell(start: number, lineEnd: number): Cell {
    const parts = this.#text.slice(start, lineEnd).split(this.#delimiter);
    for (const [index, part] of parts.entries()) {
      if (/" *$/.test(part)) {
        const text = parts.slice(0, index + 1).join(this.#delimiter);
        return { text: text.replace(/" *$/, ''), end: start + text.length };
      }
      // A cell with quotes of its own follows: the one before has only a stray one.
      if (/^ *"/.test(parts[index + 1] ?? '')) break;
    }
    return { text: `"${parts[0]}`, end: start + parts[0]!.length };
  }
}

/** Old computers end lines with a carriage return alone; cells may have line feeds there, too. */
function lineBreakOf(text: string): string {
  const unquoted = text.slice(0, 2 ** 20).replace(/"[^"]*(?:"|$)/g, '');
  return unquoted.includes('\r') && !unquoted.includes('\n') ? '\r' : '\n';
}
