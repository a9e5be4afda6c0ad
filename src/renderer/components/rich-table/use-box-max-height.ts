import { type RefObject, useLayoutEffect, useState } from 'react';
import { scrollerOf } from '../../lib/scroll-view.ts';
import type { BoxHeight } from './props.ts';

const PRESET_PX = { small: 300, medium: 460, large: 720 } as const;
const LEAST_PX = { fill: 460, rest: 226 } as const; // the second: a head and four rows of two lines

/** How tall the scrolling box of a table may be. */
export function useBoxMaxHeight(boxHeight: BoxHeight, box: RefObject<HTMLElement | null>): number {
  const [room, setRoom] = useState<number>(LEAST_PX.fill);
  useLayoutEffect(() => {
    const boxElement = box.current;
    // A ref to the frame would still be empty: it is round the component of the box.
    const frameElement = boxElement?.closest<HTMLElement>('.vr-table');
    if (!isMeasured(boxHeight) || !boxElement || !frameElement) return;
    const leastPx = LEAST_PX[boxHeight];
    const scroller = scrollerOf(boxElement, 'overflowY');
    const measure = () => {
      const follows = boxHeight === 'rest' ? restOfPage(frameElement) : paddingBelow(frameElement, scroller);
      setRoom(Math.max(Math.floor(roomFor(boxElement, frameElement, scroller) - follows), leastPx));
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(frameElement);
    if (scroller) sizes.observe(scroller);
    window.addEventListener('resize', measure);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', measure);
    };
  }, [boxHeight, box]);
  return isMeasured(boxHeight) ? room : PRESET_PX[boxHeight];
}

const isMeasured = (height: BoxHeight) => height === 'fill' || height === 'rest';

/** From the top of the box to the end of the page when it is scrolled to its top, less what the frame shows below. */
function roomFor(box: HTMLElement, frame: HTMLElement, scroller: Element | null): number {
  const { top, bottom } = box.getBoundingClientRect();
  const below = frame.getBoundingClientRect().bottom - bottom;
  if (!scroller) return window.innerHeight - (top + window.scrollY) - below;
  const topInside = top - scroller.getBoundingClientRect().top + scroller.scrollTop;
  return scroller.clientHeight - topInside - below;
}

/** What follows the table on its page. */
function restOfPage(frame: HTMLElement): number {
  const page = frame.closest('.vr-page') ?? frame;
  return page.getBoundingClientRect().bottom - frame.getBoundingClientRect().bottom;
}

/** What the page leaves free at its end: its own padding, inside that of the scroller. */
function paddingBelow(frame: HTMLElement, scroller: Element | null): number {
  let padding = 0;
  for (let around = frame.parentElement; around && scroller?.contains(around); around = around.parentElement) {
    padding += Number.parseFloat(getComputedStyle(around).paddingBottom) || 0;
  }
  return padding;
}
