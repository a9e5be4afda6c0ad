import { getOrMake } from '../get-or-make.ts';
import { chanceOf, isAmong, UNCOMPARED } from './content-order.ts';
import { MOST_COUNTED, Regulars } from './regulars.ts';
import type { Texts, Values } from './texts.ts';
import { type Handle, ValueIndex } from './value-index.ts';

/** What the index has to know of the entities that its records are in. */
export interface EntityNumbers {
  entityOf(handle: Handle): number;
  sizeOf(handle: Handle): number;
}

/** The entities by which rarity is judged: those that there are, or those that are being found. */
export interface Parties extends EntityNumbers {
  /** How many have two values; only where nobody comes, goes or moves meanwhile. */
  readonly withBoth?: Map<string, number>;
  /** What was found when so many held a value. */
  readonly common: Map<string, { count: number; isCommon: boolean }>;
  /** How many kinds there were among the holders of a value when they were so many. */
  readonly kinds: WeakMap<readonly Handle[], { count: number; kinds: number }>;
  /** Those of many holders who are asked, whenever they came. */
  readonly samples: WeakMap<readonly Handle[], { count: number; sample: readonly Handle[] }>;
}

/** How few records hold a value, in powers of ten: sharing a rare one says much, sharing a common one nothing. */
export interface Rarity<V = Values> {
  rarityOf(resolver: keyof V, text: string): number;
  /** Of the rarest text that both have; undefined when they share none. */
  rarestShared(resolver: keyof V, a: Texts, b: Texts): number | undefined;
  /** What one party in a hundred has says nothing: a default birthday, the mailbox of an office. */
  isCommon(resolver: keyof V, text: string): boolean;
  /** Of all records, the share that holds the text. */
  shareOf(resolver: keyof V, text: string): number;
  countOf(resolver: keyof V, text: string): number;
  /** So many parties have it that it is no error. */
  isOfMany(resolver: keyof V, text: string): boolean;
  /** How many parties have both texts, such as a street and a house number in one place. */
  countWithBoth(resolver: keyof V, text: string, other: keyof V, otherText: string): number;
  /** How many kinds there are among some of the records that hold the text. */
  countKinds(resolver: keyof V, text: string, kindOf: (values: V) => string | undefined): number;
  /** How many texts of a resolver are known of whoever has this name and, say, mailbox; none while he has few records. */
  countOfRegular(resolver: keyof V, values: V, identifying: keyof V): number;
  /** Whether both are of one who has many with, say, the same mailbox, and mostly one name. */
  areOfRegular(identifying: keyof V, a: V, b: V, nameResolver: keyof V): boolean;
  /** Of what so many hold. */
  rarityAmong(holders: number): number;
}

/** Before there are many records, nobody can tell how rare a value is: so many more are imagined. */
const IMAGINED_RECORDS = 3000;
/** What is common shows sooner. */
const FIRST_RECORDS = 100;
const COMMON_SHARE = 0.01;
/** So many of those who hold a value tell whether they are one party or many. */
const ASKED = 100;
const MORE = 1.1;
/** Strangers have more initials than that, also where half of them are called Nguyen. */
const COLLEAGUES = 25;
/** Fewer may make the same error: among thousands called Michael, some are Micheal. */
const MANY = 8;
const MANY_SHARE = 0.0003;

interface CountedValues {
  readonly id: string;
  readonly index: ValueIndex;
  /** Of the records that hold a text, so many say nothing that another one doesn't say. */
  readonly repeats: Map<string, number>;
  /** Of the imagined records, so many hold the same value. */
  readonly imaginedHolders: number;
}

