/*
 * Binds the functions of workspace-state to one saved workspace. Each method that changes
 * something computes the next state from the current one and hands it to workspace.change. The
 * state is read anew on each call, so calls in a row build on one another.
 */
import type { EntityRewrite } from '../../../shared/ipc-contracts/entity-events.ts';
import type { SavedWorkspace } from './use-saved-workspace.ts';
import {
  activate,
  applyEntityRewrites,
  closeTab,
  type EntityMeta,
  entityTabId,
  setEntityMeta,
  type TabPatch,
  updateTab,
} from './workspace-state.ts';

/** What happens to tabs that are open. */
export function tabChanges(workspace: SavedWorkspace) {
  const closeTabById = (tabId: string): string | null => {
    workspace.change(closeTab(workspace.state, tabId));
    // Must be read after the change, as closing may make another tab active; null means that none
    // is.
    return workspace.state.activeTabId;
  };
  return {
    isTabOpen: (tabId: string) => workspace.state.tabs.some(({ id }) => id === tabId),
    isTabLeft: workspace.isTabLeft,
    updateTab: (tabId: string, patch: TabPatch) => workspace.change(updateTab(workspace.state, tabId, patch)),
    setEntityMeta: (entityId: string, meta: EntityMeta) =>
      workspace.change(setEntityMeta(workspace.state, entityId, meta)),
    activateTab: (tabId: string) => workspace.change(activate(workspace.state, tabId)),
    // Callers know only the entity's id, so the tab's id is derived from it.
    activateEntity: (entityId: string) => workspace.change(activate(workspace.state, entityTabId(entityId))),
    /** Gives the tab that is active afterwards. */
    closeTabById,
    closeEntity(entityId: string): string | null {
      const activeId = closeTabById(entityTabId(entityId));
      const active = workspace.state.tabs.find(({ id }) => id === activeId);
      // Null also when a tab of another kind has become active, not just when there is none.
      return active?.kind === 'entity' ? active.entityId : null;
    },
    applyEntityRewrites: (rewrites: readonly EntityRewrite[]) =>
      workspace.change(applyEntityRewrites(workspace.state, rewrites)),
  };
}
