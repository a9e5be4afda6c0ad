import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  GQL_HISTORY_CAP,
  type GraphQLHistoryEntry,
  type SavedGraphQLQuery,
  storableEntry,
} from '../../../shared/ipc-contracts/console.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';

interface Lists {
  saved: readonly SavedGraphQLQuery[];
  history: readonly GraphQLHistoryEntry[];
}

const EMPTY: Lists = { saved: [], history: [] };

async function load(storageKey: string): Promise<Lists> {
  const { gqlConsole } = vandrelBridge();
  const [saved, history] = await Promise.all([gqlConsole.listSaved(storageKey), gqlConsole.listHistory(storageKey)]);
  return { saved, history };
}

/** The saved queries and the last runs of a connection, newest first. Without a key they last as long as the page. */
export function useLibrary(storageKey: string | null) {
  const queryClient = useQueryClient();
  const { data: lists = EMPTY } = useQuery({
    queryKey: keyOf(storageKey),
    queryFn: () =>
      load(storageKey!).catch((error) => {
        logFailure('load library')(error);
        throw error;
      }),
    enabled: storageKey !== null,
    ...EACH_VISIT, // a run that ended on another page may be all that is known yet
    ...(storageKey === null && { gcTime: 0 }),
  });

  /** Also of a connection that is not shown any more, or by a page that has been left: the next one has it then. */
  const change = (key: string | null, next: (lists: Lists) => Partial<Lists>) =>
    queryClient.setQueryData(keyOf(key), (now: Lists = EMPTY) => ({ ...now, ...next(now) }));

  /** Shows a change at once, and then what the main process has made of it. */
  const changeAndStore = (
    key: string | null,
    next: (lists: Lists) => Partial<Lists>,
    store: (key: string) => Promise<Partial<Lists>>,
    task: string,
  ) => {
    change(key, next);
    if (key !== null) store(key).then((stored) => change(key, () => stored), logFailure(task));
  };
  const { gqlConsole } = vandrelBridge();

  return {
    ...lists,
    save: (query: SavedGraphQLQuery) =>
      changeAndStore(
        storageKey,
        ({ saved }) => ({ saved: [query, ...saved] }),
        async (key) => ({ saved: await gqlConsole.saveQuery(key, query) }),
        'save query',
      ),
    rename: (id: string, name: string) =>
      changeAndStore(
        storageKey,
        ({ saved }) => ({ saved: saved.map((query) => (query.id === id ? { ...query, name } : query)) }),
        async (key) => ({ saved: await gqlConsole.renameSaved(key, id, name) }),
        'rename query',
      ),
    removeSaved: (id: string) =>
      changeAndStore(
        storageKey,
        ({ saved }) => ({ saved: saved.filter((query) => query.id !== id) }),
        async (key) => ({ saved: await gqlConsole.removeSaved(key, id) }),
        'delete query',
      ),
    /** Given the key that the run began with: by its end another connection may be shown. */
    addRun: (sentTo: string | null, entry: GraphQLHistoryEntry) =>
      changeAndStore(
        sentTo,
        ({ history }) => ({ history: [entry, ...history].slice(0, GQL_HISTORY_CAP) }),
        // Megabytes needn't cross the bridge to be dropped there.
        async (key) => ({ history: await gqlConsole.addHistory(key, storableEntry(entry)) }),
        'persist history',
      ),
    removeRun: (hid: string) =>
      changeAndStore(
        storageKey,
        ({ history }) => ({ history: history.filter((entry) => entry.hid !== hid) }),
        async (key) => ({ history: await gqlConsole.removeHistory(key, hid) }),
        'delete history',
      ),
    clearHistory: () =>
      changeAndStore(
        storageKey,
        () => ({ history: [] }),
        async (key) => {
          await gqlConsole.clearHistory(key);
          return { history: [] }; // again: the answer to an earlier change may have come meanwhile
        },
        'clear history',
      ),
  };
}

const keyOf = (storageKey: string | null) => ['gql-library', storageKey];

const logFailure = (task: string) => (error: unknown) => console.error(`[gql-console] failed to ${task}`, error);
