/*
 * Stands in for the stored column layout and widths with fixed ones: nothing is read or written,
 * and the operations that would change something do nothing.
 */
import { useMemo } from 'react';
import type { ColumnLayout, ColumnWidths } from './column-layout.ts';

const nothing = () => {};

/** All columns in their natural order. */
export function useColumnLayout(_tableType: string, keys: readonly string[]): ColumnLayout {
  // The layout stays the same object only while the caller passes the same `keys` array.
  return useMemo(
    () => ({
      order: keys,
      visibleKeys: keys,
      visibility: {
        hidden: new Set(),
        isHidden: () => false,
        toggle: nothing,
        showAll: nothing,
        hideAll: nothing,
        reveal: nothing,
        hiddenCount: 0,
      },
      drag: { thProps: (key) => ({ ref: null, 'data-col-key': key }), announcement: '' },
      resetOrder: nothing,
      forget: nothing,
      isCustomOrder: false,
    }),
    [keys],
  );
}

export function useColumnWidths(): ColumnWidths {
  return { widths: {}, setWidth: nothing, resetWidth: nothing };
}
