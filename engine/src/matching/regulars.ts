import { getOrMake } from '../get-or-make.ts';
import { UNCOMPARED } from './content-order.ts';
import type { Values } from './texts.ts';
import type { Handle, ValueIndex } from './value-index.ts';

/** So many records of one regular count for each text that they hold. */
export const MOST_COUNTED = 8;

/** By resolver, how many records hold each text. */
type TextCounts = ReadonlyMap<string, Map<string, number>>;

/** More records than count. */
interface Regular {
  /** By what they say: those that say the same once. */
  readonly records: Map<number, Values>;
  readonly texts: TextCounts;
}

interface Holder {
  count: number;
  regular: Regular | undefined;
}

/** What hardly two who are called alike have in common, such as a mailbox. */
interface Identifying {
  readonly id: string;
  /** By a text that many records hold, and the initials in them. */
  readonly holders: Map<string, Map<string, Holder>>;
  /** Of the records that don't count. */
  readonly surplus: TextCounts;
  surplusRecords: number;
}

interface Parts {
  /** By resolver. */
  indexes: ReadonlyMap<string, ValueIndex>;
  /** The records that differ. */
  distinct(handles: readonly Handle[]): ReadonlyMap<number, Values>;
  nameResolvers: readonly string[];
  identifyingResolvers: readonly string[];
}

/**
 * Whoever has dozens of orders would make his own values common if each order counted. He is known before any records are
 * compared, by a mailbox or the like and his initials: of dozens of names, some are misspelt. It doesn't matter when his
 * records come.
 */
export class Regulars {
  readonly #parts: Parts;
  readonly #identifying: readonly Identifying[];

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#identifying = parts.identifyingResolvers.map((id) => ({
      id,
      holders: new Map(),
      surplus: this.#noTexts(),
      surplusRecords: 0,
    }));
  }

  /** How many of all records don't count. */
  get surplusRecords(): number {
    return Math.max(0, ...this.#identifying.map(({ surplusRecords }) => surplusRecords));
  }

  /** How many of those that hold the text don't count. */
  surplusOf(resolver: string, text: string): number {
    let most = 0;
    for (const { surplus, surplusRecords } of this.#identifying)
      if (surplusRecords > 0) most = Math.max(most, surplus.get(resolver)?.get(text) ?? 0);
    return most;
  }

  /** How many texts of a resolver are known of the regular with these initials and one of the identifying texts. */
  countTexts(resolver: string, values: Values, identifying: string): number {
    const { holders } = this.#identifying.find(({ id }) => id === identifying)!;
    if (holders.size === 0) return 0;
    const regulars = values[identifying]!.map((text) => holders.get(text)?.get(this.#initialsOf(values))?.regular);
    return Math.max(0, ...regulars.map((regular) => regular?.texts.get(resolver)?.size ?? 0));
  }

  /** By their initials, how many share an identifying text; as many as can be of any other text. */
  countHolders(resolver: string, text: string): number {
    const identifying = this.#identifying.find(({ id }) => id === resolver);
    return identifying?.holders.get(text)?.size ?? Number.POSITIVE_INFINITY;
  }

  /** A record has come to the index, and no other says the same. */
  add(content: number, values: Values): void {
    for (const identifying of this.#identifying) {
      const [text] = values[identifying.id]!;
      if (text === undefined) continue;
      const isOfMany = this.#parts.indexes.get(identifying.id)!.countOf(text) > MOST_COUNTED;
      if (!isOfMany && !identifying.holders.has(text)) continue;
      const holder = this.#holderWith(text, values, identifying);
      if (holder.regular) {
        this.#include(content, values, holder.regular, identifying);
      } else if (holder.count > MOST_COUNTED) {
        holder.regular = { records: new Map(), texts: this.#noTexts() };
        const initials = this.#initialsOf(values);
        for (const [content, other] of this.#recordsWith(text, identifying))
          if (this.#initialsOf(other) === initials) this.#include(content, other, holder.regular, identifying);
      }
    }
  }

  /** A record has left the index, and no other says the same. */
  remove(content: number, values: Values): void {
    for (const identifying of this.#identifying) {
      const byInitials = identifying.holders.get(values[identifying.id]![0] ?? '');
      const holder = byInitials?.get(this.#initialsOf(values));
      if (!holder) continue;
      holder.count--;
      if (holder.count === 0) byInitials!.delete(this.#initialsOf(values));
      const { records } = holder.regular ?? {};
      const known = records?.get(content);
      if (!records || !known) continue;
      this.#count(known, -1, holder.regular!, identifying);
      records.delete(content);
      identifying.surplusRecords--;
      if (records.size === MOST_COUNTED) holder.regular = undefined;
    }
  }

  /** Counts the record. */
  #holderWith(text: string, values: Values, identifying: Identifying): Holder {
    const known = identifying.holders.get(text);
    const byInitials = known ?? new Map<string, Holder>();
    const holderOf = (other: Values) =>
      getOrMake(byInitials, this.#initialsOf(other), () => ({ count: 0, regular: undefined }));
    if (known) {
      holderOf(values).count++;
    } else {
      identifying.holders.set(text, byInitials);
      for (const [, other] of this.#recordsWith(text, identifying)) holderOf(other).count++;
    }
    return holderOf(values);
  }

  /** All that there are by now. Of several numbers, the first one tells who somebody is. */
  #recordsWith(text: string, { id }: Identifying): (readonly [number, Values])[] {
    const { indexes, distinct } = this.#parts;
    return [...distinct(indexes.get(id)!.find(text))].filter(([, values]) => values[id]![0] === text);
  }

  #include(content: number, values: Values, regular: Regular, identifying: Identifying): void {
    regular.records.set(content, values);
    if (regular.records.size > MOST_COUNTED) identifying.surplusRecords++;
    this.#count(values, 1, regular, identifying);
  }

  #count(values: Values, change: 1 | -1, { texts }: Regular, { surplus }: Identifying): void {
    for (const [id, counts] of texts) {
      for (const text of values[id]!) {
        const count = changeCount(counts, text, change);
        if (Math.max(count, count - change) > MOST_COUNTED) changeCount(surplus.get(id)!, text, change);
      }
    }
  }

  #initialsOf(values: Values): string {
    return this.#parts.nameResolvers.map((id) => values[id]![0]?.[0] ?? '').join('');
  }

  #noTexts(): TextCounts {
    const compared = [...this.#parts.indexes.keys()].filter((id) => id !== UNCOMPARED);
    return new Map(compared.map((id) => [id, new Map()]));
  }
}

function changeCount(counts: Map<string, number>, text: string, change: 1 | -1): number {
  const count = (counts.get(text) ?? 0) + change;
  if (count === 0) counts.delete(text);
  else counts.set(text, count);
  return count;
}
