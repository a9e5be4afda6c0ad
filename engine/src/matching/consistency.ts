import { DIFFERENT, SHARED } from './finding.ts';
import type { Matcher } from './matchers.ts';
import type { Consistency, Marks, Values } from './rule-book.ts';
import { shareText } from './share-text.ts';
import type { Texts } from './transformers/transformer.ts';
import { areDatesSimilar } from './typing-errors.ts';

/** What two entities have to agree in to be one party. */
export interface ConsistencyKey {
  /** Absent: a guard that users don't see as a value of the entity. */
  key?: string | undefined;
  /** Positions of the resolvers that count. */
  resolvers: readonly number[];
  fit(a: readonly Values[], b: readonly Values[], isTelling: IsTelling): boolean;
}

/** False for a value that so many entities hold that it says nothing: a default birthday. */
export type IsTelling = (resolver: number, text: string) => boolean;

export function keyOfValues(
  key: string | undefined,
  resolver: number,
  { byPrefix, nearDates }: { byPrefix?: boolean | undefined; nearDates?: boolean | undefined },
): ConsistencyKey {
  const agree = byPrefix ? agreeByPrefix : shareText;
  const areFitting = (a: readonly Texts[], b: readonly Texts[]) =>
    nearDates ? areOfOneDay(a, b) : a.every((texts) => b.every((others) => agree(texts, others)));
  const held = (records: readonly Values[]) =>
    records.map((values) => values[resolver]!).filter((texts) => texts.length > 0);
  return {
    key,
    resolvers: [resolver],
    fit(a, b, isTelling) {
      const [textsA, textsB] = [held(a), held(b)];
      if (textsA.length === 0 || textsB.length === 0 || areFitting(textsA, textsB)) return true;
      const telling = (sets: readonly Texts[]) =>
        sets.filter((texts) => texts.every((text) => isTelling(resolver, text)));
      const [tellingA, tellingB] = [telling(textsA), telling(textsB)];
      return tellingA.length === 0 || tellingB.length === 0 || areFitting(tellingA, tellingB);
    },
  };
}

export function keyOfMatcher(key: string | undefined, resolvers: readonly number[], matcher: Matcher): ConsistencyKey {
  return {
    key,
    resolvers,
    fit(a, b) {
      let isDifferent = false;
      for (const values of a) {
        for (const others of b) {
          const finding = matcher(values, others);
          if (finding === SHARED) return true;
          if (finding === DIFFERENT) isDifferent = true;
        }
      }
      return !isDifferent;
    },
  };
}

export function createConsistency(keys: readonly ConsistencyKey[], isTelling: IsTelling): Consistency {
  const resolvers = [...new Set(keys.flatMap((key) => key.resolvers))];
  const isKnown = (marks: Marks, values: Values) =>
    marks.some((known) => resolvers.every((at) => isSameList(known[at]!, values[at]!)));
  return {
    marksOf: (values) => [values],
    merge(a, b) {
      const added = b.filter((values) => !isKnown(a, values));
      return added.length === 0 ? a : [...a, ...added];
    },
    fits: (a, b) => keys.every((key) => key.fit(a, b, isTelling)),
    fitsByHand: (a, b) => keys.every((key) => key.key === undefined || key.fit(a, b, isTelling)),
    leastOf: (marks) => marks.map((values) => JSON.stringify(resolvers.map((at) => values[at]))).sort()[0]!,
  };
}

export function countValues(keys: readonly ConsistencyKey[], records: readonly Values[]) {
  return keys.flatMap(({ key, resolvers: [resolver] }) => {
    if (key === undefined) return [];
    const counts = new Map<string, number>();
    for (const value of records.flatMap((values) => values[resolver!]!))
      counts.set(value, (counts.get(value) ?? 0) + 1);
    return Array.from(counts, ([value, count]) => ({ key, value, count }));
  });
}

const isSameList = (a: readonly string[], b: readonly string[]) =>
  a === b || (a.length === b.length && a.every((text, at) => text === b[at]));

/**
 * One of the dates is right, and the others are errors of it. Errors of errors would lead from each namesake in a house
 * to the next.
 */
function areOfOneDay(a: readonly Texts[], b: readonly Texts[]): boolean {
  if (a.some((dates) => b.some((others) => shareText(dates, others)))) return true;
  // Thousands of records may have one date between them.
  const all = [...new Map([...a, ...b].map((dates) => [dates.join(), dates])).values()];
  return all.flat().some((right) => all.every((dates) => dates.some((date) => areDatesSimilar(right, date))));
}

/**
 * The letters in front belong to the key: HRB123 and DE999 are numbers of two registers. Two letters name the register;
 * a third one is its section, and no company is in two of them. Without letters, the length tells registers apart.
 */
function registerOf(number: string): string {
  return /^[A-Z]{1,2}/.exec(number)?.[0] ?? String(number.length);
}

function agreeByPrefix(a: readonly string[], b: readonly string[]): boolean {
  return shareText(a, b) || !a.some((text) => b.some((other) => registerOf(text) === registerOf(other)));
}
