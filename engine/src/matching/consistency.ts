import { shareText } from './matchers.ts';
import type { Consistency, Marks, Values } from './rule-book.ts';

export interface ConsistencyKey {
  key: string;
  /** Position of the resolver in the values of a record. */
  resolver: number;
  /** The letters in front belong to the key: HRB123 and DE999 are numbers of two registers. */
  byPrefix: boolean;
}

export interface KeptApart extends Consistency {
  valuesOf(records: readonly Values[]): { key: string; value: string; count: number }[];
}

export function createConsistency(keys: readonly ConsistencyKey[]): KeptApart {
  return {
    marksOf: (values) => keys.map(({ resolver }) => (values[resolver]!.length === 0 ? [] : [values[resolver]!])),
    merge(a, b) {
      const merged = a.map((sets, at) => withSets(sets, b[at]!));
      return merged.every((sets, at) => sets === a[at]) ? a : merged;
    },
    fits(a, b) {
      return keys.every(({ byPrefix }, at) => {
        const agree = byPrefix ? agreeByPrefix : shareText;
        return a[at]!.every((texts) => b[at]!.every((others) => agree(texts, others)));
      });
    },
    valuesOf: (records) =>
      keys.flatMap(({ key, resolver }) => {
        const counts = new Map<string, number>();
        for (const values of records) {
          for (const value of values[resolver]!) counts.set(value, (counts.get(value) ?? 0) + 1);
        }
        return Array.from(counts, ([value, count]) => ({ key, value, count }));
      }),
  };
}

type Sets = Marks[number];

function withSets(sets: Sets, others: Sets): Sets {
  const added = others.filter((texts) => !sets.some((known) => isSameSet(known, texts)));
  return added.length === 0 ? sets : [...sets, ...added];
}

const isSameSet = (a: readonly string[], b: readonly string[]) =>
  a === b || (a.length === b.length && a.every((text, at) => text === b[at]));

const prefixOf = (text: string) => /^[A-Z]*/.exec(text)![0];

function agreeByPrefix(a: readonly string[], b: readonly string[]): boolean {
  return shareText(a, b) || !a.some((text) => b.some((other) => prefixOf(text) === prefixOf(other)));
}
