import { type AdjacencyPair, pairKey } from '../../../lib/entity-graph.ts';

/** Linked records as a thread takes them at once: tens of thousands of objects would block the page for long. */
export interface PackedPairs {
  ids: string[];
  /** For each pair the places of its records among the ids, and of its rules among the rule sets. */
  numbers: Int32Array;
  /** The same few rules link most of the pairs. */
  ruleSets: string[][];
}

export function packPairs(pairs: readonly AdjacencyPair[]): PackedPairs {
  const places = new Map<string, number>();
  const setPlaces = new Map<string, number>();
  const ruleSets: string[][] = [];
  const numbers = new Int32Array(pairs.length * 3);
  const placeOf = (places: Map<string, number>, key: string) => {
    const known = places.get(key);
    if (known !== undefined) return known;
    places.set(key, places.size);
    return places.size - 1;
  };
  let at = 0;
  for (const { a, b, rules } of pairs) {
    const set = placeOf(setPlaces, rules.join('\n'));
    ruleSets[set] ??= rules;
    numbers[at++] = placeOf(places, a);
    numbers[at++] = placeOf(places, b);
    numbers[at++] = set;
  }
  return { ids: [...places.keys()], numbers, ruleSets };
}

export function unpackPairs({ ids, numbers, ruleSets }: PackedPairs): AdjacencyPair[] {
  return Array.from({ length: numbers.length / 3 }, (_, at) => {
    const [a, b] = [ids[numbers[at * 3]!]!, ids[numbers[at * 3 + 1]!]!];
    const rules = ruleSets[numbers[at * 3 + 2]!]!;
    return { key: pairKey(a, b), a, b, rules, primary: rules[0] ?? '' };
  });
}
