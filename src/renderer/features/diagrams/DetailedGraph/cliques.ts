import type { GraphEdge } from '../records/detailed-model.ts';

/** Groups of more than two records that are all linked to each other; no record is in two of them. */
export function findCliques(count: number, edges: readonly GraphEdge[]): number[][] {
  const neighbors = neighborsOf(count, edges);
  const ranked = Array.from(neighbors.keys()).sort((x, y) => neighbors[y]!.size - neighbors[x]!.size || x - y);
  const rankOf = new Int32Array(count);
  for (const [rank, node] of ranked.entries()) rankOf[node] = rank;

  const isTaken = new Uint8Array(count);
  const cliques: number[][] = [];
  for (const start of ranked) {
    if (isTaken[start]) continue;
    isTaken[start] = 1;
    const clique = [start];
    for (const next of [...neighbors[start]!].sort((x, y) => rankOf[x]! - rankOf[y]!)) {
      if (isTaken[next] || !clique.every((member) => neighbors[next]!.has(member))) continue;
      isTaken[next] = 1;
      clique.push(next);
    }
    if (clique.length > 2) cliques.push(clique);
  }
  return cliques;
}

/** Whether a single clique is all that there is to see, which as one shape would tell nothing. */
export function isLoneClique(cliques: readonly (readonly number[])[], edges: readonly GraphEdge[]): boolean {
  if (cliques.length !== 1) return false;
  const members = new Set(cliques[0]);
  return edges.every(({ a, b }) => members.has(a) === members.has(b));
}

function neighborsOf(count: number, edges: readonly GraphEdge[]): Set<number>[] {
  const neighbors = Array.from({ length: count }, () => new Set<number>());
  for (const { a, b } of edges) {
    if (a === b) continue;
    neighbors[a]!.add(b);
    neighbors[b]!.add(a);
  }
  return neighbors;
}
