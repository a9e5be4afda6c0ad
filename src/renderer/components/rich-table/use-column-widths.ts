/*
 * Keeps the widths set by the user as a record from column key to whole pixels, stored for each
 * table type. A column without an entry has no width of the user's, so resetting removes the
 * entry.
 */
import { useMemo } from 'react';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import type { ColumnWidths } from './column-layout.ts';
import { type LayoutStore, useStoredLayout } from './stored-layout.ts';
import type { TableType } from './table-types.ts';

type Widths = ColumnWidths['widths'];

const STORE: LayoutStore<Widths> = {
  empty: {},
  seen: new Map(),
  read: (storageKey) => vandrelBridge().tableColumnWidths.get(storageKey),
  // Stored data may be absent or malformed: entries that aren't positive numbers are dropped one
  // by one, and the others stay.
  parse: (stored) =>
    Object.fromEntries(Object.entries(stored ?? {}).filter(([, width]) => typeof width === 'number' && width > 0)),
  write: (storageKey, tableType, widths) => vandrelBridge().tableColumnWidths.set(storageKey, tableType, widths),
};

/** The widths that the user has given to columns, in px; others have their own. */
export function useColumnWidths(tableType: TableType, storageKey?: string): ColumnWidths {
  const connectionKey = useConnectionStorageKey();
  const { value: widths, change } = useStoredLayout(STORE, tableType, storageKey ?? connectionKey);
  return useMemo(
    () => ({
      widths,
      setWidth(key, px) {
        const width = Math.round(px);
        // Checked after rounding, so 0.4 becomes 0 and is refused, as are NaN and infinity.
        if (!(width > 0 && Number.isFinite(width))) return;
        change((before) => (before[key] === width ? before : { ...before, [key]: width }));
      },
      resetWidth: (key) =>
        change((before) => {
          // Copies all entries but this one; the copy is used only if there was an entry to
          // remove.
          const { [key]: _reset, ...rest } = before;
          return Object.hasOwn(before, key) ? rest : before;
        }),
    }),
    [widths, change],
  );
}
