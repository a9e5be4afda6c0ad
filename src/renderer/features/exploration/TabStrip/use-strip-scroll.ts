/*
 * Tells a tab strip whether more tabs lie beyond its left or right edge, and scrolls it. The edges
 * are measured again when the tab count changes, the strip is resized or it scrolls, so the scroll
 * function needn't update them itself.
 */
import { type RefObject, useCallback, useEffect, useState } from 'react';

/** Which way a strip goes on beyond its edges; the wheel scrolls it sideways. */
export function useStripScroll(strip: RefObject<HTMLElement | null>, tabCount: number) {
  const [edges, setEdges] = useState({ canScrollLeft: false, canScrollRight: false });
  const measure = useCallback(() => {
    const element = strip.current;
    if (!element) return;
    const { scrollLeft, scrollWidth, clientWidth } = element;
    const canScrollLeft = scrollLeft > 0;
    // scrollLeft can be fractional while the other two are rounded: 1000 - 400 - 599.5 leaves 0.5,
    // which counts as the end.
    const canScrollRight = scrollWidth - clientWidth - scrollLeft > 1;
    // Returning the last object spares a render for each scroll event that changes neither edge.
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
      // Sideways gestures, and strips that fit, keep the browser's own scrolling.
      if (element.scrollWidth <= element.clientWidth || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
      event.preventDefault();
      element.scrollLeft += event.deltaY;
    };
    const resizes = new ResizeObserver(measure);
    resizes.observe(element);
    element.addEventListener('scroll', measure, { passive: true });
    // preventDefault works just in a listener that isn't passive.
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
      // A strip 400 px wide moves by 320, so a fifth of what was visible stays in view.
      element?.scrollBy({ left: direction * 0.8 * element.clientWidth, behavior: 'smooth' });
    },
    [strip],
  );
  return { ...edges, scroll };
}
