/*
 * Remembers the latest searches and opened entities for each connection. Searches go through the
 * shared list helper, entities through a reader that also normalizes stored shapes. Both are kept
 * with the newest first, and the code depends on that order: the first entry is taken as the
 * latest, and the cap cuts from the end.
 */
import type { EntityRewrite } from '../../shared/ipc-contracts/entity-events.ts';
import type { RecentEntityEntry, RecentSearchEntry, RecentSearchInput } from '../../shared/ipc-contracts/recents.ts';
import { saveRecentSearch } from '../../shared/recent-searches.ts';
import { RECENT_ENTITIES_CAP } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { connectionLists } from './connection-lists.ts';
import { entryOf, upsertById, withEntry } from './entries.ts';
import { normalizeRecentList } from './older-shapes.ts';

/** What was searched for and opened last with each connection, newest first. */
export const recentSettings = (store: () => SettingsStore) => {
  const searches = connectionLists(store, 'recents');
  const listRecentEntities = (key: string) => normalizeRecentList(entryOf(store().get('recentEntities'), key));
  const saveRecentEntities = (key: string, entries: RecentEntityEntry[]) =>
    store().set('recentEntities', withEntry(store().get('recentEntities'), key, entries));

  return {
    listRecents: searches.list,
    saveRecent(key: string, search: RecentSearchInput, newId: string): RecentSearchEntry {
      // Answering `saved[0]` below relies on the helper putting the saved search first.
      const saved = saveRecentSearch(searches.list(key), search, newId, Date.now());
      searches.save(key, saved);
      return saved[0];
    },
    setRecentResultCount(key: string, id: string, resultCount: number): void {
      // If the search has left the list by the time its count arrives, nothing is written.
      const entry = searches.list(key).find((recent) => recent.id === id);
      if (entry) searches.save(key, upsertById(searches.list(key), { ...entry, resultCount }));
    },
    clearRecents: searches.clear,

    getRecentEntity: (key: string) => listRecentEntities(key)[0] ?? null,
    listRecentEntities,
    setRecentEntity(key: string, entry: RecentEntityEntry | null): RecentEntityEntry | null {
      // Taking out the earlier entry keeps an entity from being listed twice: opening B in A, B, C
      // gives B, A, C.
      const others = listRecentEntities(key).filter((other) => other.entityId !== entry?.entityId);
      // The cap applies after the new entry is put in front, so the oldest one falls off. Null
      // empties the list.
      saveRecentEntities(key, entry ? [entry, ...others].slice(0, RECENT_ENTITIES_CAP) : []);
      return entry;
    },
    /** Follows merges, splits and deletions; the page rewrites its own tabs. */
    applyEntityRewrites(key: string, rewrites: readonly EntityRewrite[]): void {
      // One pair for each source id: from A and B to C gives A to C and B to C. When an id occurs
      // twice, the later pair wins.
      const targets = new Map(rewrites.flatMap(({ from, to }) => from.map((id) => [id, to] as const)));
      const entries = listRecentEntities(key);
      // Thousands of these follow an import, and hardly any names one of the few entities that are kept here.
      if (!entries.some(({ entityId }) => targets.has(entityId))) return;
      const kept = new Map<string, RecentEntityEntry>();
      for (const entry of entries) {
        const target = targets.get(entry.entityId);
        // Undefined means that no rewrite names the entity, null that it was deleted, so `??`
        // would bring deleted ones back.
        const entityId = target === undefined ? entry.entityId : target;
        // The newest entry comes first and keeps its place and time; a later one that ends at the
        // same entity is skipped.
        if (entityId !== null && !kept.has(entityId)) kept.set(entityId, { ...entry, entityId });
      }
      saveRecentEntities(key, [...kept.values()]);
    },
  };
};
