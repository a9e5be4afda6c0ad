/** A set that goes the way of the transaction that it changes in. */
export class FollowingSet<Item> {
  readonly #items = new Set<Item>();
  /** What the transaction under way has changed, and whether it was there before. */
  readonly #before = new Map<Item, boolean>();

  get size(): number {
    return this.#items.size;
  }

  has(item: Item): boolean {
    return this.#items.has(item);
  }

  [Symbol.iterator](): Iterator<Item> {
    return this.#items.values();
  }

  add(item: Item): void {
    if (this.#items.has(item)) return;
    this.#items.add(item);
    this.#note(item, false);
  }

  /** Whether it was there. */
  delete(item: Item): boolean {
    const wasThere = this.#items.delete(item);
    if (wasThere) this.#note(item, true);
    return wasThere;
  }

  clear(): void {
    for (const item of this.#items) this.delete(item);
  }

  settle(): void {
    this.#before.clear();
  }

  undo(): void {
    for (const [item, wasThere] of this.#before) {
      if (wasThere) this.#items.add(item);
      else this.#items.delete(item);
    }
    this.#before.clear();
  }

  #note(item: Item, wasThere: boolean): void {
    if (!this.#before.has(item)) this.#before.set(item, wasThere);
  }
}
