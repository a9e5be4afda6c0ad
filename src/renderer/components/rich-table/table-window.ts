import { type RefObject, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { onScrollAround, scrollerOf, viewOf } from '../../lib/scroll-view.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';

/** Some rows or columns that follow each other. */
export interface Range {
  from: number;
  /** The first one behind them. */
  to: number;
}

/** What is in the document of a table's body. */
export interface TableWindow {
  rows: Range;
  cols: Range;
}

/** Rows that are no higher together are simply all in the document: 100 of one line each. */
const MOST_HEIGHT_AT_ONCE = 3400;

/** A picture of a table shows up to so many rows, whether they are in view or not. */
export const MOST_ROWS_CAPTURED = 300;

/** How far columns reach into the document beside the view, in px. */
const BESIDE_VIEW = 400;

/** The rows that a view shows, with a screen of them above and below. */
export function rowsAround(view: { top: number; bottom: number }, bodyTop: number, rowHeight: number): Range {
  const screen = Math.ceil((view.bottom - view.top) / rowHeight);
  // Whole screens, so that not each pixel changes the document.
  const screensAbove = Math.floor((view.top - bodyTop) / rowHeight) / screen;
  return {
    from: Math.max((Math.floor(screensAbove) - 1) * screen, 0),
    to: Math.max((Math.ceil(screensAbove) + 2) * screen, 0),
  };
}

/** The columns that reach into a view. */
export function columnsAround(
  view: { left: number; right: number },
  bodyLeft: number,
  widths: readonly number[],
): Range {
  const range = { from: 0, to: 0 };
  let left = bodyLeft;
  for (const [at, width] of widths.entries()) {
    if (left + width < view.left - BESIDE_VIEW) range.from = at + 1;
    if (left < view.right + BESIDE_VIEW) range.to = at + 1;
    left += width;
  }
  return range;
}

const isSameRange = (a: Range, b: Range) => a.from === b.from && a.to === b.to;

/** Which of the drawn rows, and which of their cells, belong into the document. */
export function useTableWindow(
  body: RefObject<HTMLElement | null>,
  { drawn, rowHeight, widths }: { drawn: number; rowHeight: number; widths: readonly number[] },
): TableWindow {
  // Until the table is on screen, what fills most boxes.
  const [found, setFound] = useState<TableWindow>({ rows: { from: 0, to: 40 }, cols: { from: 0, to: 12 } });
  const isCaptured = useIsCaptured();
  const isWindowed = isCaptured ? drawn > MOST_ROWS_CAPTURED : drawn * rowHeight > MOST_HEIGHT_AT_ONCE;

  const find = useLatestCallback(() => {
    const element = body.current;
    if (!element) return;
    const { top, bottom } = viewOf(scrollerOf(element, 'overflowY'));
    if (bottom <= top) return; // in a hidden tab
    const edges = element.getBoundingClientRect();
    const next = {
      rows: rowsAround({ top, bottom }, edges.top, rowHeight),
      cols: columnsAround(viewOf(scrollerOf(element, 'overflowX')), edges.left, widths),
    };
    setFound((before) => (isSameRange(before.rows, next.rows) && isSameRange(before.cols, next.cols) ? before : next));
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: fewer rows, or wider columns, lie elsewhere in the view
  useLayoutEffect(find, [find, drawn, rowHeight, widths]);

  useLayoutEffect(() => {
    const element = body.current;
    if (!element) return;
    // At once: a frame later there would be a gap where the rows should be.
    const stopScroll = onScrollAround(element, () => flushSync(find));
    const sizes = new ResizeObserver(find);
    for (const axis of ['overflowX', 'overflowY'] as const) {
      sizes.observe(scrollerOf(element, axis) ?? document.documentElement);
    }
    return () => {
      stopScroll();
      sizes.disconnect();
    };
  }, [body, find]);

  return {
    rows: isWindowed ? clamped(found.rows, drawn) : { from: 0, to: drawn },
    cols: isCaptured ? { from: 0, to: widths.length } : clamped(found.cols, widths.length),
  };
}

/** There may be fewer by now. */
function clamped({ from, to }: Range, count: number): Range {
  return { from: Math.min(from, count), to: Math.min(to, count) };
}

let captures = 0;
const listeners = new Set<() => void>();

/** While a picture is taken, tables keep their drawn rows in the document, in view or not. Returns the way back. */
export function showWholeTables(): () => void {
  // Long tables that scroll with their page make it shorter.
  const tables = document.querySelectorAll('.vr-table-box[data-scroll="page"]');
  const positions = new Map(
    [...tables].map((table) => scrollerOf(table, 'overflowY')).map((at) => [at, at?.scrollTop]),
  );
  const change = (by: number) => {
    captures += by;
    flushSync(() => {
      for (const listener of listeners) listener();
    });
  };
  change(1);
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    change(-1);
    for (const [scroller, top] of positions) scroller?.scrollTo({ top: top ?? 0, behavior: 'instant' });
  };
}

export function useIsCaptured(): boolean {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => captures > 0,
  );
}
