import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { onScrollAround, scrollerOf, viewOf } from '../../lib/scroll-view.ts';

export interface DrawnRows {
  drawn: number;
  /** Those that are here and not drawn yet. */
  remaining: number;
  drawMore: (pages?: number) => void;
  /** At least so many. */
  drawUpTo: (count: number) => void;
}

/** How many rows of a table that draws them page by page are drawn. Another `order` of them begins anew. */
export function useDrawnRows(count: number, pageSize: number, order: readonly unknown[]): DrawnRows {
  const [state, setState] = useState({ wanted: pageSize, order });
  const isSameOrder = order.every((part, i) => part === state.order[i]);
  if (!isSameOrder) setState({ wanted: pageSize, order });
  const wanted = isSameOrder ? state.wanted : pageSize;
  const drawn = pageSize > 0 ? Math.min(wanted, count) : count;
  return {
    drawn,
    remaining: count - drawn,
    drawMore: (pages = 1) => setState((before) => ({ ...before, wanted: before.wanted + pages * pageSize })),
    drawUpTo: (least) => setState((before) => ({ ...before, wanted: Math.max(before.wanted, least) })),
  };
}

const NEAR_END_PX = 48;

/** Calls back when somebody scrolls down to the end of a table, with the height of what they see. */
export function useEndReached(table: RefObject<HTMLElement | null>, isOn: boolean, onReached: (view: number) => void) {
  const reached = useEffectEvent(onReached);
  useEffect(() => {
    const element = table.current;
    if (!isOn || !element) return;
    const scroller = scrollerOf(element, 'overflowY');
    const position = () => scroller?.scrollTop ?? window.scrollY;
    let before = position();
    // What fits whole into its box can't be scrolled down.
    const onWheel = ({ deltaY }: WheelEvent) => {
      const { scrollHeight, clientHeight } = scroller ?? document.documentElement;
      if (deltaY > 0 && scrollHeight <= clientHeight) reached(clientHeight);
    };
    const wheeled = scroller ?? window;
    wheeled.addEventListener('wheel', onWheel as EventListener, { passive: true });
    const stopScroll = onScrollAround(element, () => {
      const now = position();
      const isDown = now > before;
      before = now;
      const { top, bottom } = viewOf(scroller);
      const end = element.getBoundingClientRect().bottom;
      // Whoever passes the button for more by Tab doesn't want them.
      const isPassing = element.querySelector('.vr-last-row :focus-visible') !== null;
      if (isDown && !isPassing && end > top && end - bottom <= NEAR_END_PX) reached(bottom - top);
    });
    return () => {
      stopScroll();
      wheeled.removeEventListener('wheel', onWheel as EventListener);
    };
  }, [table, isOn]);
}
