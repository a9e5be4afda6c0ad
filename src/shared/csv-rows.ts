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
  let isQuoted = false;
  let start = 0;
  for (let at = 0; at < line.length; at++) {
    const character = line.charCodeAt(at);
    if (character === COMMA && !isQuoted) {
      fields.push(field + line.slice(start, at));
      field = '';
      start = at + 1;
    } else if (character === QUOTE) {
      field += line.slice(start, at);
      start = at + 1;
      // Two quotes in a quoted field are one that belongs to the text.
      if (isQuoted && line.charCodeAt(start) === QUOTE) at++;
      else isQuoted = !isQuoted;
    }
  }
  fields.push(field + line.slice(start));
  return fields;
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
