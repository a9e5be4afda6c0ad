/** Chance that runs the same way each time: figures of two versions can be compared. */
export interface Random {
  /** From 0 up to, but not including, 1. */
  next(): number;
  /** A whole number from 0 up to, but not including, the limit. */
  below(limit: number): number;
  chance(probability: number): boolean;
  pick<T>(items: readonly T[]): T;
  /** The first items far more often than the last, as with names and cities. */
  pickCommon<T>(items: readonly T[]): T;
  shuffle<T>(items: T[]): T[];
  digits(count: number): string;
}

export function createRandom(seed: number): Random {
  let state = seed >>> 0;
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const below = (limit: number) => Math.floor(next() * limit);
  return {
    next,
    below,
    chance: (probability) => next() < probability,
    pick: (items) => items[below(items.length)]!,
    pickCommon: (items) => items[Math.floor(items.length * next() ** 2.2)]!,
    shuffle(items) {
      for (let at = items.length - 1; at > 0; at--) {
        const other = below(at + 1);
        [items[at], items[other]] = [items[other]!, items[at]!];
      }
      return items;
    },
    digits: (count) => Array.from({ length: count }, () => below(10)).join(''),
  };
}

/** One letter changed, missing, added, or two neighbours swapped; never the first one, which people get right. */
export function withTypingError(text: string, random: Random): string {
  const at = 1 + random.below(Math.max(1, text.length - 2));
  const letter = String.fromCharCode(97 + random.below(26));
  const kinds = [
    () => text.slice(0, at) + letter + text.slice(at + 1),
    () => text.slice(0, at) + text.slice(at + 1),
    () => text.slice(0, at) + letter + text.slice(at),
    () => text.slice(0, at) + (text[at + 1] ?? '') + text[at] + text.slice(at + 2),
  ];
  return random.pick(kinds)();
}
