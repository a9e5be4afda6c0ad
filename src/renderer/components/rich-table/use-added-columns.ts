import { useMemo } from 'react';
import { useConnectionStorageKey } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import type { AddedColumns } from './column-layout.ts';
import { type LayoutStore, NO_KEYS, storedKeys, useStoredLayout } from './stored-layout.ts';
import type { TableType } from './table-types.ts';
import { useColumnsRequest } from './use-columns-request.ts';

const STORE: LayoutStore<readonly string[]> = {
  empty: NO_KEYS,
  seen: new Map(),
  read: (storageKey) => vandrelBridge().tableAddedColumns.get(storageKey),
  parse: storedKeys,
  write: (storageKey, tableType, keys) => vandrelBridge().tableAddedColumns.set(storageKey, tableType, [...keys]),
};

/**
 * The columns that the user has added to a table. Those that can't be added now, such as a field of another schema,
 * stay stored for when they can. Without any that can, nothing is read. `own` are the columns that the table always has.
 */
export function useAddedColumns(
  tableType: TableType,
  addable: readonly string[],
  own: readonly string[],
  storageKey?: string,
): AddedColumns {
  const connectionKey = useConnectionStorageKey();
  const layoutKey = addable.length > 0 ? (storageKey ?? connectionKey) : null;
  const { value: stored, isRead, change } = useStoredLayout(STORE, tableType, layoutKey);

  useColumnsRequest(tableType, [...own, ...addable], (shown) => {
    if (shown === null) return;
    change((before) => {
      const kept = before.filter((key) => shown.includes(key) || !addable.includes(key));
      const added = shown.filter((key) => addable.includes(key) && !before.includes(key));
      return kept.length === before.length && added.length === 0 ? before : [...kept, ...new Set(added)];
    });
  });

  return useMemo(
    () => ({
      keys: stored.filter((key) => addable.includes(key)),
      ready: isRead,
      add: (key) => change((before) => (before.includes(key) ? before : [...before, key])),
      remove: (key) => change((before) => (before.includes(key) ? before.filter((other) => other !== key) : before)),
    }),
    [stored, addable, isRead, change],
  );
}
