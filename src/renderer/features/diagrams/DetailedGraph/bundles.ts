import type { Point } from '../drawing/point.ts';
import type { GraphEdge } from '../records/detailed-model.ts';
import type { FittedLayout } from './fit.ts';

/** All links between the same two ends, which are records or whole cliques. */
export interface Bundle {
  from: Point;
  to: Point;
  edges: GraphEdge[];
}

/** Gathers links for drawing: one line for each pair of ends, and none inside a clique. */
export function bundleEdges(edges: readonly GraphEdge[], layout: FittedLayout): Bundle[] {
  const { positions, groups, groupOf } = layout;
  const cliques = groups.length;
  const ends = cliques + positions.length;
  const endOf = (node: number) => (groupOf[node]! < 0 ? cliques + node : groupOf[node]!);
  const placeOf = (end: number) => (end < cliques ? groups[end] : positions[end - cliques]);

  const bundles = new Map<number, Bundle>();
  for (const edge of edges) {
    const [a, b] = [endOf(edge.a), endOf(edge.b)];
    if (a === b) continue;
    const key = Math.min(a, b) * ends + Math.max(a, b);
    const bundle = bundles.get(key);
    if (bundle) {
      bundle.edges.push(edge);
      continue;
    }
    const [from, to] = [placeOf(a), placeOf(b)];
    if (from && to) bundles.set(key, { from, to, edges: [edge] });
  }
  return [...bundles.values()];
}

/** A straight line for each of them, as one path: thousands of elements would take seconds. */
export function linesPath(lines: Iterable<{ from: Point; to: Point }>): string {
  let path = '';
  for (const { from, to } of lines) {
    path += `M${from.x.toFixed(1)} ${from.y.toFixed(1)}L${to.x.toFixed(1)} ${to.y.toFixed(1)}`;
  }
  return path;
}

export function edgePath(edges: readonly GraphEdge[], positions: readonly Point[]): string {
  return linesPath(
    edges.flatMap(({ a, b }) => {
      const [from, to] = [positions[a], positions[b]];
      return from && to ? [{ from, to }] : [];
    }),
  );
}
