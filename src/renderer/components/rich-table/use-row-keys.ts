import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../shared/clamp.ts';
import { scrollerOf, viewOf } from '../../lib/scroll-view.ts';
import type { LastRowsProps } from './LastRows.tsx';

/** Counted from 1, behind the head. */
export const FIRST_ROW_INDEX = 2;

const CONTROLS = 'a[href], button:enabled, input:enabled, select:enabled, [tabindex="0"]';
/** They have an own use for the same keys. */
const KEY_USERS = 'select, textarea, input:not([type="checkbox"])';

export interface RowKeys {
  /** The row that is about to get the focus, and has to be in the document with all its cells; -1 for none. */
  wantedAt: number;
  onKeyDown: (event: KeyboardEvent) => void;
}

/** Tab stops at one row of a table and its controls. Arrows, Home and End lead to the others, wherever they are. */
export function useRowKeys(
  body: RefObject<HTMLElement | null>,
  { drawn, drawMore, loadMore }: Pick<LastRowsProps, 'drawMore' | 'loadMore'> & { drawn: number },
): RowKeys {
  const [wantedAt, setWantedAt] = useState(-1);
  useOneStop(body, setWantedAt);

  const onKeyDown = (event: KeyboardEvent) => {
    const target = event.target as HTMLElement;
    const row = target.closest<HTMLElement>('.vr-row');
    const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!row || event.defaultPrevented || hasModifier || target.matches(KEY_USERS)) return;
    const last = drawn + (drawMore ? drawMore.remaining : 0) - 1;
    const at = Number(row.ariaRowIndex) - FIRST_ROW_INDEX;
    const to = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: last }[event.key];
    if (to === undefined) return;
    event.preventDefault();
    if (at === last && to >= last && loadMore && !loadMore.loading) loadMore.onLoadMore();
    const next = clamp(to, 0, last);
    if (next === at) return;
    const place = controlsOf(row).indexOf(target);
    flushSync(() => {
      if (drawMore) drawMore.drawUpTo(next + 1);
      setWantedAt(next);
    });
    const nextRow = body.current?.querySelector<HTMLElement>(`:scope > [aria-rowindex="${next + FIRST_ROW_INDEX}"]`);
    if (nextRow) focusIn(nextRow, place);
    setWantedAt(-1); // the focus keeps it in the document now
  };
  return { wantedAt, onKeyDown };
}

const controlsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>(CONTROLS)];

/** The row, or its control at the same place. */
function focusIn(row: HTMLElement, place: number): void {
  row.inert = false; // it still is when an arrow follows Tab at once
  const controls = controlsOf(row);
  const target = controls[Math.min(place, controls.length - 1)] ?? row;
  if (target === row && !row.hasAttribute('tabindex')) row.tabIndex = -1; // nothing can be done with it but to read it
  target.focus({ preventScroll: true });
  const box = row.closest<HTMLElement>('.vr-table-box[data-scroll="box"]');
  const head = box?.querySelector('thead');
  if (head) box!.style.scrollPaddingTop = `${head.offsetHeight}px`; // it stands over the rows
  row.scrollIntoView({ block: 'nearest' });
}

/** Tab would go through all rows, and more would come: all but one are left out while it looks for its next stop. */
function useOneStop(body: RefObject<HTMLElement | null>, setWantedAt: (at: number) => void): void {
  const lastFocused = useRef<Element>(null);
  useEffect(() => {
    const element = body.current;
    if (!element) return;
    const onFocus = (event: Event) => {
      lastFocused.current = (event.target as Element).closest('.vr-row') ?? lastFocused.current;
    };
    const onTab = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Tab') return;
      const rows = [...element.querySelectorAll<HTMLElement>(':scope > .vr-row')];
      const focused = rows.find((row) => row.contains(document.activeElement));
      const stop = focused ?? stopInView(rows, lastFocused.current);
      // Its controls may stand in cells that were scrolled away sideways.
      if (stop && !focused) flushSync(() => setWantedAt(Number(stop.ariaRowIndex) - FIRST_ROW_INDEX));
      const others = rows.filter((row) => row !== stop);
      for (const row of others) row.inert = true;
      setTimeout(() => {
        for (const row of others) row.inert = false;
        setWantedAt(-1);
      });
    };
    element.addEventListener('focusin', onFocus);
    document.addEventListener('keydown', onTab, true);
    return () => {
      element.removeEventListener('focusin', onFocus);
      document.removeEventListener('keydown', onTab, true);
    };
  }, [body, setWantedAt]);
}

/** The row that had the focus last, unless it was scrolled away: then the first one that is seen. */
function stopInView(rows: readonly HTMLElement[], last: Element | null): HTMLElement | undefined {
  const [first] = rows;
  if (!first) return undefined;
  const view = viewOf(scrollerOf(first, 'overflowY'));
  const head = first.closest('table')?.tHead?.getBoundingClientRect().bottom ?? 0;
  const seen = rows.filter((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return top >= Math.max(view.top, head) - 1 && bottom <= view.bottom + 1;
  });
  return seen.find((row) => row === last) ?? seen[0] ?? first;
}
