import {
  GQL_HISTORY_CAP,
  GQL_VARS_HEIGHT_MAX,
  GQL_VARS_HEIGHT_MIN,
  type GraphQLHistoryEntry,
  type SavedGraphQLQuery,
  storableEntry,
} from '../../shared/ipc-contracts/console.ts';
import type { SettingsStore } from '../store.ts';
import { connectionLists } from './connection-lists.ts';

/** The GraphQL console: saved queries and history of each connection, and how its panes are divided. */
export const consoleSettings = (store: () => SettingsStore) => {
  const saved = connectionLists(store, 'gqlSavedQueries');
  const history = connectionLists(store, 'gqlHistory');

  return {
    listGqlSaved: saved.list,
    saveGqlQuery: (key: string, query: SavedGraphQLQuery) =>
      saved.save(key, [query, ...saved.list(key).filter(({ id }) => id !== query.id)]),
    renameGqlQuery: (key: string, id: string, name: string) =>
      saved.save(
        key,
        saved.list(key).map((query) => (query.id === id ? { ...query, name } : query)),
      ),
    removeGqlQuery: (key: string, id: string) =>
      saved.save(
        key,
        saved.list(key).filter((query) => query.id !== id),
      ),

    listGqlHistory: history.list,
    addGqlHistory: (key: string, entry: GraphQLHistoryEntry) =>
      history.save(key, [storableEntry(entry), ...history.list(key)].slice(0, GQL_HISTORY_CAP)),
    removeGqlHistory: (key: string, hid: string) =>
      history.save(
        key,
        history.list(key).filter((entry) => entry.hid !== hid),
      ),
    clearGqlHistory: history.clear,

    getGqlVarsHeight: () => store().get('gqlVarsHeightPct'),
    setGqlVarsHeight(percent: number): number {
      if (Number.isNaN(percent)) return store().get('gqlVarsHeightPct');
      const height = Math.min(GQL_VARS_HEIGHT_MAX, Math.max(GQL_VARS_HEIGHT_MIN, percent));
      store().set('gqlVarsHeightPct', height);
      return height;
    },
  };
};
