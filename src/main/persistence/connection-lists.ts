/*
 * Reads and replaces one connection's list within a setting that maps connection keys to lists;
 * the lists of other connections are carried over unchanged.
 */
import type { ById, Settings } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, withEntry, withoutEntry } from './entries.ts';

/**
 * Names the settings whose type fits Value: the others become never, which a union drops.
 */
export type KeysOf<Value> = { [K in keyof Settings]: Settings[K] extends Value ? K : never }[keyof Settings];

/** Lists of one kind, one for each connection: reads one, and stores its successor. */
export function connectionLists<K extends KeysOf<ById<unknown[]>>>(store: () => SettingsStore, name: K) {
  type List = Settings[K] extends ById<infer Items> ? Items : never;
  const all = () => store().get(name) as ById<List>;
  return {
    list: (key: string) => (entryOf(all(), key) ?? []) as List,
    save(key: string, items: List): List {
      store().set(name, withEntry(all(), key, items) as Settings[K]);
      return items;
    },
    clear: (key: string): void => store().set(name, withoutEntry(all(), key) as Settings[K]),
  };
}
