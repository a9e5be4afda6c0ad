import {
  type OpenEntitiesState,
  survivesRestart,
  type WorkspaceState,
  workspaceTabSchema,
} from '../../shared/ipc-contracts/workspace.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, withEntry } from './entries.ts';
import { migrateLookupTabs, migrateOpenEntitiesToWorkspace, remainingActiveTab } from './older-shapes.ts';

/** A tab of another version may be one that can't be shown; with it no change of the others could be saved, either. */
function knownTabs(workspace: WorkspaceState): WorkspaceState {
  const tabs = workspace.tabs.filter((tab) => workspaceTabSchema.safeParse(tab).success);
  return { tabs, activeTabId: remainingActiveTab(tabs, workspace.activeTabId) };
}

/** The open tabs of each connection. */
export const workspaceSettings = (store: () => SettingsStore) => ({
  getWorkspace(key: string): WorkspaceState | null {
    const workspace = entryOf(store().get('workspaces'), key);
    if (workspace) return knownTabs(migrateLookupTabs(workspace));
    const openEntities = entryOf(store().get('openEntities'), key);
    return openEntities ? migrateOpenEntitiesToWorkspace(openEntities, Date.now()) : null;
  },
  /** Answers the state as given, although only the tabs that survive a restart are stored. */
  setWorkspace(key: string, state: WorkspaceState): WorkspaceState {
    const tabs = state.tabs.filter(survivesRestart);
    const stored = { tabs, activeTabId: remainingActiveTab(tabs, state.activeTabId) };
    store().set('workspaces', withEntry(store().get('workspaces'), key, stored));
    return state;
  },

  getOpenEntities: (key: string) => entryOf(store().get('openEntities'), key) ?? null,
  setOpenEntities(key: string, state: OpenEntitiesState): OpenEntitiesState {
    store().set('openEntities', withEntry(store().get('openEntities'), key, state));
    return state;
  },
});
