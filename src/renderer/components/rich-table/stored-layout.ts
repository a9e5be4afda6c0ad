import { useCallback, useEffect, useRef, useState } from 'react';
import type { TableType } from './table-types.ts';

/** Where one part of a table's layout is kept: for each storage key a value by table type. Made once, outside the component. */
export interface LayoutStore<T> {
  empty: T;
  read: (storageKey: string) => Promise<Readonly<Record<string, unknown>>>;
  /** Of whatever the settings hold for a table type, which may be nothing. */
  parse: (stored: unknown) => T;
  write: (storageKey: string, tableType: TableType, value: T) => Promise<unknown>;
  /** Filled as tables are shown: one that is shown again begins with its last layout, and nothing jumps. */
  seen: Map<string, T>;
}

type Change<T> = (value: T) => T;

interface Held<T> {
  /** The connection and the table that the value belongs to. */
  place: string;
  value: T;
  isRead: boolean;
}

/**
 * One part of a table's layout, which outlives the table. Without a storage key it lives as long as the table does.
 * What is changed before the stored value has arrived is changed in that value too, so that nothing stored gets lost.
 */
export function useStoredLayout<T>(store: LayoutStore<T>, tableType: TableType, storageKey: string | null) {
  const place = `${storageKey}:${tableType}`;
  const start: Held<T> = { place, value: store.seen.get(place) ?? store.empty, isRead: storageKey === null };
  const [held, setHeld] = useState(start);
  const live = useRef({ ...start, early: [] as Change<T>[], save: (_value: T) => {} });

  useEffect(() => {
    const value = store.seen.get(place) ?? store.empty;
    const save = (next: T) => {
      if (storageKey === null) return;
      store.seen.set(place, next);
      store.write(storageKey, tableType, next).catch(() => {});
    };
    live.current = { place, value, isRead: storageKey === null, early: [], save };
    if (storageKey === null) return;
    let isWanted = true;
    const arrive = (stored: T) => {
      if (!isWanted) return;
      const next = live.current.early.reduce((before, change) => change(before), stored);
      live.current = { ...live.current, value: next, isRead: true, early: [] };
      store.seen.set(place, next);
      setHeld({ place, value: next, isRead: true });
      if (next !== stored) save(next);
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
    const { current } = live;
    if (!current.isRead) current.early.push(update);
    const next = update(current.value);
    if (next === current.value) return;
    current.value = next;
    setHeld({ place: current.place, value: next, isRead: current.isRead });
    if (current.isRead) current.save(next);
  }, []);

  const { value, isRead } = held.place === place ? held : start;
  return { value, isRead, change };
}

/** Column keys as the settings hold them. */
export function storedKeys(stored: unknown): readonly string[] {
  return Array.isArray(stored) ? stored.map(String) : NO_KEYS;
}
export const NO_KEYS: readonly string[] = [];
