import { type RefObject, useCallback, useEffect, useState } from 'react';
import { scrollBehavior } from '../../../lib/motion.ts';

/** Which way a strip goes on beyond its edges; the wheel scrolls it sideways. */
export function useStripScroll(strip: RefObject<HTMLElement | null>, tabCount: number) {
  const [edges, setEdges] = useState({ canScrollLeft: false, canScrollRight: false });
  const measure = useCallback(() => {
    const element = strip.current;
    if (!element) return;
    const { scrollLeft, scrollWidth, clientWidth } = element;
    const canScrollLeft = scrollLeft > 0;
    const canScrollRight = scrollWidth - clientWidth - scrollLeft > 1;
    setEdges((last) =>
      last.canScrollLeft === canScrollLeft && last.canScrollRight === canScrollRight
        ? last
        : { canScrollLeft, canScrollRight },
    );
  }, [strip]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another number of tabs is another width to measure
  useEffect(measure, [measure, tabCount]);

  useEffect(() => {
    const element = strip.current;
    if (!element) return;
    const onWheel = (event: WheelEvent) => {
      if (element.scrollWidth <= element.clientWidth || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      event.preventDefault();
      element.scrollLeft += event.deltaY;
    };
    const resizes = new ResizeObserver(measure);
    resizes.observe(element);
    element.addEventListener('scroll', measure, { passive: true });
    element.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      resizes.disconnect();
      element.removeEventListener('scroll', measure);
      element.removeEventListener('wheel', onWheel);
    };
  }, [strip, measure]);

  const scroll = useCallback(
    (direction: 1 | -1) => {
      const element = strip.current;
      element?.scrollBy({ left: direction * 0.8 * element.clientWidth, behavior: scrollBehavior() });
    },
    [strip],
  );
  return { ...edges, scroll };
}

/** A button to scroll by may lie over the strip's edge. */
const EDGE = 26;

/** Scrolls the strip to its active tab, and again when that becomes wider with its entity's name, or the strip narrower. */
export function useShownInStrip(tab: RefObject<HTMLElement | null>, isActive: boolean): void {
  useEffect(() => {
    const element = tab.current;
    const strip = element?.parentElement;
    if (!isActive || !strip) return;
    const resizes = new ResizeObserver(() => {
      const own = element.getBoundingClientRect();
      const seen = strip.getBoundingClientRect();
      const before = own.left - EDGE - seen.left;
      const beyond = own.right + EDGE - seen.right;
      // Not `scrollIntoView`, which ends as soon as something else takes the focus.
      if (before < 0 || beyond > 0) strip.scrollBy({ left: before < 0 ? before : beyond, behavior: scrollBehavior() });
    });
    resizes.observe(element);
    resizes.observe(strip);
    return () => resizes.disconnect();
  }, [tab, isActive]);
}
