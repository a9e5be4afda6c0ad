import { type RefObject, useEffect } from 'react';
import { MARGIN, menuPosition } from './menu-position.ts';

/**
 * Keeps an open panel beside its anchor while the page scrolls, the window resizes or the panel's content changes.
 * Its right edge lines up with the anchor's, or its left edge where the window has room.
 */
export function usePlacement(
  panelRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  anchorOf: (panel: HTMLElement) => Element | null,
  edge: 'left' | 'right' = 'right',
): void {
  useEffect(() => {
    const panel = panelRef.current;
    if (!isOpen || !panel) return;
    const place = () => {
      const anchor = anchorOf(panel)?.getBoundingClientRect();
      if (!anchor) return;
      const { innerWidth, innerHeight } = window;
      const fullHeight = panel.scrollHeight + panel.offsetHeight - panel.clientHeight;
      const { right, maxHeight, ...vertical } = menuPosition(anchor, fullHeight, innerWidth, innerHeight);
      const furthest = innerWidth - MARGIN - panel.offsetWidth; // from either side, with the whole panel in the window
      const horizontal =
        edge === 'right'
          ? { right: Math.min(right, furthest) }
          : { left: Math.max(Math.min(anchor.left, furthest), MARGIN) };
      panel.style.inset = 'auto';
      for (const [side, distance] of Object.entries({ ...vertical, ...horizontal })) {
        panel.style.setProperty(side, `${distance}px`);
      }
      panel.style.maxHeight = `${maxHeight}px`;
    };
    place();
    const sizes = new ResizeObserver(place); // also tells when the panel first has a size
    sizes.observe(panel);
    window.addEventListener('resize', place);
    window.addEventListener('scroll', place, true);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', place);
      window.removeEventListener('scroll', place, true);
    };
  }, [panelRef, isOpen, anchorOf, edge]);
}
