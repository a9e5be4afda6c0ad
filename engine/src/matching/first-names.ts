import { getOrMake } from '../get-or-make.ts';
import { plainText } from './letters/folding.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { rememberTexts, shareText, type Texts } from './texts.ts';

export interface FirstNames {
  /** Whether anybody in the world is called so. What is nobody's name is an error. */
  isKnown(name: string): boolean;
  /** Whether it may be the name of a "sir" or a "madam". Andrea may be either. */
  mayBe(name: string, address: string): boolean;
  /** Whether one is a woman's name, and the other a man's. */
  areOfOtherSexes(name: string, other: string): boolean;
}

const [WOMEN, MEN] = [1, 2];
const bearers: Record<string, number> = { women: WOMEN, men: MEN, both: WOMEN | MEN };
const addressed: Record<string, number> = { madam: WOMEN, sir: MEN };

/** Few of the tens of thousands are ever asked for: they are found in the text of the list, which takes no time to read. */
export function firstNamesIn(lists: ReferenceLists): FirstNames {
  const entries = lists.entries('first-names');
  const bearersOf = rememberTexts((name) => {
    const entry = entries.find((text) => text.includes(`,${name},`));
    return entry === undefined ? 0 : bearers[entry.slice(0, entry.indexOf(' '))]!;
  });
  return {
    isKnown: (name) => bearersOf(name) > 0,
    mayBe: (name, address) => (bearersOf(name) & addressed[address]!) > 0,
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
