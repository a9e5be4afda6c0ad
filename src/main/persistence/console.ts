/*
 * Reads and changes the console's saved queries, its history and the height of its variables pane.
 * Each change to a list is a function from the old list to the new one; it is handed to change,
 * which stores the result and returns it without the items that the schema refuses. The height is
 * brought within its bounds both when read and when set.
 */
import type { z } from 'zod';
import { clamp } from '../../shared/clamp.ts';
import {
  GQL_HISTORY_CAP,
  GQL_VARS_HEIGHT_MAX,
  GQL_VARS_HEIGHT_MIN,
  type GraphQLHistoryEntry,
  graphQLHistoryEntrySchema,
  type SavedGraphQLQuery,
  savedGraphQLQuerySchema,
  storableEntry,
} from '../../shared/ipc-contracts/console.ts';
import type { SettingsStore } from '../store.ts';
import { connectionLists } from './connection-lists.ts';

/** The GraphQL console: saved queries and history of each connection, and how its panes are divided. */
export const consoleSettings = (store: () => SettingsStore) => {
  const saved = knownItems(connectionLists(store, 'gqlSavedQueries'), savedGraphQLQuerySchema);
  const history = knownItems(connectionLists(store, 'gqlHistory'), graphQLHistoryEntrySchema);

  return {
    listGqlSaved: saved.list,
    // A query saved again replaces the one of its id and moves to the front; renaming leaves it in
    // its place.
    saveGqlQuery: (key: string, query: SavedGraphQLQuery) =>
      saved.change(key, (queries) => [query, ...queries.filter(({ id }) => id !== query.id)]),
    renameGqlQuery: (key: string, id: string, name: string) =>
      saved.change(key, (queries) => queries.map((query) => (query.id === id ? { ...query, name } : query))),
    removeGqlQuery: (key: string, id: string) =>
      saved.change(key, (queries) => queries.filter((query) => query.id !== id)),

    listGqlHistory: history.list,
    // Newest first, and the oldest drop out beyond the cap. Entries that are stored but not shown
    // count, too.
    addGqlHistory: (key: string, entry: GraphQLHistoryEntry) =>
      history.change(key, (entries) => [storableEntry(entry), ...entries].slice(0, GQL_HISTORY_CAP)),
    removeGqlHistory: (key: string, hid: string) =>
      history.change(key, (entries) => entries.filter((entry) => entry.hid !== hid)),
    clearGqlHistory: history.clear,

    getGqlVarsHeight: () => withinPanes(store().get('gqlVarsHeightPct')),
    setGqlVarsHeight(percent: number): number {
      // NaN can't be compared with the bounds, so it changes nothing stored.
      if (Number.isNaN(percent)) return store().get('gqlVarsHeightPct');
      const height = withinPanes(percent);
      store().set('gqlVarsHeightPct', height);
      return height;
    },
  };
};

const withinPanes = (percent: number) => clamp(percent, GQL_VARS_HEIGHT_MIN, GQL_VARS_HEIGHT_MAX);

interface Lists<Item> {
  list(key: string): Item[];
  save(key: string, items: Item[]): Item[];
  clear(key: string): void;
}

/** Gives only what the page can show. What is damaged or of another version stays in the file. */
function knownItems<Item>({ list, save, clear }: Lists<Item>, schema: z.ZodType<Item>) {
  const known = (items: Item[]) => items.filter((item) => schema.safeParse(item).success);
  return {
    list: (key: string) => known(list(key)),
    // The function next gets the unfiltered list. Given the filtered one, the first change would
    // delete the hidden items from the file.
    change: (key: string, next: (items: Item[]) => Item[]) => known(save(key, next(list(key)))),
    clear,
  };
}
