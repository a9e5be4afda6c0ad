/*
 * Keeps the route in step with the tabs of the workspace. An action changes the workspace first
 * and then navigates: to the entity of the tab now active, or to no id when that tab is of another
 * kind. The actions stay the same object until the tabs, the active one or a function they use
 * changes.
 */
import { useNavigate } from '@tanstack/react-router';
import { useCallback, useMemo } from 'react';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { useExplorationWorkspace } from './ExplorationWorkspaceProvider.tsx';

/** Leads to an entity of the workspace, or to whatever tab is active there. */
export function useShowInRoute() {
  const navigate = useNavigate();
  return useCallback(
    (entityId?: string | null, { replace = false } = {}) =>
      void navigate({ to: '/exploration', search: entityId ? { id: entityId } : {}, replace }),
    [navigate],
  );
}

/** What the tab strip does; the route follows the tab. */
export function useTabActions() {
  const showInRoute = useShowInRoute();
  const workspace = useExplorationWorkspace();
  const { tabs, activeTabId, activateTab, closeTabById, confirmCloseTab } = workspace;
  return useMemo(
    () => ({
      activate(tab: WorkspaceTab) {
        activateTab(tab.id);
        showInRoute(tab.kind === 'entity' ? tab.entityId : null);
      },
      async close(tab: WorkspaceTab) {
        if (!(await confirmCloseTab(tab.id))) return;
        const activeId = closeTabById(tab.id);
        // Closing a tab in the background leaves the route alone.
        if (tab.id !== activeTabId) return;
        // The list from before the closing still serves to look up the successor; without one, the
        // route loses its id.
        const active = tabs.find(({ id }) => id === activeId);
        showInRoute(active?.kind === 'entity' ? active.entityId : null);
      },
    }),
    [tabs, activeTabId, activateTab, closeTabById, confirmCloseTab, showInRoute],
  );
}
