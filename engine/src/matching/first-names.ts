import { getOrMake } from '../get-or-make.ts';
import { plainText } from './letters/folding.ts';
import type { ReferenceLists } from './reference-lists.ts';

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

/** Tens of thousands: they are read when the first one is asked for, which most starts don't wait for. */
export function firstNamesIn(lists: ReferenceLists): FirstNames {
  const bearersOf = (name: string) => getOrMake(known, lists, () => readNames(lists)).get(name) ?? 0;
  return {
    isKnown: (name) => bearersOf(name) > 0,
    mayBe: (name, address) => (bearersOf(name) & addressed[address]!) > 0,
    areOfOtherSexes: (name, other) =>
      (bearersOf(name) | bearersOf(other)) === (WOMEN | MEN) && (bearersOf(name) & bearersOf(other)) === 0,
  };
}
const known = new WeakMap<ReferenceLists, ReadonlyMap<string, number>>();

function readNames(lists: ReferenceLists): Map<string, number> {
  const names = new Map<string, number>();
  for (const [key, ofKey] of lists.pairs('names-and-sexes')) for (const name of ofKey) names.set(name, bearers[key]!);
  const own = new Map<string, number>();
  for (const [key, ofKey] of lists.pairs('first-names')) {
    for (const name of ofKey.map(plainText)) own.set(name, (own.get(name) ?? 0) | bearers[key]!);
  }
  for (const [name, ofName] of own) names.set(name, ofName);
  return names;
}

/** Each short form or other spelling with the names that it stands for, all of them as this reads them. */
export function formalNamesIn(lists: ReferenceLists, read: (name: string) => string): Map<string, string[]> {
  const formal = new Map<string, string[]>();
  for (const [name, others] of lists.pairs('nicknames')) {
    for (const other of others) getOrMake(formal, read(other), () => []).push(read(name));
  }
  return formal;
}