/** The values of all records, by resolver. */
export interface CountedRarity extends Rarity {
  readonly resolvers: readonly CountedValues[];
  find(resolver: string, text: string): readonly Handle[];
  /** None where one record alone holds it. */
  findSeveral(resolver: string, text: string): readonly Handle[];
  /**
   * Whoever orders often is still one: records that say the same count once. `content` is a number that only equal ones
   * have in common, `change` 1 for a record that has come to the index and -1 for one that has left it.
   */
  count(content: number, values: Values, change: 1 | -1): void;
  /** What somebody with such a record is known by: see `RecordIndex`. */
  knownNamesOf(values: Values): readonly string[];
  withoutKnownNames(names: readonly string[], values: Values): Values;
  /** Comes before any record. */
  knowRegularsBy(nameResolvers: readonly string[], identifyingResolvers: readonly string[]): void;
  /** Whether several records have it. */
  isRepeated(content: number): boolean;
  /** Of those that differ, and of nobody too many. */
  recordCount: number;
  parties: Parties;
  /** Whoever has many records makes his own values no commoner: those of this one's entity don't count. */
  comparedWith: Handle | undefined;
}

export function countedRarity(
  allResolvers: readonly { id: string; usualShare?: number | undefined }[],
  parties: Parties,
  valuesOf: (handle: Handle) => Values,
  /** A number that only records of the same contents have in common. */
  contentOf: (handle: Handle) => number,
): CountedRarity {
  const resolvers = allResolvers.flatMap(({ id, usualShare }) =>
    usualShare === undefined
      ? []
      : {
          id,
          index: new ValueIndex(),
          repeats: new Map(),
          imaginedHolders: IMAGINED_RECORDS * usualShare,
        },
  );
  const byID = new Map(resolvers.map((resolver) => [resolver.id, resolver]));
  const find = (resolver: string, text: string) => byID.get(resolver)!.index.find(text);
  let regulars: Regulars;
  const countDistinct = ({ index, repeats }: CountedValues, text: string) =>
    index.countOf(text) - (repeats.size === 0 ? 0 : (repeats.get(text) ?? 0));
  const countIn = (values: CountedValues, text: string) =>
    countDistinct(values, text) - regulars.surplusOf(values.id, text);
  const countOf = (resolver: string, text: string) => countIn(byID.get(resolver)!, text);

  /** While records come, the newest will do. In the end, it mustn't matter when they came. */
  function sampleOf(handles: readonly Handle[]): readonly Handle[] {
    if (handles.length <= ASKED || rarity.parties === parties) return handles;
    const { samples } = rarity.parties;
    const known = samples.get(handles);
    if (known?.count === handles.length) return known.sample;
    const sample = handles.filter((handle) => isAmong(contentOf(handle), ASKED / handles.length));
    samples.set(handles, { count: handles.length, sample });
    return sample;
  }
  /** Whether some of them are of more than so many parties. */
  function areOfMore(handles: readonly Handle[], most: number): boolean {
    const found = new Set<number>();
    const asked = sampleOf(handles);
    const first = asked === handles ? Math.max(0, handles.length - ASKED) : 0;
    for (let at = asked.length - 1; at >= first && found.size <= most; at--)
      found.add(rarity.parties.entityOf(asked[at]!));
    return found.size > most;
  }
  const rarityAmong = (holders: number) => Math.log10((rarity.recordCount + IMAGINED_RECORDS) / holders);
  const rarityOf = (resolver: string, text: string): number => {
    const values = byID.get(resolver)!;
    const count = countIn(values, text);
    if (count <= 2 || rarity.comparedWith === undefined) return rarityAmong(count + values.imaginedHolders);
    // Among the records of an entity, as many say the same as among all that hold the text.
    const all = countDistinct(values, text);
    const found = (rarity.parties.sizeOf(rarity.comparedWith) * all) / values.index.countOf(text);
    const own = found - Math.min(all - count, Math.max(0, found - MOST_COUNTED));
    return rarityAmong(Math.max(2, count + 1 - own) + values.imaginedHolders);
  };

  /** How many records have each content. */
  const contents = new Map<number, number>();
  let distinctCount = 0;

  const rarity: CountedRarity = {
    resolvers,
    parties,
    find,
    findSeveral: (resolver, text) => byID.get(resolver)!.index.findSeveral(text),
    count(content, values, change) {
      const before = contents.get(content) ?? 0;
      const after = before + change;
      if (after === 0) contents.delete(content);
      else contents.set(content, after);
      if (before + after === 1) {
        distinctCount += change;
        if (change > 0) regulars.add(content, values);
        else regulars.remove(content, values);
        rarity.recordCount = distinctCount - regulars.surplusRecords;
        return;
      }
      for (const { id, repeats } of resolvers) {
        if (id === UNCOMPARED) continue; // each order has a number of its own
        for (const text of values[id]!) {
          const repeated = (repeats.get(text) ?? 0) + change;
          if (repeated === 0) repeats.delete(text);
          else repeats.set(text, repeated);
        }
      }
    },
    knowRegularsBy(nameResolvers, identifyingResolvers) {
      regulars = new Regulars({
        indexes: new Map(resolvers.map(({ id, index }) => [id, index])),
        valuesOf,
        distinct: (handles) => new Map(handles.map((handle) => [contentOf(handle), valuesOf(handle)])),
        nameResolvers,
        identifyingResolvers,
      });
    },
    knownNamesOf: (values) => regulars.namesOf(values),
    withoutKnownNames: (names, values) => regulars.without(names, values),
    isRepeated: (content) => contents.get(content)! > 1,
    countOf,
    areOfRegular: (identifying, a, b, nameResolver) => regulars.areOfOne(identifying, a, b, nameResolver),
    countOfRegular: (resolver, values, identifying) => regulars.countTexts(resolver, values, identifying),
    countWithBoth(resolver, text, other, otherText) {
      const count = () => {
        const found = new Set<number>();
        for (const handle of find(resolver, text))
          if (valuesOf(handle)[other]!.includes(otherText)) found.add(rarity.parties.entityOf(handle));
        return found.size;
      };
      const { withBoth } = rarity.parties;
      return withBoth ? getOrMake(withBoth, `${resolver} ${text} ${other} ${otherText}`, count) : count();
    },
    countKinds(resolver, text, kindOf) {
      const holders = find(resolver, text);
      const known = rarity.parties.kinds.get(holders);
      if (known?.count === holders.length) return known.kinds;
      // While records come, the newest will do. In the end, it mustn't matter when they came.
      const areNewest = holders.length <= ASKED || rarity.parties === parties;
      const inOrder = areNewest ? holders : holders.toSorted((a, b) => chanceOf(contentOf(a)) - chanceOf(contentOf(b)));
      const kinds = new Set(inOrder.slice(-ASKED).flatMap((handle) => kindOf(valuesOf(handle)) ?? [])).size;
      rarity.parties.kinds.set(holders, { count: holders.length, kinds });
      return kinds;
    },
    rarityAmong,
    isOfMany: (resolver, text) =>
      countOf(resolver, text) > Math.max(MANY, MANY_SHARE * rarity.recordCount) &&
      areOfMore(find(resolver, text), MANY),
    rarityOf,
    recordCount: 0,
    comparedWith: undefined,
    shareOf: (resolver, text) => countOf(resolver, text) / (rarity.recordCount + FIRST_RECORDS),
    rarestShared(resolver, a, b) {
      let rarest: number | undefined;
      for (let at = 0; at < a.length; at++) {
        const text = a[at]!;
        if (!b.includes(text)) continue;
        const found = rarityOf(resolver, text);
        if (rarest === undefined || found > rarest) rarest = found;
      }
      return rarest;
    },
    isCommon(resolver, text) {
      const values = byID.get(resolver)!;
      const { index } = values;
      const { common } = rarity.parties;
      const least = COMMON_SHARE * (rarity.recordCount + IMAGINED_RECORDS);
      // Each comparison asks, and mostly nothing is common.
      if (index.mostRecords < least || index.countOf(text) < least) return false;
      const count = countDistinct(values, text);
      if (count < least) return false;
      const value = `${resolver} ${text}`;
      const known = common.get(value);
      if (known && count < MORE * known.count) return known.isCommon;
      // A few who share the mailbox of an office may have dozens of orders each.
      const isCommon =
        areOfMore(index.find(text), Math.min(count, ASKED) / 10) &&
        regulars.areMore(resolver, text, Math.min(count / 3, COLLEAGUES));
      common.set(value, { count, isCommon });
      return isCommon;
    },
  };
  return rarity;
}
