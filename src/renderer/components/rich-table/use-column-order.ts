/*
 * Keeps the order of a table's columns as a stored list of keys, merged with the columns that
 * exist now to get the order shown. Each operation passes `change` a function of the stored list,
 * which gives back that same list when there is nothing to alter.
 */
import { useMemo } from 'react';
import { isDefaultColumnOrder, mergeColumnOrder, moveVisibleColumn } from '../../../shared/column-order.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { type LayoutStore, NO_KEYS, storedKeys, useStoredLayout } from './stored-layout.ts';
import type { TableType } from './table-types.ts';

/** An empty list stands for the natural order. */
const STORE: LayoutStore<readonly string[]> = {
  empty: NO_KEYS,
  seen: new Map(),
  read: (storageKey) => vandrelBridge().tableColumnOrder.get(storageKey),
  parse: storedKeys,
  write: (storageKey, tableType, order) => vandrelBridge().tableColumnOrder.set(storageKey, tableType, [...order]),
};

/** `available` are the columns that exist now, in their natural order. */
export function useColumnOrder(tableType: TableType, available: readonly string[], storageKey: string | null) {
  const { value: stored, change } = useStoredLayout(STORE, tableType, storageKey);
  const order = useMemo(() => mergeColumnOrder(stored, available), [stored, available]);
  const operations = useMemo(
    () => ({
      /** `toIndex` counts the visible columns as they are before the move. */
      moveVisible: (visibleKeys: readonly string[], key: string, toIndex: number) =>
        change((stored) => {
          // Merged anew from the list that `change` hands in, so a move also works from an empty
          // list and on top of a change not rendered yet.
          const before = mergeColumnOrder(stored, available);
          const after = moveVisibleColumn(before, visibleKeys, key, toIndex);
          // Compared with the order before the move, not the natural one: a column moved back to
          // its natural place is still stored as a list, though `isCustom` is then false.
          return isDefaultColumnOrder(after, before) ? stored : after;
        }),
      reset: () => change((stored) => (stored.length === 0 ? stored : NO_KEYS)),
      forget: (key: string) =>
        change((stored) => (stored.includes(key) ? stored.filter((other) => other !== key) : stored)),
    }),
    [change, available],
  );
  return { order, isCustom: !isDefaultColumnOrder(order, available), ...operations };
}
