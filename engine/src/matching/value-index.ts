/** A record's place in memory: a small number that is never used twice while the engine runs. */
export type Handle = number;

const NO_HANDLES: readonly Handle[] = [];

/** The records that hold a value, oldest first. Most values belong to one record: it stands for itself, without a list. */
export class ValueIndex {
  readonly #records = new Map<string, Handle | Handle[]>();
  /** No text has ever had more records. */
  mostRecords = 0;

  /** Gives another record that holds the text, if there is one. */
  add(text: string, handle: Handle): Handle | undefined {
    const found = this.#records.get(text);
    if (found === undefined) {
      this.#records.set(text, handle);
      return undefined;
    }
    const list = typeof found === 'number' ? [found] : found;
    if (typeof found === 'number') this.#records.set(text, list);
    const [other] = list;
    if (list.at(-1)! < handle) list.push(handle);
    else list.splice(positionIn(list, handle), 0, handle);
    if (list.length > this.mostRecords) this.mostRecords = list.length;
    return other;
  }

  /** True when no record holds the text any more. */
  remove(text: string, handle: Handle): boolean {
    const found = this.#records.get(text);
    if (typeof found === 'object' && found.length > 1) {
      found.splice(positionIn(found, handle), 1);
      return false;
    }
    return this.#records.delete(text);
  }

  find(text: string): readonly Handle[] {
    const found = this.#records.get(text);
    return found === undefined ? NO_HANDLES : typeof found === 'number' ? [found] : found;
  }

  /** None where one record alone holds it. */
  findSeveral(text: string): readonly Handle[] {
    const found = this.#records.get(text);
    return typeof found === 'object' ? found : NO_HANDLES;
  }

  /** The records of each value that several hold. */
  *lists(): Iterable<readonly Handle[]> {
    for (const found of this.#records.values()) if (typeof found === 'object' && found.length > 1) yield found;
  }

  countOf(text: string): number {
    const found = this.#records.get(text);
    return found === undefined ? 0 : typeof found === 'number' ? 1 : found.length;
  }
}

function positionIn(list: readonly Handle[], handle: Handle): number {
  let low = 0;
  let high = list.length;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (list[middle]! < handle) low = middle + 1;
    else high = middle;
  }
  return low;
}
