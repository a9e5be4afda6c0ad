import { Turns } from '../turns.ts';

/**
 * The cells of a column with each different text counted once. What a text means as a number or a date is then read
 * once too, and counting the rows of a text compares numbers instead of texts.
 */
export class TextColumn {
  /** For each cell the number of its text, from 0 in the order of first appearance; -1 for a cell that was left out. */
  readonly codes: Int32Array;

  readonly cells: readonly string[];
  /** For each text the position of its first cell: a list of the texts themselves takes longer than finding them. */
  private readonly firstAt: Int32Array;
  private readonly readings = new Map<(text: string) => number, Float64Array>();
  private readonly groupings = new Map<(text: string) => string, TextColumn>();

  constructor(cells: readonly string[], codes: Int32Array, firstAt: Int32Array) {
    this.cells = cells;
    this.codes = codes;
    this.firstAt = firstAt;
  }

  static of(cells: readonly string[], isLeftOut?: (cell: string) => boolean): TextColumn {
    const reader = new TextColumnReader(cells.length, isLeftOut);
    for (const cell of cells) reader.add(cell);
    return reader.column();
  }

  /** How many different texts there are. */
  get size(): number {
    return this.firstAt.length;
  }

  textOf(code: number): string {
    return this.cells[this.firstAt[code]!]!;
  }

  /** What `read` makes of each text, by code. */
  read(read: (text: string) => number): Float64Array {
    let numbers = this.readings.get(read);
    if (!numbers) {
      numbers = new Float64Array(this.size);
      for (let code = 0; code < this.size; code++) numbers[code] = read(this.textOf(code));
      this.readings.set(read, numbers);
    }
    return numbers;
  }

  /** The groups of the texts as a column of its own, with a cell for each text. */
  groupedBy(groupOf: (text: string) => string): TextColumn {
    let groups = this.groupings.get(groupOf);
    if (!groups) {
      const reader = new TextColumnReader(this.size);
      for (let code = 0; code < this.size; code++) reader.add(groupOf(this.textOf(code)));
      groups = reader.column();
      this.groupings.set(groupOf, groups);
    }
    return groups;
  }

  /** Gets these groups ready without holding up the page. */
  async group(groupOf: (text: string) => string, signal: AbortSignal): Promise<void> {
    if (this.groupings.has(groupOf)) return;
    const reader = new TextColumnReader(this.size);
    const turns = new Turns();
    for (let code = 0; code < this.size; code++) {
      if (turns.isOver) {
        await turns.next();
        if (signal.aborted) return;
      }
      reader.add(groupOf(this.textOf(code)));
    }
    this.groupings.set(groupOf, reader.column());
  }
}

/** Takes the cells of a column one by one, so that a long one can be read in turns. */
export class TextColumnReader {
  private readonly isLeftOut: (cell: string) => boolean;
  private readonly cells: string[] = [];
  private readonly codes: Int32Array;
  private readonly firstAt: Int32Array;
  private size = 0;
  // A hash table with open addressing, at most half full; a slot holds a code plus 1. Most columns of a large table
  // have almost as many values as rows, and a `Map` takes three times as long for them.
  private readonly slots: Int32Array;
  private readonly hashes: Int32Array;

  constructor(length: number, isLeftOut: (cell: string) => boolean = () => false) {
    this.isLeftOut = isLeftOut;
    this.codes = new Int32Array(length);
    this.firstAt = new Int32Array(length);
    this.slots = new Int32Array(2 ** Math.ceil(Math.log2(length * 2 + 1)));
    this.hashes = new Int32Array(this.slots.length);
  }

  add(text: string): void {
    const { cells, codes, firstAt, slots, hashes } = this;
    const at = cells.length;
    cells.push(text);
    if (this.isLeftOut(text)) {
      codes[at] = -1;
      return;
    }
    const lastSlot = slots.length - 1;
    const hash = hashOf(text);
    let slot = hash & lastSlot;
    while (slots[slot] !== 0 && (hashes[slot] !== hash || cells[firstAt[slots[slot]! - 1]!] !== text)) {
      slot = (slot + 1) & lastSlot;
    }
    if (slots[slot] === 0) {
      firstAt[this.size] = at;
      hashes[slot] = hash;
      slots[slot] = ++this.size;
    }
    codes[at] = slots[slot]! - 1;
  }

  /** Once all have been added. */
  column(): TextColumn {
    return new TextColumn(this.cells, this.codes, this.firstAt.subarray(0, this.size));
  }
}

/** How often the texts of a column occur. */
export interface TextCounts {
  /** The codes of the texts that occur, in the order of first appearance. */
  codes: Int32Array;
  /** By code. */
  counts: Int32Array;
}

/** Counts the given cells, or all. `weights` tells how much each cell counts for. */
export function countTexts(column: TextColumn, positions?: ArrayLike<number>, weights?: ArrayLike<number>): TextCounts {
  const counts = new Int32Array(column.size);
  const codes = new Int32Array(column.size);
  let found = 0;
  const length = positions?.length ?? column.codes.length;
  for (let i = 0; i < length; i++) {
    const position = positions ? positions[i]! : i;
    const code = column.codes[position]!;
    if (code === -1) continue;
    if (counts[code] === 0) codes[found++] = code;
    counts[code]! += weights ? weights[position]! : 1;
  }
  return { codes: codes.subarray(0, found), counts };
}

// Another factor on each start, so that no file can be made whose texts all get the same hash.
const HASH_FACTOR = Math.floor(Math.random() * 2 ** 30) * 4 + 5;

function hashOf(text: string): number {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), HASH_FACTOR);
  // Multiplying carries changes upwards only, and the lowest bits choose the slot.
  return hash ^ (hash >>> 15);
}
