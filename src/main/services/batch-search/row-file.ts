import { closeSync, openSync, readSync, rmSync, writeSync } from 'node:fs';
import type { BatchSearchResult, BatchSearchRow } from '../../../shared/batch-search.ts';
import { Turns } from '../../../shared/turns.ts';

/** So many bytes are written or read at once. */
const PIECE_SIZE = 500_000;
const [LINE_END, COMMA] = [0x0a, 0x2c];

/** The rows of a run on disk, each as JSON in a line of its own and found by its place in the screened file. */
export class RowFile {
  #file: number | undefined;
  readonly #starts: Float64Array;
  readonly #lengths: Uint32Array;
  #unwritten: Buffer[] = [];
  #unwrittenSize = 0;
  #end = 0;

  private constructor(file: number, starts: Float64Array, lengths: Uint32Array) {
    this.#file = file;
    this.#starts = starts;
    this.#lengths = lengths;
  }

  /** A file that only this process can see, and that is gone when it ends, however that happens. */
  static create(path: string, rows: number): RowFile {
    const file = openSync(path, 'wx+', 0o600);
    rmSync(path, { force: true });
    return new RowFile(file, new Float64Array(rows), new Uint32Array(rows));
  }

  /** Opens what `runFilePieces` wrote. Its rows can be read even when the file is deleted meanwhile. */
  static async open(
    path: string,
    begin: (result: BatchSearchResult) => (rowText: string, at: number) => void,
  ): Promise<{ result: BatchSearchResult; rows: RowFile }> {
    const file = openSync(path, 'r');
    try {
      const starts: number[] = [];
      const lengths: number[] = [];
      let result: BatchSearchResult | undefined;
      let take: ReturnType<typeof begin> | undefined;
      const turns = new Turns();
      for (const { start, line } of linesOf(file)) {
        if (turns.isOver) await turns.next();
        if (!take) {
          result = resultOf(line);
          take = begin(result);
        } else if (line.toString() !== RUN_FILE_END) {
          const length = line.length - Number(line.at(-1) === COMMA);
          take(line.toString('utf8', 0, length), starts.length);
          starts.push(start);
          lengths.push(length);
        }
      }
      if (!result || starts.length !== result.metadata.counts.rows) throw new Error(`${path} is no whole run`);
      return { result, rows: new RowFile(file, Float64Array.from(starts), Uint32Array.from(lengths)) };
    } catch (error) {
      closeSync(file);
      throw error;
    }
  }

  has(at: number): boolean {
    return this.#lengths[at] !== 0;
  }

  write(at: number, row: BatchSearchRow): void {
    const text = Buffer.from(`${JSON.stringify(row)}\n`);
    this.#starts[at] = this.#end;
    this.#lengths[at] = text.length - 1;
    this.#end += text.length;
    this.#unwritten.push(text);
    this.#unwrittenSize += text.length;
    if (this.#unwrittenSize >= PIECE_SIZE) this.flush();
  }

  /** Before rows are read. */
  flush(): void {
    const file = this.#openFile();
    const piece = Buffer.concat(this.#unwritten);
    this.#unwritten = [];
    this.#unwrittenSize = 0;
    for (let written = 0; written < piece.length; ) written += writeSync(file, piece, written);
  }

  /** The JSON text of a row. */
  textOf(at: number): Buffer {
    const file = this.#openFile();
    const text = Buffer.allocUnsafe(this.#lengths[at]!);
    for (let read = 0; read < text.length; ) {
      const count = readSync(file, text, read, text.length - read, this.#starts[at]! + read);
      if (count === 0) throw new Error('The rows of this run have been cut off.');
      read += count;
    }
    return text;
  }

  read(at: number): BatchSearchRow {
    return JSON.parse(this.textOf(at).toString());
  }

  close(): void {
    closeSync(this.#openFile());
    this.#file = undefined;
  }

  /** The number of a closed file soon belongs to another one. */
  #openFile(): number {
    if (this.#file === undefined) throw new Error('This result is no longer there.');
    return this.#file;
  }
}

function* linesOf(file: number): Generator<{ start: number; line: Buffer }> {
  let rest = Buffer.alloc(0);
  let end = 0;
  for (;;) {
    const piece = Buffer.allocUnsafe(PIECE_SIZE);
    const count = readSync(file, piece);
    end += count;
    const text = Buffer.concat([rest, piece.subarray(0, count)]);
    const start = end - text.length;
    let at = 0;
    for (let next = text.indexOf(LINE_END); next !== -1; next = text.indexOf(LINE_END, at)) {
      yield { start: start + at, line: text.subarray(at, next) };
      at = next + 1;
    }
    rest = text.subarray(at);
    if (count > 0) continue;
    if (rest.length > 0) yield { start: start + at, line: rest };
    return;
  }
}

const RUN_FILE_ROWS = ',"rows":[';
const RUN_FILE_END = ']}';

/** The file's cells in the JSON text of a row, without reading its hits, which are much longer. */
export function inputIn(rowText: string): BatchSearchRow['input'] {
  // No cell can look like the end of them: in a text the quotes are escaped.
  return JSON.parse(rowText.slice(rowText.indexOf('{', 1), rowText.indexOf('},"status":"') + 1));
}

/** The JSON document of a whole run. Its line breaks are where `RowFile.open` finds the rows. */
export function* runFilePieces(result: BatchSearchResult, rows: Iterable<string>): Generator<string> {
  let piece = JSON.stringify(result).slice(0, -1) + RUN_FILE_ROWS;
  let separator = '\n';
  for (const row of rows) {
    piece += separator + row;
    separator = ',\n';
    if (piece.length < PIECE_SIZE) continue;
    yield piece;
    piece = '';
  }
  yield `${piece}\n${RUN_FILE_END}`;
}

function resultOf(firstLine: Buffer): BatchSearchResult {
  const text = firstLine.toString();
  if (!text.endsWith(RUN_FILE_ROWS)) throw new Error('not the beginning of a run');
  return JSON.parse(`${text.slice(0, -RUN_FILE_ROWS.length)}}`);
}
