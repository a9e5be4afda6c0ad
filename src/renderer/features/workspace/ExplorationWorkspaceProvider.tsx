/*
 * Holds the open tabs of the exploration page and hands them out through two contexts. One carries
 * just the operations, which are made once and stay the same object; the other adds the tabs and
 * what is derived from them, and changes with the state. Operations change the saved workspace,
 * its new state comes back through useSavedWorkspace, and the derived values are then worked out
 * again.
 */
import { type ReactNode, useMemo, useRef, useState } from 'react';
import type { WorkspaceState } from '../../../shared/ipc-contracts/workspace.ts';
import {
  type ActiveConnection,
  useActiveConnection,
  useConnectionStorageKey,
} from '../../connection/active-connection.ts';
import { createRequiredContext } from '../../lib/required-context.ts';
import { closeGuards } from './close-guards.ts';
import { tabChanges } from './tab-changes.ts';
import { tabOpeners } from './tab-kinds.ts';
import { trackedWorkspace } from './tracked-workspace.ts';
import { type SavedWorkspace, useSavedWorkspace } from './use-saved-workspace.ts';
import type { EntityMeta } from './workspace-state.ts';

/** The operations read the newest state and connection, so that several in one turn build on each other. */
function workspaceOperations(saved: SavedWorkspace, connection: { readonly current: ActiveConnection }) {
  // Openers and changes share this one tracked workspace, so what one of them does is seen by the
  // other.
  const workspace = trackedWorkspace(saved);
  return { ...tabOpeners(workspace, connection), ...tabChanges(workspace), ...closeGuards() };
}

function derivedValues({ tabs, activeTabId }: WorkspaceState) {
  const entityTabs = tabs.filter((tab) => tab.kind === 'entity');
  // An active id that belongs to no open tab gives null, and so does activeId when the active tab
  // is not an entity.
  const activeTab = tabs.find(({ id }) => id === activeTabId) ?? null;
  return {
    tabs,
    activeTabId,
    activeTab,
    activeId: activeTab?.kind === 'entity' ? activeTab.entityId : null,
    openIds: entityTabs.map(({ entityId }) => entityId),
    meta: new Map(
      entityTabs.map(({ entityId, name, useCaseId: type, recordCount }): [string, EntityMeta] => [
        entityId,
        { name, type, recordCount },
      ]),
    ),
  };
}

/**
 * Taken from the function itself, so an operation that is added there reaches both contexts
 * without a change here.
 */
export type WorkspaceOperations = ReturnType<typeof workspaceOperations>;
type ExplorationWorkspace = ReturnType<typeof derivedValues> &
  Pick<ReturnType<typeof useSavedWorkspace>, 'isLoaded'> &
  WorkspaceOperations;

const [OperationsProvider, useWorkspaceOperations] = createRequiredContext<WorkspaceOperations>(
  'useWorkspaceOperations',
  'ExplorationWorkspaceProvider',
);
const [WorkspaceContextProvider, useExplorationWorkspace] = createRequiredContext<ExplorationWorkspace>(
  'useExplorationWorkspace',
  'ExplorationWorkspaceProvider',
);

/** `useWorkspaceOperations` is for what only acts: it isn't drawn again whenever a tab changes. */
export { useExplorationWorkspace, useWorkspaceOperations };

/** The tabs of the exploration page, kept for each connection. */
export function ExplorationWorkspaceProvider({ children }: { children: ReactNode }) {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const { state, isLoaded, workspace } = useSavedWorkspace(storageKey);
  const newestConnection = useRef(connection);
  // Renewed on every render. The operations are made in the first one and would otherwise keep the
  // connection of that time.
  newestConnection.current = connection;
  // The initializer runs for the first render only, so the operations keep the `workspace` they
  // got then. Making them anew would redraw whatever uses useWorkspaceOperations.
  const [operations] = useState(() => workspaceOperations(workspace, newestConnection));

  // The operations are spread last and would win over a derived value of the same name. The memo
  // keeps the value the same when the provider is drawn again without a change of state.
  const value = useMemo(() => ({ ...derivedValues(state), isLoaded, ...operations }), [state, isLoaded, operations]);
  return (
    <OperationsProvider value={operations}>
      <WorkspaceContextProvider value={value}>{children}</WorkspaceContextProvider>
    </OperationsProvider>
  );
}
