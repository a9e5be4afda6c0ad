import { type RefObject, useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { onScrollAround, verticalScroller, viewOf } from '../../lib/scroll-view.ts';

export interface RowRange {
  from: number;
  /** The first one behind it. */
  to: number;
}

/** So many rows are simply all in the document. */
const MOST_ROWS_AT_ONCE = 100;

/** Until the table is on screen, a window that fills most boxes. */
const FIRST_ROWS: RowRange = { from: 0, to: 40 };

/** The rows that a view shows, with a screen of them above and below. */
export function rowsAround(view: { top: number; bottom: number }, bodyTop: number, rowHeight: number): RowRange {
  const screen = Math.ceil((view.bottom - view.top) / rowHeight);
  const first = Math.floor((view.top - bodyTop) / rowHeight);
  // In steps of half a screen, so that not each pixel changes the document.
  const step = Math.ceil(screen / 2);
  return {
    from: Math.max(Math.floor((first - screen) / step) * step, 0),
    to: Math.max(Math.ceil((first + 2 * screen) / step) * step, 0),
  };
}

/** Which of the drawn rows belong into the document. */
export function useRowWindow(body: RefObject<HTMLElement | null>, drawn: number, rowHeight: number): RowRange {
  const [range, setRange] = useState(FIRST_ROWS);
  const isWhole = useWholeTables();
  const isWindowed = drawn > (isWhole ? MOST_ROWS_CAPTURED : MOST_ROWS_AT_ONCE);

  const findRange = useCallback(() => {
    const element = body.current;
    if (!element) return;
    const view = viewOf(verticalScroller(element));
    if (view.bottom <= view.top) return; // in a hidden tab
    const next = rowsAround(view, element.getBoundingClientRect().top, rowHeight);
    setRange((before) => (before.from === next.from && before.to === next.to ? before : next));
  }, [body, rowHeight]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: fewer rows lie elsewhere in the view
  useLayoutEffect(findRange, [findRange, drawn]);

  useLayoutEffect(() => {
    const element = body.current;
    if (!isWindowed || !element) return;
    // At once: a frame later there would be a gap where the rows should be.
    const stopScroll = onScrollAround(element, () => flushSync(findRange));
    const sizes = new ResizeObserver(findRange);
    sizes.observe(verticalScroller(element) ?? document.documentElement);
    return () => {
      stopScroll();
      sizes.disconnect();
    };
  }, [body, isWindowed, findRange]);

  if (!isWindowed) return { from: 0, to: drawn };
  return { from: Math.min(range.from, drawn), to: Math.min(range.to, drawn) };
}

/** A picture of a table shows up to so many rows, whether they are in view or not. */
const MOST_ROWS_CAPTURED = 300;

let capturing = 0;
const listeners = new Set<() => void>();

/** While a picture is taken, tables keep all their drawn rows in the document. Returns the way back. */
export function showWholeTables(): () => void {
  const change = (by: number) => {
    capturing += by;
    flushSync(() => {
      for (const listener of listeners) listener();
    });
  };
  change(1);
  let isOver = false;
  return () => {
    if (!isOver) change(-1);
    isOver = true;
  };
}

function useWholeTables(): boolean {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => capturing > 0,
  );
}
