import { useMemo } from 'react';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import type { ColumnLayout } from './column-layout.ts';
import type { TableType } from './table-types.ts';
import { useColumnDrag } from './use-column-drag.ts';
import { useColumnOrder } from './use-column-order.ts';
import { useColumnVisibility } from './use-column-visibility.ts';

export interface ColumnLayoutOptions {
  labelOf: (key: string) => string;
  /** In place of the connection's: "app" for tables that are about no one connection. */
  storageKey?: string | undefined;
  /** What an agent may ask for besides: it is added as it is shown. */
  addable?: readonly string[];
}

/** How the user has arranged a table's columns, kept for each table type. `columnKeys` come in their natural order. */
export function useColumnLayout(
  tableType: TableType,
  columnKeys: readonly string[],
  { labelOf, storageKey, addable = [] }: ColumnLayoutOptions,
): ColumnLayout {
  const connectionKey = useConnectionStorageKey();
  const layoutKey = storageKey ?? connectionKey;
  const available = useStableKeys(columnKeys);
  const { order, isCustom, moveVisible, reset, forget } = useColumnOrder(tableType, available, layoutKey);
  const visibility = useColumnVisibility(tableType, order, layoutKey, addable);
  const { hidden, reveal } = visibility;
  const visibleKeys = useMemo(() => order.filter((key) => !hidden.has(key)), [order, hidden]);
  const drag = useColumnDrag({
    keys: visibleKeys,
    labelOf,
    onMove: (key, toIndex) => moveVisible(visibleKeys, key, toIndex),
  });
  return useMemo(
    () => ({
      order,
      visibleKeys,
      visibility,
      drag,
      resetOrder: reset,
      isCustomOrder: isCustom,
      forget(key) {
        forget(key);
        reveal([key]);
      },
    }),
    [order, visibleKeys, visibility, drag, reset, isCustom, forget, reveal],
  );
}

/** The same list while the keys are the same: callers may list them anew with every render. */
function useStableKeys(keys: readonly string[]): readonly string[] {
  const text = JSON.stringify(keys);
  return useMemo(() => JSON.parse(text), [text]);
}
