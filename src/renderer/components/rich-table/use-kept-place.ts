import { type RefObject, useLayoutEffect, useRef } from 'react';
import { scrollerOf, viewOf } from '../../lib/scroll-view.ts';

export interface KeptPlace<Row> {
  /** The drawn rows. */
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  rowHeight: number;
  /** What the user chose to see. Another sort or filter begins anew. */
  order: readonly unknown[];
}

/** Rows that are fetched later may sort in above those in view, which stay where they are. */
export function useKeptPlace<Row>(table: RefObject<HTMLTableElement | null>, isOn: boolean, shown: KeptPlace<Row>) {
  const last = useRef(shown);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = shown;
    const body = table.current?.tBodies[0];
    if (!isOn || !body || before.rows === shown.rows) return;
    if (before.order.some((part, at) => part !== shown.order[at])) return;

    const scroller = scrollerOf(body, 'overflowY');
    const topAt = Math.floor((viewOf(scroller).top - body.getBoundingClientRect().top) / shown.rowHeight);
    const top = before.rows[topAt];
    if (!scroller || topAt < 1 || top === undefined) return; // who looks at the first rows sees what is first now
    const key = shown.rowKey(top);
    const nowAt = shown.rows.findIndex((row) => shown.rowKey(row) === key);
    if (nowAt !== -1) scroller.scrollTop += (nowAt - topAt) * shown.rowHeight;
  });
}

/** Another sort or filter begins at its first rows, in tables that scroll in a box of their own. */
export function useFirstRows(box: RefObject<HTMLElement | null>, order: readonly unknown[]) {
  const last = useRef(order);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = order;
    if (before.some((part, at) => part !== order[at])) box.current?.scrollTo({ top: 0, behavior: 'instant' });
  });
}
