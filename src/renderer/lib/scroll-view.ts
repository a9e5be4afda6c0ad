/** The element whose scrolling moves this one up and down, or sideways; null for the window. */
export function scrollerOf(element: Element, axis: 'overflowX' | 'overflowY'): Element | null {
  let ancestor = element.parentElement;
  while (ancestor && !/auto|scroll|overlay/.test(getComputedStyle(ancestor)[axis])) ancestor = ancestor.parentElement;
  return ancestor;
}

/** What a scroller shows, in the window's coordinates. */
export function viewOf(scroller: Element | null): { top: number; bottom: number; left: number; right: number } {
  if (!scroller) return { top: 0, bottom: window.innerHeight, left: 0, right: window.innerWidth };
  const box = scroller.getBoundingClientRect();
  const top = box.top + scroller.clientTop;
  const left = box.left + scroller.clientLeft;
  return { top, bottom: top + scroller.clientHeight, left, right: left + scroller.clientWidth };
}

/** Calls back when anything that the element lies in has scrolled, before the next frame. */
export function onScrollAround(element: Element, callback: () => void): () => void {
  const scrolled = (event: Event) => {
    if (event.target instanceof Node && event.target.contains(element)) callback();
  };
  document.addEventListener('scroll', scrolled, { capture: true, passive: true });
  return () => document.removeEventListener('scroll', scrolled, { capture: true });
}

/** As the `ref` of a message: whatever brings it up may stand at the other end of the page. */
export function showWhole(message: HTMLElement | null): void {
  message?.scrollIntoView({ block: 'center' });
}
