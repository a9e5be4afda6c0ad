/*
 * Turns pointer events over the circle into a mark, a record or a link, and acts on it. Moves
 * store the mark and send record hovers; clicks search again at their own place and then either
 * select in the explainer or toggle a filter. The stored mark is tied to the layout it was found
 * in and reads as null under another one.
 */
import { type MouseEvent, type PointerEvent, useState } from 'react';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { pointerPlace } from '../pointer/pointer-place.ts';
import { toggleLinkedFilter, toggleRecordsFilter } from '../pointer/record-clicks.ts';
import { sendRecordHover } from '../pointer/record-events.ts';
import type { DetailedModel, GraphEdge } from '../records/detailed-model.ts';
import type { ChordLayout } from './chord-layout.ts';
import { linkAt, recordAt } from './chord-links.ts';

/** What lies under the pointer. */
export type Mark = { kind: 'record'; id: string; node: number } | { kind: 'link'; edge: GraphEdge };

/** Finds what the pointer is over, tells the other views which record that is, and answers clicks. */
export function useChordPointer(entityId: string, { nodes, edges }: DetailedModel, layout: ChordLayout) {
  const explainer = useMatchExplainerSelection();
  const [last, setLast] = useState<{ mark: Mark | null; layout: ChordLayout }>({ mark: null, layout });
  // A mark is gone with the layout that it was found in: a filter may have taken its record out.
  const mark = last.layout === layout ? last.mark : null;

  const show = (next: Mark | null) => {
    // The second condition matters after a change of layout: mark is then null but last.mark is
    // not, so a next of null must still pass, to clear the old state and end its hover.
    if (isSameMark(mark, next) && mark === last.mark) return;
    setLast({ mark: next, layout });
    // A null hover is sent just when a record was marked before; going from link to link sends
    // nothing.
    if (next?.kind === 'record') sendRecordHover(entityId, next.id);
    else if (last.mark?.kind === 'record') sendRecordHover(entityId, null);
  };
  const find = (event: MouseEvent<SVGGraphicsElement>): Mark | null => {
    const place = pointerPlace(event);
    const node = recordAt(place, layout.angles);
    // Node 0 is a record too, hence the comparison with undefined.
    if (node !== undefined) return { kind: 'record', id: nodes[node]!.id, node };
    const edge = linkAt(place, edges, layout.angles);
    return edge ? { kind: 'link', edge } : null;
  };
  const handlers = {
    onPointerMove: (event: PointerEvent<SVGGraphicsElement>) => show(find(event)),
    onPointerLeave: () => show(null),
    onClick: (event: MouseEvent<SVGGraphicsElement>) => {
      // Searched afresh, so a click does not depend on a move before it.
      const clicked = find(event);
      if (clicked?.kind === 'record') {
        if (explainer.enabled) explainer.selectNode(clicked.id);
        else toggleLinkedFilter(entityId, clicked.id);
      } else if (clicked?.kind === 'link') {
        // Edges hold node numbers, while the explainer and the filter are given record ids.
        const [a, b] = [nodes[clicked.edge.a]!.id, nodes[clicked.edge.b]!.id];
        if (explainer.enabled) explainer.selectEdge(a, b);
        else toggleRecordsFilter(entityId, a, b);
      }
    },
  };
  return { mark, handlers };
}

/**
 * Links are compared by identity, which holds as find returns objects out of edges. The last line
 * is reached with a null or with two different kinds, and is true just for two nulls.
 */
function isSameMark(x: Mark | null, y: Mark | null): boolean {
  if (x?.kind === 'record' && y?.kind === 'record') return x.node === y.node;
  if (x?.kind === 'link' && y?.kind === 'link') return x.edge === y.edge;
  return x === y;
}
