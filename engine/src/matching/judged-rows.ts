import { areEqual } from './content-order.ts';
import type { Parties } from './rarity.ts';
import type { Evidence, JudgedRows, RowPair } from './rule-book.ts';
import type { Values } from './texts.ts';
import type { Handle } from './value-index.ts';

/** Of more who share a value, each is compared with the next ones: alike records are next to each other. */
const NEXT = 16;
/** A weak key counts while it is of so few parties, and of so many rows at most. */
const FEW_PARTIES = 10;
const FEW_ROWS = 32;
/** So many lists are looked through before somebody else may have the thread. */
const LISTS_AT_ONCE = 100;

/** In place of the row of a record that isn't judged. */
const NOT_JUDGED = -1;

/** What they need of the index. */
interface RowSource {
  handles: readonly Handle[];
  /** What people have decided of a record holds for it, and not for those who say the same. */
  isAlone(handle: Handle): boolean;
  rankOf(handle: Handle): number;
  valuesOf(handle: Handle): Values;
  /** Records that share something telling. */
  strongLists(): Iterable<readonly Handle[]>;
  weakLists(): Iterable<readonly Handle[]>;
  /** Two who share a weak key only, and needn't be compared. */
  areNamesakes(a: Handle, b: Handle): boolean;
  areOthers(a: Handle, b: Handle): boolean;
  compare(a: Handle, b: Handle): Evidence;
  isNear(evidence: Evidence): boolean;
  /** While `work` runs, these are the parties that hold a value. */
  withParties<T>(parties: Parties, work: () => T): T;
  /** Those of records that aren't judged. */
  present: Parties;
}

export function judgedRows(source: RowSource): JudgedRows {
  const { isAlone, rankOf, valuesOf, present } = source;
  const inOrder = Uint32Array.from(source.handles).sort((a, b) => rankOf(a) - rankOf(b) || a - b);
  const rows: Handle[][] = [];
  for (const handle of inOrder) {
    const last = rows.at(-1);
    const isEqual =
      last !== undefined &&
      rankOf(last[0]!) === rankOf(handle) &&
      !isAlone(handle) &&
      !isAlone(last[0]!) &&
      areEqual(valuesOf(last[0]!), valuesOf(handle));
    if (isEqual) last.push(handle);
    else rows.push([handle]);
  }
  /** By handle. */
  const rowOf = new Int32Array(inOrder.reduce((most, handle) => Math.max(most, handle), -1) + 1).fill(NOT_JUDGED);
  for (const [row, equals] of rows.entries()) for (const handle of equals) rowOf[handle] = row;

  const groups = Int32Array.from(rows.keys());
  const sizes = Int32Array.from(rows, ({ length }) => length);
  let parties = partiesOfGroups();
  function partiesOfGroups(): Parties {
    const groupOf = (handle: Handle) => {
      const row = rowOf[handle] ?? NOT_JUDGED;
      return row === NOT_JUDGED ? NOT_JUDGED : groups[row]!;
    };
    return {
      // Below all entities that there are.
      entityOf: (handle) => (groupOf(handle) === NOT_JUDGED ? present.entityOf(handle) : -2 - groupOf(handle)),
      sizeOf: (handle) => (groupOf(handle) === NOT_JUDGED ? present.sizeOf(handle) : sizes[groupOf(handle)]!),
      common: new Map(),
    };
  }

  /** One for each row that holds the value. */
  function rowsIn(list: readonly Handle[]): number[] {
    const found: number[] = [];
    for (const handle of list) {
      const row = rowOf[handle] ?? NOT_JUDGED;
      if (row !== NOT_JUDGED && rows[row]![0] === handle) found.push(row);
    }
    return found.length > NEXT ? found.sort((a, b) => a - b) : found;
  }

  const crowds: number[][] = [];
  /** Each pair is a number: those of one row come together, and nobody is compared twice. */
  function* candidates(): Generator<undefined, Float64Array> {
    const pairs: number[] = [];
    const add = (a: number, b: number) => pairs.push(a < b ? a * rows.length + b : b * rows.length + a);
    let count = 0;
    for (const list of source.strongLists()) {
      if (++count % LISTS_AT_ONCE === 0) yield;
      const found = rowsIn(list);
      for (let at = 0; at < found.length; at++)
        for (let next = at + 1; next < found.length && next <= at + NEXT; next++) add(found[at]!, found[next]!);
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
          if (!source.areNamesakes(rows[found[at]!]![0]!, rows[found[next]!]![0]!)) add(found[at]!, found[next]!);
    }
    return Float64Array.from(pairs).sort();
  }

  const near = new Set<number>();
  const evidenceBetween = (a: number, b: number) =>
    source.withParties(parties, () => source.compare(rows[a]![0]!, rows[b]![0]!));
  function pairOf(a: number, b: number): RowPair | undefined {
    if (source.areOthers(rows[a]![0]!, rows[b]![0]!)) return undefined;
    const evidence = evidenceBetween(a, b);
    if (!source.isNear(evidence)) return undefined;
    near.add(a * rows.length + b);
    return { a, b, evidence };
  }

  return {
    rows,
    rowOf: (handle) => rowOf[handle] ?? NOT_JUDGED,
    *nearPairs() {
      let last = -1;
      for (const pair of yield* candidates()) {
        if (pair !== last) yield pairOf(Math.floor(pair / rows.length), pair % rows.length);
        last = pair;
      }
    },
    *furtherPairs() {
      const seen = new Set(near);
      for (const crowd of crowds) {
        yield;
        if (new Set(crowd.map((row) => groups[row])).size > FEW_PARTIES) continue;
        for (const a of crowd) {
          for (const b of crowd) {
            const pair = a * rows.length + b;
            if (a >= b || groups[a] === groups[b] || seen.has(pair)) continue;
            seen.add(pair);
            if (!source.areNamesakes(rows[a]![0]!, rows[b]![0]!)) yield pairOf(a, b);
          }
        }
      }
    },
    regroup(groupOf) {
      sizes.fill(0);
      for (const [row, equals] of rows.entries()) {
        const group = groupOf(row);
        groups[row] = group;
        sizes[group]! += equals.length;
      }
      parties = partiesOfGroups();
    },
    evidenceBetween,
    withGroups: (work) => source.withParties(parties, work),
  };
}
