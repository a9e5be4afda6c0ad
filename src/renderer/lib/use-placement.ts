import { type RefObject, useEffect, useEffectEvent } from 'react';
import { MARGIN, menuPosition } from './menu-position.ts';

/**
 * Keeps an open panel beside its anchor while the page scrolls, the window resizes or the panel's content changes.
 * Its right edge lines up with the anchor's, or its left edge, as far as it doesn't cover the sidebar beside the page.
 */
export function usePlacement(
  panelRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  anchorOf: (panel: HTMLElement) => Element | null,
  edge: 'left' | 'right' = 'right',
): void {
  useKeptPlace(panelRef, isOpen, (panel) => {
    const anchorElement = anchorOf(panel);
    if (!anchorElement) return;
    const anchor = anchorElement.getBoundingClientRect();
    const pageLeft = anchorElement.closest('main')?.getBoundingClientRect().left ?? 0;
    const { innerWidth, innerHeight } = window;
    const { right, maxHeight, ...vertical } = menuPosition(anchor, fullHeightOf(panel), innerWidth, innerHeight);
    const furthest = innerWidth - MARGIN - panel.offsetWidth; // from either side, with the whole panel in the window
    const horizontal =
      edge === 'right'
        ? { right: Math.min(right, Math.max(furthest - pageLeft, MARGIN)) }
        : { left: Math.max(Math.min(anchor.left, furthest), MARGIN) };
    placePanel(panel, { ...vertical, ...horizontal, maxHeight });
  });
}

/** As high as the panel would be without a limit. */
export function fullHeightOf(panel: HTMLElement): number {
  return panel.scrollHeight + panel.offsetHeight - panel.clientHeight;
}

type PanelPlace = Partial<Record<'top' | 'right' | 'bottom' | 'left', number>> & { maxHeight: number };

/** All in px from the window's edges. */
export function placePanel(panel: HTMLElement, { maxHeight, ...sides }: PanelPlace): void {
  panel.style.inset = 'auto';
  for (const [side, distance] of Object.entries(sides)) panel.style.setProperty(side, `${distance}px`);
  panel.style.maxHeight = `${maxHeight}px`;
}

/** Places an open panel, and again whenever it may have to move. */
export function useKeptPlace(
  panelRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  placeNow: (panel: HTMLElement) => void,
): void {
  const place = useEffectEvent(placeNow);
  useEffect(() => {
    const panel = panelRef.current;
    if (!isOpen || !panel) return;
    const update = () => place(panel);
    update();
    const sizes = new ResizeObserver(update); // also tells when the panel first has a size
    sizes.observe(panel);
    window.addEventListener('resize', update);
    window.addEventListener('scroll', update, true);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', update);
      window.removeEventListener('scroll', update, true);
    };
  }, [panelRef, isOpen]);
}
