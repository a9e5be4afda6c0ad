import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import type { DetailedModel } from '../diagrams/detailed-model.ts';
import { toggleLinkedFilter, toggleRecordsFilter } from '../diagrams/record-clicks.ts';
import { useMatchExplainerSelection } from '../MatchExplainer/context.ts';
import { sendRecordHover } from '../record-events.ts';
import type { Bundle } from './bundles.ts';
import type { FittedLayout } from './fit.ts';
import { isSameMark, type Mark, markAt } from './marks.ts';

/** The different records that a bundle's links join. */
export function recordIdsOf({ edges }: Bundle, { nodes }: DetailedModel): string[] {
  return [...new Set(edges.flatMap(({ a, b }) => [nodes[a]!.id, nodes[b]!.id]))];
}

/** Finds what the pointer is over, tells the other views which record that is, and answers clicks. */
export function useGraphPointer(
  entityId: string,
  model: DetailedModel,
  layout: FittedLayout,
  bundles: readonly Bundle[],
) {
  const explainer = useMatchExplainerSelection();
  const drawingRef = useRef<SVGGElement>(null);
  const [last, setLast] = useState<{ mark: Mark | null; layout: FittedLayout }>({ mark: null, layout });
  // A mark is gone with the layout that it was found in: a filter may have taken its record out.
  const mark = last.layout === layout ? last.mark : null;

  const show = (next: Mark | null) => {
    if (isSameMark(mark, next) && last.mark === mark) return;
    setLast({ mark: next, layout });
    if (next?.kind === 'record') sendRecordHover(entityId, model.nodes[next.node]!.id);
    else if (last.mark?.kind === 'record') sendRecordHover(entityId, null);
  };
  const find = (event: MouseEvent): Mark | null => {
    const matrix = drawingRef.current?.getScreenCTM();
    if (!matrix) return null;
    const point = new DOMPoint(event.clientX, event.clientY).matrixTransform(matrix.inverse());
    // The explainer connects two records: a bundle of several links has more.
    const lines = explainer.enabled ? bundles.filter(({ edges }) => edges.length === 1) : bundles;
    const clique = (event.target as SVGElement).dataset.records;
    return markAt(point, 1 / matrix.a, layout, lines) ?? (clique ? { kind: 'clique', records: Number(clique) } : null);
  };
  const handlers = {
    onPointerMove: (event: PointerEvent) => event.buttons === 0 && show(find(event)),
    onPointerLeave: () => show(null),
    onClick: (event: MouseEvent) => {
      const clicked = find(event);
      if (clicked?.kind === 'record') {
        const { id } = model.nodes[clicked.node]!;
        if (explainer.enabled) explainer.selectNode(id);
        else toggleLinkedFilter(entityId, id);
      } else if (clicked?.kind === 'bundle') {
        const ids = recordIdsOf(clicked.bundle, model);
        if (explainer.enabled) explainer.selectEdge(ids[0]!, ids[1]!);
        else toggleRecordsFilter(entityId, ...ids);
      }
    },
  };
  return { drawingRef, mark, handlers };
}
