const QUOTE = 34;
const COMMA = 44;
const LINE_FEED = 10;

export function stripCr(line: string): string {
  return line.endsWith('\r') ? line.slice(0, -1) : line;
}

/** The fields of one whole row, untrimmed. */
export function splitCsvLine(line: string): string[] {
  const fields: string[] = [];
  let field = '';
  let start = 0;
  for (let at = 0; at < line.length; at++) {
    const character = line.charCodeAt(at);
    if (character === COMMA) {
      fields.push(field + line.slice(start, at));
      field = '';
      start = at + 1;
    } else if (character === QUOTE) {
      const end = closingQuote(line, at + 1);
      field += line.slice(start, at) + line.slice(at + 1, end).replaceAll('""', '"');
      at = end;
      start = end + 1;
    }
  }
  fields.push(field + line.slice(start));
  return fields;
}

/** Two quotes in a quoted text are one that belongs to it. */
function closingQuote(line: string, from: number): number {
  let at = line.indexOf('"', from);
  while (at >= 0 && line.charCodeAt(at + 1) === QUOTE) at = line.indexOf('"', at + 2);
  return at < 0 ? line.length : at;
}

/** Cuts text that comes in pieces into rows. A line break inside quotes ends none. */
export class CsvRowSplitter {
  /** The beginning of a row whose end is still to come. */
  #begun = '';
  #isQuoted = false;

  /** The rows that end in this piece. */
  push(chunk: string): string[] {
    const rows: string[] = [];
    let start = 0;
    for (let at = 0; at < chunk.length; at++) {
      const character = chunk.charCodeAt(at);
      // Two quotes that stand for one turn it twice, also when they come in two pieces.
      if (character === QUOTE) this.#isQuoted = !this.#isQuoted;
      else if (character === LINE_FEED && !this.#isQuoted) {
        rows.push(stripCr(this.#begun + chunk.slice(start, at)));
        this.#begun = '';
        start = at + 1;
      }
    }
    this.#begun += chunk.slice(start);
    return rows;
  }

  /** The last row, when no line break ended it. */
  flush(): string | undefined {
    const row = stripCr(this.#begun);
    this.#begun = '';
    return row === '' ? undefined : row;
  }
}
