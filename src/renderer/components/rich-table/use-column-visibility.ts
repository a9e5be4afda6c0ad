/*
 * Stores which columns of a table are hidden, not which are shown, so a column that is new to the
 * table starts out visible. The user's operations and an agent's requests both go through
 * `change`, built from two set helpers that return the set they were given when nothing changes.
 * An effect reports the resulting state for agents.
 */
import { useEffect, useMemo } from 'react';
import { vandrelBridge } from '../../lib/bridge.ts';
import { columnsReport } from '../../lib/steering/table-controllers.ts';
import type { ColumnVisibility } from './column-layout.ts';
import { type LayoutStore, storedKeys, useStoredLayout } from './stored-layout.ts';
import type { TableType } from './table-types.ts';
import { useColumnsRequest } from './use-columns-request.ts';

type Keys = ReadonlySet<string>;

const STORE: LayoutStore<Keys> = {
  empty: new Set(),
  seen: new Map(),
  read: (storageKey) => vandrelBridge().tableColumns.get(storageKey),
  parse: (stored) => new Set(storedKeys(stored)),
  write: (storageKey, tableType, hidden) => vandrelBridge().tableColumns.set(storageKey, tableType, [...hidden]),
};

/** Columns that don't exist now stay hidden for when they come back. `available` is told to agents in its order. */
export function useColumnVisibility(
  tableType: TableType,
  available: readonly string[],
  storageKey: string | null,
  addable: readonly string[],
): ColumnVisibility {
  const { value: hidden, change } = useStoredLayout(STORE, tableType, storageKey);

  // The addable keys count as known here, so that a request naming only such a column isn't passed
  // over.
  useColumnsRequest(tableType, [...available, ...addable], (shown) =>
    change((before) => {
      // With a, b and c available, b and x hidden, and b requested, a and c are added and b is
      // taken out, leaving x, a and c. The absent x stays hidden. A null request reveals whatever
      // is available.
      const others = shown === null ? [] : available.filter((key) => !shown.includes(key));
      return without(including(before, others), shown ?? available);
    }),
  );
  useEffect(() => {
    const report = { available, hidden: available.filter((key) => hidden.has(key)) };
    columnsReport.setActive(tableType, report);
    return () => columnsReport.clearActive(tableType, report);
  }, [tableType, available, hidden]);

  // `hidden` may hold keys of columns that don't exist now, while `hiddenCount` counts just the
  // available ones.
  return useMemo(
    () => ({
      hidden,
      isHidden: (key) => hidden.has(key),
      hiddenCount: available.filter((key) => hidden.has(key)).length,
      toggle: (key) => change((before) => (before.has(key) ? without(before, [key]) : including(before, [key]))),
      showAll: () => change((before) => without(before, available)),
      hideAll: () => change((before) => including(before, available)),
      reveal: (keys) => change((before) => without(before, keys)),
    }),
    [hidden, available, change],
  );
}

/** The same set when nothing changes. */
function without(before: Keys, keys: readonly string[]): Keys {
  const gone = new Set(keys);
  const rest = [...before].filter((key) => !gone.has(key));
  return rest.length === before.size ? before : new Set(rest);
}

function including(before: Keys, keys: readonly string[]): Keys {
  // An empty list also gives back the same set.
  return keys.every((key) => before.has(key)) ? before : new Set([...before, ...keys]);
}
