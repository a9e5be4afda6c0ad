/*
 * Turns the hovered record and the match explainer's selection, both given as record ids, into
 * positions among the model's nodes. A hovered record goes before the explained way, and one that
 * this model doesn't have counts as none.
 */
import { useMemo } from 'react';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import type { DetailedModel, GraphEdge } from '../records/detailed-model.ts';
import { useHoveredRecord } from './record-events.ts';

export interface Lit {
  nodes: number[];
  edges: GraphEdge[];
}

/** What stands out while the rest fades: a record that the pointer is over with its neighbours, else the explained way. */
export function useLit(entityId: string, { nodes, edges }: DetailedModel) {
  const hoveredId = useHoveredRecord(entityId);
  const { enabled, selA, selB, connection } = useMatchExplainerSelection();
  const indexOf = useMemo(() => new Map(nodes.map(({ id }, node) => [id, node])), [nodes]);
  const hovered = hoveredId === null ? undefined : indexOf.get(hoveredId);
  const around = useMemo((): Lit | null => {
    if (hovered === undefined) return null;
    const links = edges.filter(({ a, b }) => a === hovered || b === hovered);
    // Every link names the hovered record again, hence the set: for record 2 with links 0–2 and
    // 2–5 the nodes are 2, 0, 5. Without links it stands out alone.
    return { nodes: [...new Set([hovered, ...links.flatMap(({ a, b }) => [a, b])])], edges: links };
  }, [edges, hovered]);
  const way = useMemo((): Lit | null => {
    if (!enabled || selA === null || selB === null) return null;
    // Leaves out ids that have no node here; position 0 is kept, as `??` replaces only what is
    // missing.
    const found = (ids: readonly string[]) => ids.flatMap((id) => indexOf.get(id) ?? []);
    // While there is no connection, the two chosen records light up without edges.
    return {
      nodes: found(connection?.path ?? [selA, selB]),
      edges: (connection?.hops ?? []).flatMap(({ from, to }) => {
        // If either end is missing, the list is shorter and `b` is undefined, so the hop is
        // dropped.
        const [a, b] = found([from, to]);
        return a === undefined || b === undefined ? [] : [{ a, b }];
      }),
    };
  }, [enabled, selA, selB, connection, indexOf]);
  const chosen = enabled ? [selA, selB].flatMap((id) => (id === null ? [] : (indexOf.get(id) ?? []))) : [];
  return { hovered, lit: around ?? way, ringed: hovered === undefined ? chosen : [hovered] };
}
