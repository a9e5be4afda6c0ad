import { getOrMake } from '../get-or-make.ts';
import { areEqual, kindOf } from './content-order.ts';
import type { Known } from './known-of-party.ts';
import type { Parties } from './rarity.ts';
import type { Evidence, JudgedRows, RowPair } from './rule-book.ts';
import type { Values } from './texts.ts';
import type { Handle } from './value-index.ts';

/** Of more who share a value, each is compared with the next ones: alike records are next to each other. */
const NEXT = 16;
/** A weak key counts while it is of so few parties, and of so many rows at most. */
const FEW_PARTIES = 10;
const FEW_ROWS = 32;
/** More records of one party tell nothing new. */
const MOST_TOLD = 64;
/** The party that is asked about, and another one that it may belong to. */
const BEARERS = 2;
/** So many lists are looked through before somebody else may have the thread. */
const LISTS_AT_ONCE = 100;

/** In place of the row of a record that isn't judged. */
const NOT_JUDGED = -1;

/** Millions of small numbers, in a fraction of the space that a usual list takes while it grows. */
class LongList {
  readonly #full: Int32Array[] = [];
  #last = new Int32Array(2 ** 16);
  #count = 0;

  push(value: number): void {
    if (this.#count === this.#last.length) {
      this.#full.push(this.#last);
      this.#last = new Int32Array(this.#last.length);
      this.#count = 0;
    }
    this.#last[this.#count++] = value;
  }

  get length(): number {
    return this.#full.length * this.#last.length + this.#count;
  }

