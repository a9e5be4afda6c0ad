import { useCallback, useEffect, useRef, useState } from 'react';
import type { TableType } from './table-types.ts';

/** Where one part of a table's layout is kept: for each storage key a value by table type. Made once, outside the component. */
export interface LayoutStore<T> {
  empty: T;
  read: (storageKey: string) => Promise<Readonly<Record<string, unknown>>>;
  /** Of whatever the settings hold for a table type, which may be nothing. */
  parse: (stored: unknown) => T;
  write: (storageKey: string, tableType: TableType, value: T) => Promise<unknown>;
}

type Change<T> = (value: T) => T;

/**
 * One part of a table's layout, which outlives the table. Without a storage key it lives as long as the table does.
 * What is changed before the stored value has arrived is changed in that value too, so that nothing stored gets lost.
 */
export function useStoredLayout<T>(store: LayoutStore<T>, tableType: TableType, storageKey: string | null) {
  const place = `${storageKey}:${tableType}`;
  const [shown, setShown] = useState({ value: store.empty, readFrom: '' });
  const live = useRef<{ value: T; early: Change<T>[]; save?: (value: T) => void }>({ value: store.empty, early: [] });

  useEffect(() => {
    const show = (value: T, save: (value: T) => void) => {
      live.current = { value, early: [], save };
      setShown({ value, readFrom: place });
    };
    if (storageKey === null) {
      show(store.empty, () => {});
      return;
    }
    live.current = { value: live.current.value, early: [] };
    const save = (value: T) => void store.write(storageKey, tableType, value).catch(() => {});
    let isWanted = true;
    const arrive = (stored: T) => {
      if (!isWanted) return;
      const value = live.current.early.reduce((before, change) => change(before), stored);
      show(value, save);
      if (value !== stored) save(value);
    };
    store.read(storageKey).then(
      (tables) => arrive(store.parse(tables[tableType])),
      () => arrive(store.empty),
    );
    return () => {
      isWanted = false;
    };
  }, [store, tableType, storageKey, place]);

  /** Giving back the value that came in changes nothing. */
  const change = useCallback((update: Change<T>) => {
    const { value, early, save } = live.current;
    if (!save) early.push(update);
    const next = update(value);
    if (next === value) return;
    live.current.value = next;
    setShown((before) => ({ ...before, value: next }));
    save?.(next);
  }, []);

  return { value: shown.value, isRead: storageKey === null || shown.readFrom === place, change };
}

/** Column keys as the settings hold them. */
export function storedKeys(stored: unknown): readonly string[] {
  return Array.isArray(stored) ? stored.map(String) : NO_KEYS;
}
export const NO_KEYS: readonly string[] = [];
