import { getOrMake } from '../get-or-make.ts';
import { plainText } from './letters/folding.ts';
import { isPinyin } from './letters/other-scripts.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { shareText, type Texts } from './texts.ts';

export interface FirstNames {
  /** Whether anybody in the world is called so. What is nobody's name is an error. */
  isKnown(name: string): boolean;
  /** Whether it may be the name of a "sir" or a "madam". Andrea may be either. */
  mayBe(name: string, address: string): boolean;
  /** Whether one is a woman's name, and the other a man's. */
  areOfOtherSexes(name: string, other: string): boolean;
}

/** What Dr. Berger is addressed as, who may be a man or a woman. */
export const ANYBODY = 'anybody';

const [WOMEN, MEN] = [1, 2];
const bearers: Record<string, number> = { women: WOMEN, men: MEN, both: WOMEN | MEN };
/** Each half of a double name has so many letters. */
const SHORTEST = 3;
const addressed: Record<string, number> = { madam: WOMEN, sir: MEN };

/** Typing errors are asked for, too, so that looking through the tens of thousands takes too long. */
const bearersIn = (lists: ReferenceLists): ReadonlyMap<string, number> =>
  getOrMake(known, lists, () => {
    const found = new Map<string, number>();
    for (const entry of lists.entries('first-names')) {
      const [key, names] = entry.split(' = ') as [string, string];
      for (const name of names.split(',')) if (name !== '') found.set(name, bearers[key]!);
    }
    return found;
  });
const known = new WeakMap<ReferenceLists, ReadonlyMap<string, number>>();

export function firstNamesIn(lists: ReferenceLists): FirstNames {
  // Not before the first question: an engine is to start at once.
  const bearersOf = (name: string) => bearersIn(lists).get(name) ?? 0;
  /** Of names that aren't listed: the same few are asked for again and again. */
  const ofDoubles = new Map<string, number>();
  /** Hans-Jürgen is written as one word here. Matrina is no Mat-Rina, but a misspelt Martina, and Xiaoming may be anybody. */
  function bearersOfDouble(name: string): number {
    if (isPinyin(name)) return 0;
    for (let end = name.length - SHORTEST; end >= SHORTEST; end--) {
      const ofBoth = bearersOf(name.slice(0, end)) & bearersOf(name.slice(end));
      if (ofBoth > 0) return ofBoth;
    }
    return 0;
  }
  return {
    isKnown: (name) => bearersOf(name) > 0,
    mayBe: (name, address) =>
      ((bearersOf(name) || getOrMake(ofDoubles, name, () => bearersOfDouble(name))) & addressed[address]!) > 0,
    areOfOtherSexes: (name, other) => bearersOf(name) * bearersOf(other) === WOMEN * MEN,
  };
}

/** Each short form or other spelling with the names that it stands for. */
export const formalNamesIn = (lists: ReferenceLists): ReadonlyMap<string, readonly string[]> =>
  getOrMake(formal, lists, () => {
    const names = new Map<string, string[]>();
    for (const [name, others] of lists.pairs('nicknames')) {
      for (const other of others) getOrMake(names, other, () => []).push(name);
    }
    return names;
  });
const formal = new WeakMap<ReferenceLists, ReadonlyMap<string, readonly string[]>>();

/** Whether two names have one origin, as John and Ian: two brothers may be called so, but no twins. */
export function kindredNamesIn(lists: ReferenceLists): (names: Texts, others: Texts) => boolean {
  const origins = getOrMake(kindred, lists, () => {
    const found = new Map<string, string[]>();
    for (const [name, others] of lists.pairs('kindred-names')) {
      for (const other of [name, ...others].map(plainText)) getOrMake(found, other, () => []).push(plainText(name));
    }
    return found;
  });
  const originsOf = (names: Texts) => names.flatMap((name) => origins.get(name) ?? []);
  return (names, others) => {
    const own = originsOf(names);
    return own.length > 0 && shareText(own, originsOf(others));
  };
}
const kindred = new WeakMap<ReferenceLists, ReadonlyMap<string, readonly string[]>>();
