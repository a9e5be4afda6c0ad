import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { sendRecordHover } from '../pointer/record-events.ts';
import type { DetailedModel } from '../records/detailed-model.ts';
import type { Bundle } from './bundles.ts';
import type { FittedLayout } from './fit.ts';
import { isSameMark, type Mark, MOST_HIT_LINES, markAt } from './marks.ts';
import type { useGraphClicks } from './use-graph-clicks.ts';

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
  clicks: ReturnType<typeof useGraphClicks>,
) {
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
    const told = bundles.length > MOST_HIT_LINES ? [] : bundles;
    const lines = clicks.takesSingleLinks ? told.filter(({ edges }) => edges.length === 1) : told;
    const clique = (event.target as SVGElement).dataset.records;
    return markAt(point, 1 / matrix.a, layout, lines) ?? (clique ? { kind: 'clique', records: Number(clique) } : null);
  };
  const handlers = {
    onPointerMove: (event: PointerEvent) => event.buttons === 0 && show(find(event)),
    onPointerLeave: () => show(null),
    onClick: (event: MouseEvent) => {
      const clicked = find(event);
      if (clicked?.kind === 'record') clicks.onRecord(model.nodes[clicked.node]!.id);
      else if (clicked?.kind === 'bundle') clicks.onLinks(recordIdsOf(clicked.bundle, model));
    },
  };
  return { drawingRef, mark, handlers };
}
