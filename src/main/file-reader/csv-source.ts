import type { SourceRow, TableSource } from './table-source.ts';

const DELIMITERS = [',', ';', '\t', '|'];
/** So many rows tell the delimiter. */
const SAMPLE_ROWS = 20;
/** Spreadsheet programs write and understand a first line that names the delimiter. */
const DELIMITER_LINE = /^"?sep=(.)"?(?:\r?\n|$)/i;
/** More delimiters than these in one cell, and just as many as its lines would have as rows, are no chance. */
const MOST_BY_CHANCE = 3;

export function csvSource(text: string): TableSource {
  const [line = '', named] = DELIMITER_LINE.exec(text) ?? [];
  const scanner = new CsvScanner(text.slice(line.length), named ?? detectDelimiter(text), line === '' ? 1 : 2);
  return { header: scanner.header, rows: scanner.rows() };
}

/** The one that cuts most rows into as many cells as the header. */
function detectDelimiter(text: string): string {
  let best = { delimiter: ',', share: 0, columns: 1 };
  for (const delimiter of DELIMITERS) {
    const scanner = new CsvScanner(text, delimiter);
    const columns = scanner.header.length;
    if (columns <= 1) continue;
    const rows = scanner.rows().take(SAMPLE_ROWS).toArray();
    const share = (1 + rows.filter((row) => Array.isArray(row) && row.length === columns).length) / (1 + rows.length);
    if (share > best.share || (share === best.share && columns > best.columns)) best = { delimiter, share, columns };
  }
  return best.delimiter;
}

interface Cell {
  text: string;
  /** The position of what follows: a delimiter, or the end of the line or the text. */
  end: number;
}

/**
 * Reads comma-separated text. Quoted cells may have line breaks in them, so a quote that nobody closed would make one
 * cell of all that follows, up to another quote or to the end of the file. Only its own line is given up here.
 */
class CsvScanner {
  readonly header: readonly string[] = [];
  readonly #text: string;
  readonly #delimiter: string;
  readonly #lineBreak: string;
  /** Where the next row begins, and in which line. */
  #at = 0;
  #line: number;

  constructor(text: string, delimiter: string, firstLine = 1) {
    this.#text = text;
    this.#delimiter = delimiter;
    this.#lineBreak = text.includes('\n') ? '\n' : '\r';
    this.#line = firstLine;
    this.header = this.#firstRow();
  }

  *rows(): Generator<SourceRow, undefined> {
    while (this.#at < this.#text.length) yield this.#nextRow();
  }

  #firstRow(): string[] {
    while (this.#at < this.#text.length) {
      const line = this.#lineAt(this.#at);
      const row = this.#nextRow();
      if (line.trim() !== '') return Array.isArray(row) ? row : line.split(this.#delimiter);
    }
    return [];
  }

  #nextRow(): SourceRow {
    const line = this.#lineAt(this.#at);
    if (!line.includes('"')) {
      this.#goBehind(this.#at + line.length);
      return line.split(this.#delimiter);
    }
    const cells = this.#quotedRow();
    if (cells) {
      const { end } = cells.at(-1)!;
      this.#goBehind(end, this.#text.slice(this.#at, end).split(this.#lineBreak).length);
      return cells.map(({ text }) => text);
    }
    const place = `Line ${this.#line}`;
    this.#goBehind(this.#at + line.length);
    return { place, error: 'a quote is never closed' };
  }

  /** The text from a position to the end of its line. */
  #lineAt(start: number): string {
    const lineBreak = this.#text.indexOf(this.#lineBreak, start);
    if (lineBreak === -1) return this.#text.slice(start);
    const isWindows = lineBreak > start && this.#text.startsWith('\r\n', lineBreak - 1);
    return this.#text.slice(start, isWindows ? lineBreak - 1 : lineBreak);
  }

  #goBehind(lineEnd: number, lines = 1): void {
    this.#at = this.#text.indexOf(this.#lineBreak, lineEnd) + 1 || this.#text.length;
    this.#line += lines;
  }

  #quotedRow(): Cell[] | undefined {
    const cells: Cell[] = [];
    let at = this.#at;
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
      if (quote === -1) return undefined;
      if (this.#text[quote + 1] === '"') {
        from = quote + 2;
        continue;
      }
      let end = quote + 1;
      while (this.#text[end] === ' ') end++;
      if (this.#endsCell(end)) {
        const text = this.#text.slice(start, quote);
        if (quote > lineEnd && this.#holdsRows(text)) return undefined;
        return { text: text.replaceAll('""', '"'), end };
      }
      return quote < lineEnd ? this.#looseCell(start, lineEnd) : undefined;
    }
  }

  #endsCell(at: number): boolean {
    return at >= this.#text.length || this.#text[at] === this.#delimiter || this.#lineAt(at) === '';
  }

  /** Whether a cell is made of rows: of the end of one, perhaps of whole ones, and of the beginning of another. */
  #holdsRows(cell: string): boolean {
    const delimitersIn = (text: string) => text.split(this.#delimiter).length - 1;
    const lines = cell.split(this.#lineBreak);
    const inRow = this.header.length - 1;
    const found = delimitersIn(cell);
    const isLikeRows = found === (lines.length - 1) * inRow;
    return isLikeRows && found > MOST_BY_CHANCE && lines.slice(1, -1).every((line) => delimitersIn(line) === inRow);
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
