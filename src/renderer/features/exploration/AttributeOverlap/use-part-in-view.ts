import { type RefObject, startTransition, useEffect, useMemo, useState } from 'react';
import { onScrollAround, scrollerOf, viewOf } from '../../../lib/scroll-view.ts';
import { useIsPictured } from '../../../lib/whole-picture.ts';

/** From one end to the other, as shares of the whole. */
export interface Part {
  from: number;
  to: number;
  /** From side to side. Only a picture leaves out what its frame hides: on screen the keyboard leads there. */
  across?: { from: number; to: number };
}

/** In px: so far beyond the view it reaches, and so far the view may move until it changes. */
const STEP = 500;

/** The part of a high drawing that somebody sees. A picture has what its frame shows, or all of its height where the page scrolls. */
export function usePartInView(drawing: RefObject<SVGSVGElement | null>, height: number): Part {
  const isPictured = useIsPictured(drawing);
  const [part, setPart] = useState<Part>({ from: 0, to: 0 });
  useEffect(() => {
    const element = drawing.current;
    if (!element) return;
    // Hundreds of labels come in small steps, between which the page answers.
    const update = () => startTransition(() => setPart((before) => updated(before, element, height)));
    const sizes = new ResizeObserver(update);
    sizes.observe(element);
    const stop = onScrollAround(element, update);
    return () => {
      sizes.disconnect();
      stop();
    };
  }, [drawing, height]);
  return useMemo(() => {
    const frame = drawing.current?.parentElement;
    if (!isPictured || !frame) return part;
    const { scrollLeft, clientWidth, scrollWidth } = frame;
    const across = { from: (scrollLeft - STEP) / scrollWidth, to: (scrollLeft + clientWidth + STEP) / scrollWidth };
    return frame.scrollHeight > frame.clientHeight ? { ...part, across } : { from: 0, to: 1, across };
  }, [isPictured, part, drawing]);
}

function updated(before: Part, element: Element, height: number): Part {
  const view = viewOf(scrollerOf(element, 'overflowY'));
  const above = view.top - element.getBoundingClientRect().top;
  const top = Math.floor(above / STEP - 1) * STEP;
  const bottom = Math.ceil((above + view.bottom - view.top) / STEP + 1) * STEP;
  const next = { from: top / height, to: bottom / height };
  return next.from === before.from && next.to === before.to ? before : next;
}
