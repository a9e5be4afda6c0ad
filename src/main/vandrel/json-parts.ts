import { createReadStream } from 'node:fs';
import { inPieces } from '../in-pieces.ts';

/** Parsed in a millisecond or two. */
const PART_LENGTH = 100_000;

const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [LIST, LIST_END, MAP, MAP_END] = [0x5b, 0x5d, 0x7b, 0x7d];

/** The lists and maps around a place in JSON text: how they begin there, as in `{"name":{`, and how they end. */
interface Surroundings {
  readonly start: string;
  readonly end: string;
  readonly outer?: Surroundings;
}

/** Cuts JSON text, as it is read, between the members of its outer `depth` lists and maps. */
class JsonCutter {
  readonly #depth: number;
  #text: Buffer = Buffer.alloc(0);
  #at = 0;
  #level = 0;
  #isInString = false;
  #memberStart = 0;
  #around: Surroundings = { start: '', end: '' };
  /** Stands for the text before the last cut. */
  #start = '';

  constructor(depth: number) {
    this.#depth = depth;
  }

  /** The members that are complete, as JSON of the same form as the whole. */
  add(chunk: Buffer): string | undefined {
    const text = this.#text.length > 0 ? Buffer.concat([this.#text, chunk]) : chunk;
    const depth = this.#depth;
    let [at, level, isInString, around] = [this.#at, this.#level, this.#isInString, this.#around];
    let cut = -1;
    let aroundCut = around;
    for (; at < text.length; at++) {
      const byte = text[at];
      if (isInString) {
        if (byte === BACKSLASH) at++;
        else if (byte === QUOTE) isInString = false;
      } else if (byte === QUOTE) {
        isInString = true;
      } else if (byte === LIST || byte === MAP) {
        if (++level > depth) continue;
        const start = around.start + text.toString('utf8', this.#memberStart, at + 1);
        around = { start, end: (byte === LIST ? ']' : '}') + around.end, outer: around };
        this.#memberStart = at + 1;
      } else if (byte === LIST_END || byte === MAP_END) {
        if (level-- <= depth) around = around.outer ?? around;
      } else if (byte === COMMA && level <= depth) {
        cut = at;
        aroundCut = around;
        this.#memberStart = at + 1;
      }
    }
    [this.#level, this.#isInString, this.#around] = [level, isInString, around];
    this.#text = text.subarray(cut + 1);
    this.#at = at - (cut + 1);
    if (cut === -1) return undefined;
    this.#memberStart -= cut + 1;
    const part = this.#start + text.toString('utf8', 0, cut) + aroundCut.end;
    this.#start = aroundCut.start;
    return part;
  }

  /** With the text's own end, so that one that was cut off is noticed. */
  end(): string {
    return this.#start + this.#text.toString();
  }
}

/**
 * Reads a long JSON file a part at a time; the process answers others in between, where a whole file of a profile would
 * hold it up for a second. Each part is built like the whole, with some of the members: those of the outermost list or
 * map, or with `depth` 2 those of the lists and maps in it.
 */
export async function* jsonParts<T>(file: string, { depth = 1 } = {}): AsyncGenerator<T> {
  const cutter = new JsonCutter(depth);
  for await (const chunk of createReadStream(file, { highWaterMark: PART_LENGTH })) {
    const part = cutter.add(chunk);
    if (part !== undefined) yield JSON.parse(part);
  }
  yield JSON.parse(cutter.end());
}

/** The text of a long JSON list or map in pieces, to be written one after the other with others served in between. */
export function* jsonPieces(start: string, members: Iterable<string>, end: string): Generator<string> {
  function* texts(): Generator<string> {
    yield start;
    let separator = '';
    for (const member of members) {
      yield separator + member;
      separator = ',';
    }
    yield end;
  }
  yield* inPieces(texts());
}

/** For `jsonPieces`. */
export function* mapMembers(entries: Iterable<readonly [name: string, value: unknown]>): Generator<string> {
  for (const [name, value] of entries) yield `${JSON.stringify(name)}:${JSON.stringify(value)}`;
}
