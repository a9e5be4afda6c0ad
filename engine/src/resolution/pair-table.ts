import { getOrMake } from '../get-or-make.ts';
import type { Store } from './store.ts';

/** What is known about pairs of records for good, such as a reviewer's verdicts. Small, so it's held in memory too. */
export class PairTable<Value extends string> {
  readonly #pairs = new Map<string, Map<string, Value>>();
  readonly #statements;
  #isChanged = false;
  #version = 0;

  constructor(store: Store, table: 'verdicts' | 'bonds') {
    this.#statements = {
      all: store.prepare<{ a: string; b: string; value: Value }>(`SELECT a, b, value FROM ${table}`),
      put: store.prepare(`INSERT OR REPLACE INTO ${table} VALUES (?, ?, ?)`),
      delete: store.prepare(`DELETE FROM ${table} WHERE a = ? AND b = ?`),
    };
    this.#read();
  }

  get(a: string, b: string): Value | undefined {
    return this.#pairs.get(a)?.get(b);
  }

  /** Another number means that it says something else. */
  get version(): number {
    return this.#version;
  }

  /** Every record that the table knows a pair of. */
  get ids(): Iterable<string> {
    return this.#pairs.keys();
  }

  get isEmpty(): boolean {
    return this.#pairs.size === 0;
  }

  /** The partners of a record, each with what is known of the pair. */
  of(id: string): ReadonlyMap<string, Value> {
    return this.#pairs.get(id) ?? NONE;
  }

  put(a: string, b: string, value: Value): void {
    this.#isChanged = true;
    this.#version++;
    this.#statements.put.run(...ordered(a, b), value);
    this.#remember(a, b, value);
  }

  delete(a: string, b: string): void {
    this.#isChanged = true;
    this.#version++;
    this.#statements.delete.run(...ordered(a, b));
    this.#forget(a, b);
    this.#forget(b, a);
  }

  /** To be told when a transaction that may have changed the table ends, and how. */
  settle(): void {
    this.#isChanged = false;
  }

  undo(): void {
    if (this.#isChanged) this.#read();
  }

  #read(): void {
    this.#version++;
    this.#pairs.clear();
    for (const { a, b, value } of this.#statements.all.all()) this.#remember(a, b, value);
    this.#isChanged = false;
  }

  #remember(a: string, b: string, value: Value): void {
    for (const [from, to] of [
      [a, b],
      [b, a],
    ] as const) {
      getOrMake(this.#pairs, from, () => new Map()).set(to, value);
    }
  }

  #forget(from: string, to: string): void {
    const partners = this.#pairs.get(from);
    partners?.delete(to);
    if (partners?.size === 0) this.#pairs.delete(from);
  }
}

const NONE: ReadonlyMap<string, never> = new Map<string, never>();

function ordered(a: string, b: string): [string, string] {
  return a < b ? [a, b] : [b, a];
}
