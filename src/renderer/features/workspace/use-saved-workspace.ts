import { useEffect, useState } from 'react';
import type { WorkspaceState, WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { isTabAtWork } from './tabs-at-work.ts';
import { EMPTY_WORKSPACE } from './workspace-state.ts';

const SAVE_DEBOUNCE_MS = 250;

const MAX_TAB_ID_LENGTH = 200;
const MAX_STORED_LENGTH = new Map(
  Object.entries({ name: 200, leftName: 200, rightName: 200, label: 200, fileName: 400, query: 1000 }),
);

/**
 * With its texts cut to what can be stored: one that is too long would lose the whole workspace. So would the id of a
 * tab, which can't be cut; an address may ask for an entity of any id.
 */
function storable({ tabs, activeTabId }: WorkspaceState): WorkspaceState {
  const cut = ([field, value]: [string, unknown]) => [
    field,
    typeof value === 'string' ? value.slice(0, MAX_STORED_LENGTH.get(field)) : value,
  ];
  const kept = tabs.filter(({ id }) => id.length <= MAX_TAB_ID_LENGTH);
  return { tabs: kept.map((tab) => Object.fromEntries(Object.entries(tab).map(cut)) as WorkspaceTab), activeTabId };
}

/** The state lives here, not in React: operations build on the newest one, also between two renders. */
function savedWorkspace(show: (shown: ShownWorkspace) => void) {
  let state = EMPTY_WORKSPACE;
  let currentKey: string | null = null;
  /** Whose workspace this is. Null while it is loaded and when nothing is connected: the tabs live in memory only. */
  let loadedKey: string | null = null;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;
  /** Some tabs aren't stored. Who comes back to a profile still has to learn what became of the jobs in them. */
  const left = new Map<string, WorkspaceState>();

  const withTabsAtWork = (stored: WorkspaceState, storageKey: string): WorkspaceState => {
    const { tabs, activeTabId } = left.get(storageKey) ?? EMPTY_WORKSPACE;
    const isStored = new Set(stored.tabs.map(({ id }) => id));
    const atWork = tabs.filter(({ id }) => !isStored.has(id) && isTabAtWork(id));
    const shown = atWork.find(({ id }) => id === activeTabId) ?? (stored.activeTabId === null ? atWork[0] : undefined);
    return { tabs: [...stored.tabs, ...atWork], activeTabId: shown?.id ?? stored.activeTabId };
  };
  const replace = (next: WorkspaceState) => {
    state = next;
    show({ storageKey: currentKey, state, isLoaded: loadedKey === currentKey });
  };
  const save = () => {
    clearTimeout(saveTimer);
    saveTimer = undefined;
    if (loadedKey === null) return;
    vandrelBridge()
      .workspaces.set(loadedKey, storable(state))
      .catch((error) => console.error('[workspace] failed to save state', error));
  };
  const change = (next: WorkspaceState) => {
    replace(next);
    clearTimeout(saveTimer);
    if (loadedKey !== null) saveTimer = setTimeout(save, SAVE_DEBOUNCE_MS);
  };

  return {
    get state() {
      return state;
    },
    change,
    /** Whether the tab stays behind with another connection, where its job goes on. */
    isTabLeft: (tabId: string): boolean => [...left.values()].some(({ tabs }) => tabs.some(({ id }) => id === tabId)),
    /** Gives the way to leave this connection. */
    load(storageKey: string | null): () => void {
      let isCurrent = true;
      currentKey = storageKey;
      replace(EMPTY_WORKSPACE);
      if (storageKey !== null) {
        vandrelBridge()
          .workspaces.get(storageKey)
          .then(
            (stored) => {
              if (!isCurrent) return;
              loadedKey = storageKey;
              const found = withTabsAtWork(stored ?? EMPTY_WORKSPACE, storageKey);
              left.delete(storageKey);
              change(found);
            },
            (error) => {
              console.error('[workspace] failed to load state', error);
              if (!isCurrent) return;
              loadedKey = storageKey; // unsaved: the stored tabs may be there the next time
              replace(state);
            },
          );
      }
      return () => {
        isCurrent = false;
        if (saveTimer !== undefined) save();
        if (loadedKey !== null) left.set(loadedKey, state);
        loadedKey = null;
      };
    },
  };
}

export type SavedWorkspace = Pick<ReturnType<typeof savedWorkspace>, 'state' | 'change' | 'isTabLeft'>;

interface ShownWorkspace {
  storageKey: string | null;
  state: WorkspaceState;
  /** The stored tabs are there. They take the place of what was opened before. */
  isLoaded: boolean;
}

/** The workspace of the connection: loaded when it becomes current, saved after each change. */
export function useSavedWorkspace(
  storageKey: string | null,
): Omit<ShownWorkspace, 'storageKey'> & { workspace: SavedWorkspace } {
  const nothingYet = { storageKey, state: EMPTY_WORKSPACE, isLoaded: storageKey === null };
  const [shown, show] = useState<ShownWorkspace>(nothingYet);
  const [workspace] = useState(() => savedWorkspace(show));
  useEffect(() => workspace.load(storageKey), [workspace, storageKey]);
  // For one render more, the tabs of the connection before would ask this one for what was searched for there.
  const { state, isLoaded } = shown.storageKey === storageKey ? shown : nothingYet;
  return { state, isLoaded, workspace };
}
