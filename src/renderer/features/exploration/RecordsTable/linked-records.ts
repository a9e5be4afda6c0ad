import type { AdjacencyPair } from '../../../lib/entity-graph.ts';

/** For each record its own id and those of the records linked to it, as one text of words. */
export function linkedIds(pairs: readonly Pick<AdjacencyPair, 'a' | 'b'>[]): (recordId: string) => string {
  const neighbors = new Map<string, string[]>();
  const link = (from: string, to: string) => {
    const known = neighbors.get(from);
    if (known) known.push(to);
    else neighbors.set(from, [from, to]);
  };
  for (const { a, b } of pairs) {
    link(a, b);
    link(b, a);
  }
  return (recordId) => neighbors.get(recordId)?.join(' ') ?? recordId;
}
