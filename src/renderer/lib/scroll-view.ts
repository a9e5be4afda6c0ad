/** The element whose scrolling moves this one up and down; null for the window. */
export function verticalScroller(element: Element): Element | null {
  let ancestor = element.parentElement;
  while (ancestor && !/auto|scroll|overlay/.test(getComputedStyle(ancestor).overflowY))
    ancestor = ancestor.parentElement;
  return ancestor;
}

/** The top and the bottom, in the window, of what a scroller shows. */
export function viewOf(scroller: Element | null): { top: number; bottom: number } {
  if (!scroller) return { top: 0, bottom: window.innerHeight };
  const top = scroller.getBoundingClientRect().top + scroller.clientTop;
  return { top, bottom: top + scroller.clientHeight };
}

/** Calls back when anything that the element lies in has scrolled, before the next frame. */
export function onScrollAround(element: Element, callback: () => void): () => void {
  const scrolled = (event: Event) => {
    if (event.target instanceof Node && event.target.contains(element)) callback();
  };
  document.addEventListener('scroll', scrolled, { capture: true, passive: true });
  return () => document.removeEventListener('scroll', scrolled, { capture: true });
}