  get parts(): Int32Array[] {
    return [...this.#full, this.#last.subarray(0, this.#count)];
  }
}

/** What they need of the index. */
interface RowSource {
  handles: readonly Handle[];
  /** People may have told apart who says the same. */
  divide(equals: Handle[]): Handle[][];
  rankOf(handle: Handle): number;
  valuesOf(handle: Handle): Values;
  /** Records that share something telling. */
  strongLists(): Iterable<readonly Handle[]>;
  weakLists(): Iterable<readonly Handle[]>;
  /** Two who share a weak key only, and needn't be compared. */
  areNamesakes(a: Handle, b: Handle): boolean;
  areOthers(a: Handle, b: Handle): boolean;
  /** The record and all who say the same, and mostly more. */
  sayingAllOf(handle: Handle): Iterable<Handle>;
  /** What is known of them may be more than what they say themselves. */
  compare(a: Handle, b: Handle, ofA?: Known, ofB?: Known): Evidence;
  isOfGroups: boolean;
  /** A record under its own name, with what others of its party say besides. */
  together(values: Values, others: readonly Values[]): Known;
  isNear(evidence: Evidence): boolean;
  /** Other records of the two parties may still bring them together. */
  mayComeNear(evidence: Evidence): boolean;
  /** While `work` runs, these are the parties that hold a value. */
  withParties<T>(parties: Parties, work: () => T): T;
  /** Those of records that aren't judged. */
  present: Parties;
}

export function judgedRows(source: RowSource): JudgedRows {
  const { rankOf, valuesOf, present } = source;
  const inOrder = Uint32Array.from(source.handles).sort((a, b) => rankOf(a) - rankOf(b) || a - b);
  const rows: Handle[][] = [];
  let equals: Handle[] = [];
  const addEquals = () => {
    if (equals.length > 1) rows.push(...source.divide(equals));
    else if (equals.length === 1) rows.push(equals);
  };
  for (const handle of inOrder) {
    const [first] = equals;
    if (first !== undefined && rankOf(first) === rankOf(handle) && areEqual(valuesOf(first), valuesOf(handle))) {
      equals.push(handle);
    } else {
      addEquals();
      equals = [handle];
    }
  }
  addEquals();
  /** By handle. */
  const rowOf = new Int32Array(inOrder.reduce((most, handle) => Math.max(most, handle), -1) + 1).fill(NOT_JUDGED);
  for (const [row, equals] of rows.entries()) for (const handle of equals) rowOf[handle] = row;

  const speakers = Uint32Array.from(rows, ([first]) => first!);

  const groups = Int32Array.from(rows.keys());
  const sizes = Int32Array.from(rows, ({ length }) => length);
  const groupOf = (handle: Handle) => {
    const row = rowOf[handle] ?? NOT_JUDGED;
    return row === NOT_JUDGED ? NOT_JUDGED : groups[row]!;
  };
  const parties: Parties = {
    // Below all entities that there are.
    entityOf: (handle) => (groupOf(handle) === NOT_JUDGED ? present.entityOf(handle) : -2 - groupOf(handle)),
    sizeOf: (handle) => (groupOf(handle) === NOT_JUDGED ? present.sizeOf(handle) : sizes[groupOf(handle)]!),
    withBoth: new Map(),
    common: new Map(),
    kinds: new WeakMap(),
    samples: new WeakMap(),
  };

  /** One for each row that holds the value. */
  function rowsIn(list: readonly Handle[]): number[] {
    const found: number[] = [];
    for (const handle of list) {
      const row = rowOf[handle] ?? NOT_JUDGED;
      if (row !== NOT_JUDGED && speakers[row] === handle) found.push(row);
    }
    return found.length > NEXT ? found.sort((a, b) => a - b) : found;
  }

  const areNamesakes = (a: number, b: number) => source.areNamesakes(speakers[a]!, speakers[b]!);
  /** Whether a crowd is of few groups by now. */
  const lastCrowdOf = new Int32Array(rows.length).fill(-1);
  function areFew(crowd: readonly number[], number: number): boolean {
    let count = 0;
    for (const row of crowd) {
      if (lastCrowdOf[groups[row]!] === number) continue;
      lastCrowdOf[groups[row]!] = number;
      if (++count > FEW_PARTIES) return false;
    }
    return true;
  }

  const crowds: number[][] = [];
  /** For each row, those behind it that it is to be compared with; some more than once. */
  function* candidates(): Generator<undefined, { ends: Int32Array; partners: Int32Array }> {
    const pairs = new LongList();
    const ends = new Int32Array(rows.length);
    const add = (row: number, other: number) => {
      const first = Math.min(row, other);
      pairs.push(first);
      pairs.push(row + other - first);
      ends[first]!++;
    };
    /** Dozens of orders without a date may lie between those of a father and of his son. */
    const addFirstOfEachKind = (found: readonly number[]) => {
      const kinds = found.map((row) => kindOf(rankOf(speakers[row]!)));
      const places = [...kinds.keys()].filter((at) => kinds[at] !== kinds[at - 1]);
      for (const [at, place] of places.entries())
        for (const next of places.slice(at + 1, at + 1 + NEXT))
          if (next > place + NEXT) add(found[place]!, found[next]!);
    };
    let count = 0;
    for (const list of source.strongLists()) {
      if (++count % LISTS_AT_ONCE === 0) yield;
      const found = rowsIn(list);
      for (let at = 0; at < found.length; at++)
        for (let next = at + 1; next < found.length && next <= at + NEXT; next++) add(found[at]!, found[next]!);
      if (found.length > NEXT) addFirstOfEachKind(found);
    }
    for (const list of source.weakLists()) {
      if (++count % LISTS_AT_ONCE === 0) yield;
      const found = rowsIn(list);
      if (found.length > FEW_PARTIES) {
        if (found.length <= FEW_ROWS) crowds.push(found);
        continue;
      }
      for (let at = 0; at < found.length; at++)
        for (let next = at + 1; next < found.length; next++)
          if (!areNamesakes(found[at]!, found[next]!)) add(found[at]!, found[next]!);
    }
    for (let row = 1; row < ends.length; row++) ends[row]! += ends[row - 1]!;
    const partners = new Int32Array(pairs.length / 2);
    const places = ends.slice();
    for (const part of pairs.parts)
      for (let at = 0; at < part.length; at += 2) partners[--places[part[at]!]!] = part[at + 1]!;
    return { ends, partners };
  }

  const near = new Set<number>();
  /** Pairs of rows, one behind the other. */
  const far = new LongList();
  const isOfMore = (row: number) => rowsOfGroup.has(groups[row]!);
  /** Only of groups that have several. */
  const rowsOfGroup = new Map<number, number[]>();
  const known = new Map<number, Known>();
  /** What the whole group of a row says of it. */
  function knownOf(row: number): Known {
    const own = valuesOf(speakers[row]!);
    const others = rowsOfGroup.get(groups[row]!);
    if (!others) return { values: own, homes: [own] };
    return getOrMake(known, row, () =>
      source.together(
        own,
        others.slice(0, MOST_TOLD).map((other) => valuesOf(speakers[other]!)),
      ),
    );
  }
  function evidenceBetween(a: number, b: number): Evidence {
    // Once two are together, their group can't tell whether they are so rightly.
    const areSingle = !isOfMore(a) && !isOfMore(b);
    if (groups[a] === groups[b] || areSingle || !source.isOfGroups) return source.compare(speakers[a]!, speakers[b]!);
    return source.compare(speakers[a]!, speakers[b]!, knownOf(a), knownOf(b));
  }
  function pairOf(a: number, b: number): RowPair | undefined {
    if (source.areOthers(speakers[a]!, speakers[b]!)) return undefined;
    const evidence = evidenceBetween(a, b);
    if (!source.isNear(evidence)) {
      if (source.mayComeNear(evidence)) {
        far.push(a);
        far.push(b);
      }
      return undefined;
    }
    near.add(a * rows.length + b);
    return { a, b, evidence };
  }

  return {
    rows,
    isOfGroups: source.isOfGroups,
    rowOf: (handle) => rowOf[handle] ?? NOT_JUDGED,
    *nearPairs() {
      const { ends, partners } = yield* candidates();
      const lastComparedWith = new Int32Array(rows.length).fill(-1);
      let at = 0;
      for (const [row, end] of ends.entries()) {
        for (; at < end; at++) {
          const partner = partners[at]!;
          if (lastComparedWith[partner] === row) continue;
          lastComparedWith[partner] = row;
          yield pairOf(row, partner);
        }
      }
    },
    *furtherPairs() {
      const seen = new Set(near);
      for (const part of far.parts) {
        for (let at = 0; at < part.length; at += 2) {
          const [a, b] = [part[at]!, part[at + 1]!];
          if (groups[a] === groups[b] || !(isOfMore(a) || isOfMore(b))) continue;
          seen.add(a * rows.length + b);
          yield pairOf(a, b);
        }
      }
      for (const [number, crowd] of crowds.entries()) {
        yield;
        if (!areFew(crowd, number)) continue;
        for (const a of crowd) {
          for (const b of crowd) {
            const pair = a * rows.length + b;
            if (a >= b || groups[a] === groups[b] || seen.has(pair)) continue;
            seen.add(pair);
            if (!areNamesakes(a, b)) yield pairOf(a, b);
          }
        }
      }
    },
    regroup(groupNumberOf) {
      sizes.fill(0);
      rowsOfGroup.clear();
      known.clear();
      const firstRows = new Int32Array(rows.length).fill(-1);
      for (const [row, equals] of rows.entries()) {
        const group = groupNumberOf(row);
        groups[row] = group;
        sizes[group]! += equals.length;
        const first = firstRows[group]!;
        if (first < 0) firstRows[group] = row;
        else getOrMake(rowsOfGroup, group, () => [first]).push(row);
      }
      parties.withBoth!.clear();
      parties.common.clear();
    },
    evidenceBetween,
    mayBeOfSeveral(row) {
      const found = new Set<number>();
      const own = speakers[row]!;
      /** Another way to write the same, as long as it is of nobody. */
      const isSpelling = (other: number) => !isOfMore(other) && areEqual(valuesOf(speakers[other]!), valuesOf(own));
      for (const handle of source.sayingAllOf(own)) {
        const other = rowOf[handle] ?? NOT_JUDGED;
        found.add(parties.entityOf(other !== NOT_JUDGED && isSpelling(other) ? own : handle));
        if (found.size > BEARERS) return true;
      }
      return false;
    },
    withGroups: (work) => source.withParties(parties, work),
  };
}
