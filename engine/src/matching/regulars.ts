import { getOrMake } from '../get-or-make.ts';
import { UNCOMPARED } from './content-order.ts';
import type { Values } from './texts.ts';
import type { Handle, ValueIndex } from './value-index.ts';

/** So many records of one regular count for each text that they hold. */
export const MOST_COUNTED = 8;

const NOBODY: readonly Regular[] = [];

/** By resolver, how many records hold each text. */
type TextCounts = ReadonlyMap<string, Map<string, number>>;

/** Named by a number for what it says: those that say the same are one. */
type Said = readonly [content: number, values: Values];

/** More records than count. */
interface Regular {
  readonly records: Map<number, Values>;
  readonly texts: TextCounts;
}

interface Holder {
  /** None once he is a regular. */
  few: readonly Said[];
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
  valuesOf(handle: Handle): Values;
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
    const counts = this.#regularsWith(identifying, values).map(({ texts }) => texts.get(resolver)?.size ?? 0);
    return Math.max(0, ...counts);
  }

  /** What somebody with such a record is known by, whether he has many or not, and whatever he calls himself. */
  namesOf(values: Values): string[] {
    return this.#identifying.flatMap(({ id }) => values[id]!.map((text) => nameOf(id, text)));
  }

  /** What the record says if nobody is known by these any more. */
  without(names: readonly string[], values: Values): Values {
    const left = this.#identifying.map(({ id }) => [
      id,
      values[id]!.filter((text) => !names.includes(nameOf(id, text))),
    ]);
    return { ...values, ...Object.fromEntries(left) };
  }

  /** Whether both are of one regular who is known by such a text, and most of whose records have one of their names. */
  areOfOne(identifying: string, a: Values, b: Values, nameResolver: string): boolean {
    const regulars = this.#regularsWith(identifying, a);
    if (regulars.length === 0) return false;
    const names = [...a[nameResolver]!, ...b[nameResolver]!];
    const isOfOneName = ({ records, texts }: Regular) =>
      names.some((name) => 2 * (texts.get(nameResolver)!.get(name) ?? 0) > records.size);
    return this.#regularsWith(identifying, b).some((other) => regulars.includes(other) && isOfOneName(other));
  }

  /** By their initials, whether more than so many share an identifying text; of any other text, nobody can tell. */
  areMore(resolver: string, text: string, most: number): boolean {
    if (!this.#identifying.some(({ id }) => id === resolver)) return true;
    const found = new Set<string>();
    for (const handle of this.#parts.indexes.get(resolver)!.find(text)) {
      found.add(this.#initialsOf(this.#parts.valuesOf(handle)));
      if (found.size > most) return true;
    }
    return false;
  }

  /** A record has come to the index, and no other says the same. */
  add(content: number, values: Values): void {
    for (const identifying of this.#identifying) {
      const [text] = values[identifying.id]!;
      if (text === undefined) continue;
      const known = identifying.holders.get(text);
      if (known) {
        this.#hold([content, values], known, identifying);
      } else if (this.#parts.indexes.get(identifying.id)!.countOf(text) > MOST_COUNTED) {
        const byInitials = new Map<string, Holder>();
        identifying.holders.set(text, byInitials);
        for (const said of this.#recordsWith(text, identifying)) this.#hold(said, byInitials, identifying);
      }
    }
  }

  /** A record has left the index, and no other says the same. */
  remove(content: number, values: Values): void {
    for (const identifying of this.#identifying) {
      const [text] = values[identifying.id]!;
      const byInitials = text === undefined ? undefined : identifying.holders.get(text);
      const initials = this.#initialsOf(values);
      const holder = byInitials?.get(initials);
      if (!byInitials || !holder) continue;
      if (holder.regular) {
        const { records } = holder.regular;
        const known = records.get(content);
        if (!known) continue;
        this.#count(known, -1, holder.regular, identifying);
        records.delete(content);
        identifying.surplusRecords--;
        if (records.size > MOST_COUNTED) continue;
        holder.few = [...records];
        holder.regular = undefined;
      } else {
        holder.few = holder.few.filter(([other]) => other !== content);
        if (holder.few.length === 0) byInitials.delete(initials);
        if (byInitials.size === 0) identifying.holders.delete(text!);
      }
    }
  }

  #regularsWith(identifying: string, values: Values): readonly Regular[] {
    const { holders } = this.#identifying.find(({ id }) => id === identifying)!;
    if (holders.size === 0) return NOBODY;
    return values[identifying]!.flatMap((text) => holders.get(text)?.get(this.#initialsOf(values))?.regular ?? []);
  }

  #hold(said: Said, byInitials: Map<string, Holder>, identifying: Identifying): void {
    const holder = getOrMake(byInitials, this.#initialsOf(said[1]), () => ({ few: [], regular: undefined }));
    if (!holder.regular) {
      holder.few = [...holder.few, said];
      if (holder.few.length <= MOST_COUNTED) return;
      holder.regular = { records: new Map(), texts: this.#noTexts() };
      for (const one of holder.few) this.#include(one, holder.regular, identifying);
      holder.few = [];
    } else {
      this.#include(said, holder.regular, identifying);
    }
  }

  /** All that there are by now. Of several numbers, the first one tells who somebody is. */
  #recordsWith(text: string, { id }: Identifying): Said[] {
    const { indexes, distinct } = this.#parts;
    return [...distinct(indexes.get(id)!.find(text))].filter(([, values]) => values[id]![0] === text);
  }

  #include([content, values]: Said, regular: Regular, identifying: Identifying): void {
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

const nameOf = (id: string, text: string) => `${id} ${text}`;

function changeCount(counts: Map<string, number>, text: string, change: 1 | -1): number {
  const count = (counts.get(text) ?? 0) + change;
  if (count === 0) counts.delete(text);
  else counts.set(text, count);
  return count;
}
