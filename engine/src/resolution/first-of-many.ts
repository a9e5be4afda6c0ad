/** The first items of a long list in order, without sorting or keeping the others. */
export class FirstOfMany<Item extends Key, Key = Item> {
  readonly #count: number;
  readonly #compare: (a: Key, b: Key) => number;
  #kept: Item[] = [];
  #last: Item | undefined;

  constructor(count: number, compare: (a: Key, b: Key) => number) {
    this.#count = count;
    this.#compare = compare;
  }

  /** Whether enough others come before it. */
  isBehind(key: Key): boolean {
    return this.#last !== undefined && this.#compare(key, this.#last) >= 0;
  }

  offer(item: Item): void {
    if (!this.isBehind(item) && this.#kept.push(item) >= 2 * this.#count) this.#sort();
  }

  /** In order, without those before `start`. */
  take(start: number): Item[] {
    this.#sort();
    return this.#kept.slice(start);
  }

  #sort(): void {
    this.#kept.sort(this.#compare);
    this.#kept = this.#kept.slice(0, this.#count);
    if (this.#kept.length === this.#count) this.#last = this.#kept.at(-1);
  }
}
