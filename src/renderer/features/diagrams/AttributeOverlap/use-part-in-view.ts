import { type RefObject, startTransition, useEffect, useState } from 'react';
import { useIsPictured } from '../../../lib/pictures/whole-picture.ts';
import { onScrollAround, scrollerOf, viewOf } from '../../../lib/scroll-view.ts';
import type { OverlapLayout } from './lay-out-overlap.ts';

/** From one height on the canvas to another. When other records are laid out, what stays in view stands there still. */
export interface Part {
  from: number;
  to: number;
}

const WHOLE: Part = { from: -Infinity, to: Infinity };

/** In px: so far beyond the view it reaches, and so far the view may move until it changes. */
const STEP = 500;

/** The part of a high drawing that somebody sees; all of it for a picture, if that shows it whole. */
export function usePartInView(
  drawing: RefObject<SVGSVGElement | null>,
  layout: OverlapLayout | undefined,
  zoom: number,
  isPicturedWhole: boolean,
): Part {
  const isPictured = useIsPictured(drawing);
  const [part, setPart] = useState<Part>({ from: 0, to: 0 });
  useEffect(() => {
    const element = drawing.current;
    if (!element || !layout) return;
    // Hundreds of labels come in small steps, between which the page answers.
    const update = () => startTransition(() => setPart((before) => updated(before, element, layout.viewTop, zoom)));
    const sizes = new ResizeObserver(update);
    sizes.observe(element);
    const stop = onScrollAround(element, update);
    return () => {
      sizes.disconnect();
      stop();
    };
  }, [drawing, layout, zoom]);
  return isPictured && isPicturedWhole ? WHOLE : part;
}

function updated(before: Part, element: Element, viewTop: number, zoom: number): Part {
  const view = viewOf(scrollerOf(element, 'overflowY'));
  const above = view.top - element.getBoundingClientRect().top;
  const top = Math.floor(above / STEP - 1) * STEP;
  const bottom = Math.ceil((above + view.bottom - view.top) / STEP + 1) * STEP;
  const next = { from: viewTop + top / zoom, to: viewTop + bottom / zoom };
  return next.from === before.from && next.to === before.to ? before : next;
}
