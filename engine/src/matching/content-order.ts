import type { Texts, Values } from './texts.ts';

const LETTERS = 32;
const DATES = 2 ** 12;
const OTHERS = 2 ** 26;

/** Two files may hold one person under numbers of their own. */
export const UNCOMPARED = 'sourceRecordID';

/**
 * Gives each record a number that only its content decides, and not when it came. Records that are alike have numbers next
 * to each other: by two letters of the first resolver, one of the second and the whole of the third. Those that are equal
 * in all that is compared have the same.
 */
export function createContentOrder(
  resolvers: readonly { id: string }[],
  [first, second, third]: readonly [string, string, string],
): (values: Values) => number {
  const compared = resolvers.map(({ id }) => id).filter((id) => id !== UNCOMPARED);
  return (values) => {
    let all = 17;
    for (const id of compared) {
      all = Math.imul(all, 31);
      for (const text of values[id]!) all = hash(text, Math.imul(all, 31));
    }
    const letters = letterIn(values[first]!, 0) * LETTERS + letterIn(values[first]!, 1);
    const names = letters * LETTERS + letterIn(values[second]!, 0);
    const date = (hash(values[third]![0] ?? '', 7) >>> 0) % DATES;
    return (names * DATES + date) * OTHERS + ((all >>> 0) % OTHERS);
  };
}

/** What records have in common whose names begin alike, and who have the same date. */
export const kindOf = (rank: number) => Math.floor(rank / OTHERS);

/** What a comparison could tell apart. */
export const areEqual = (a: Values, b: Values) =>
  Object.keys(a).every((id) => id === UNCOMPARED || isSameList(a[id]!, b[id]!));

export const isSameList = (a: Texts, b: Texts) =>
  a === b || (a.length === b.length && a.every((text, at) => text === b[at]));

/** The part of such a number in which alike records don't resemble each other. */
export const chanceOf = (rank: number) => rank % OTHERS;

/** Picks such a share of records that don't resemble each other. */
export const isAmong = (rank: number, share: number) => chanceOf(rank) < share * OTHERS;

const letterIn = ([text]: Texts, place: number) => (text === undefined ? 0 : text.charCodeAt(place) & (LETTERS - 1));

function hash(text: string, seed: number): number {
  let value = seed;
  for (let at = 0; at < text.length; at++) value = Math.imul(value ^ text.charCodeAt(at), 0x01000193);
  return value ^ (value >>> 15);
}
