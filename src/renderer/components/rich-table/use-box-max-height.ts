import { type RefObject, useLayoutEffect, useState } from 'react';
import { scrollerOf } from '../../lib/scroll-view.ts';
import type { BoxHeight } from './props.ts';

const PRESET_PX = { small: 300, medium: 460, large: 720 } as const;
const LEAST_FILL_PX = 460;

/** How tall the scrolling box of a table may be. */
export function useBoxMaxHeight(
  boxHeight: BoxHeight,
  box: RefObject<HTMLElement | null>,
  frame: RefObject<HTMLElement | null>,
): number {
  const [room, setRoom] = useState(LEAST_FILL_PX);
  useLayoutEffect(() => {
    const [boxElement, frameElement] = [box.current, frame.current];
    if (boxHeight !== 'fill' || !boxElement || !frameElement) return;
    const scroller = scrollerOf(boxElement, 'overflowY');
    const measure = () => setRoom(Math.max(Math.floor(roomFor(boxElement, frameElement, scroller)), LEAST_FILL_PX));
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(frameElement);
    if (scroller) sizes.observe(scroller);
    window.addEventListener('resize', measure);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', measure);
    };
  }, [boxHeight, box, frame]);
  return boxHeight === 'fill' ? room : PRESET_PX[boxHeight];
}

/** From the top of the box to the end of the page when it is scrolled to its top, less what the frame shows below. */
function roomFor(box: HTMLElement, frame: HTMLElement, scroller: Element | null): number {
  const { top, bottom } = box.getBoundingClientRect();
  const below = frame.getBoundingClientRect().bottom - bottom;
  if (!scroller) return window.innerHeight - (top + window.scrollY) - below;
  const topInside = top - scroller.getBoundingClientRect().top + scroller.scrollTop;
  return scroller.clientHeight - paddingBelow(frame, scroller) - topInside - below;
}

/** What the page leaves free at its end: its own padding, inside that of the scroller. */
function paddingBelow(frame: HTMLElement, scroller: Element): number {
  let padding = 0;
  for (let around = frame.parentElement; around && scroller.contains(around); around = around.parentElement) {
    padding += Number.parseFloat(getComputedStyle(around).paddingBottom) || 0;
  }
  return padding;
}
