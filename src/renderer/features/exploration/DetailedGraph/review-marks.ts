import { useMemo } from 'react';
import { pairKey } from '../../../lib/entity-graph.ts';
import type { DetailedModel, GraphEdge } from '../diagrams/detailed-model.ts';
import { type LinkState, useActiveReviewLink, useReviewActions } from '../ReviewActions/context.tsx';

/** The links of a graph as the review sees them. */
export interface ReviewMarks {
  /** Those under review, by what was decided. */
  links: { readonly [State in LinkState]: GraphEdge[] };
  others: GraphEdge[];
}

/** Null when no link is under review. The pair that is being compared is in neither list: it is drawn by itself. */
export function useReviewMarks({ nodes, edges }: DetailedModel): ReviewMarks | null {
  const { linkStates } = useReviewActions();
  const active = useActiveReviewLink();
  return useMemo(() => {
    if (linkStates.size === 0) return null;
    const activeKey = active && pairKey(active.a, active.b);
    const marks: ReviewMarks = { links: { undecided: [], keep: [], reject: [] }, others: [] };
    for (const edge of edges) {
      const key = pairKey(nodes[edge.a]!.id, nodes[edge.b]!.id);
      const state = linkStates.get(key);
      if (key !== activeKey) (state ? marks.links[state] : marks.others).push(edge);
    }
    return marks;
  }, [nodes, edges, linkStates, active]);
}

/** The pair that the reviewer compares now, whether or not a rule links it. */
export function useComparedPair({ nodes }: DetailedModel): (GraphEdge & { state: LinkState }) | null {
  const { linkStates } = useReviewActions();
  const active = useActiveReviewLink();
  return useMemo(() => {
    if (!active) return null;
    const [a, b] = [active.a, active.b].map((id) => nodes.findIndex((node) => node.id === id)) as [number, number];
    return a < 0 || b < 0 ? null : { a, b, state: linkStates.get(pairKey(active.a, active.b)) ?? 'undecided' };
  }, [nodes, linkStates, active]);
}
