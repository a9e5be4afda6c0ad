import { useMemo } from 'react';
import { pairKey } from '../../../lib/entity-graph.ts';
import { actionPairKey } from '../../../review/decisions/actions.ts';
import { type LinkState, useActiveReviewLink, useReviewedLinks } from '../../../review/decisions/context.ts';
import type { DetailedModel, GraphEdge } from '../records/detailed-model.ts';

/** The links of a graph as the review sees them. */
export interface ReviewMarks {
  /** Those under review, by what was decided. */
  links: { readonly [State in LinkState]: GraphEdge[] };
  others: GraphEdge[];
}

/** Null when no link is under review. The pair that is being compared is in neither list: it is drawn by itself. */
export function useReviewMarks({ nodes, edges }: DetailedModel): ReviewMarks | null {
  const { actions, linkStates } = useReviewedLinks();
  const active = useActiveReviewLink();
  // A verdict changes neither: a large entity has too many other links to look through them each time.
  const { reviewed, others } = useMemo(() => {
    const askedKeys = new Set(actions.map(actionPairKey));
    const keyed = askedKeys.size === 0 ? [] : edges.map((edge) => ({ edge, key: keyOf(edge, nodes) }));
    return {
      reviewed: keyed.filter(({ key }) => askedKeys.has(key)),
      others: keyed.flatMap(({ edge, key }) => (askedKeys.has(key) ? [] : edge)),
    };
  }, [nodes, edges, actions]);
  return useMemo(() => {
    if (linkStates.size === 0) return null;
    const activeKey = active && pairKey(active.a, active.b);
    const links: { [State in LinkState]: GraphEdge[] } = { undecided: [], keep: [], reject: [] };
    for (const { edge, key } of reviewed) if (key !== activeKey) links[linkStates.get(key) ?? 'undecided'].push(edge);
    return { links, others };
  }, [reviewed, others, linkStates, active]);
}

const keyOf = ({ a, b }: GraphEdge, nodes: DetailedModel['nodes']) => pairKey(nodes[a]!.id, nodes[b]!.id);

/** The pair that the reviewer compares now, whether or not a rule links it. */
export function useComparedPair({ nodes }: DetailedModel): (GraphEdge & { state: LinkState }) | null {
  const { linkStates } = useReviewedLinks();
  const active = useActiveReviewLink();
  return useMemo(() => {
    if (!active) return null;
    const [a, b] = [active.a, active.b].map((id) => nodes.findIndex((node) => node.id === id)) as [number, number];
    return a < 0 || b < 0 ? null : { a, b, state: linkStates.get(pairKey(active.a, active.b)) ?? 'undecided' };
  }, [nodes, linkStates, active]);
}
