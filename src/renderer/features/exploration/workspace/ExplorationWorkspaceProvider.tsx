/*
 * Holds the tabs of the exploration page in a React context, as values to draw from and operations
 * to change them. An operation takes the newest state, has a function of workspace-state.ts work
 * out the next one, and hands that to change, which tracks tabs that came or went and then stores
 * it. The operations are made once for each mounted provider and read the connection through a
 * ref, while the derived values are worked out anew for each state. Close guards live beside the
 * state, in memory only.
 */
import { type ReactNode, useMemo, useRef, useState } from 'react';
import type { EntityRewrite } from '../../../../shared/ipc-contracts/entity-events.ts';
import type { WorkspaceState, WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import { type ActiveConnection, useActiveConnection, useConnectionStorageKey } from '../../../lib/active-connection.ts';
import { createRequiredContext } from '../../../lib/required-context.ts';
import { track } from '../../../lib/track.ts';
import { type SavedWorkspace, useSavedWorkspace } from './use-saved-workspace.ts';
import {
  activate,
  applyEntityRewrites,
  closeTab,
  compareTabId,
  type EntityMeta,
  entityTabId,
  openEntities,
  openSingleton,
  openTab,
  randomId,
  setEntityMeta,
  type TabPatch,
  updateTab,
} from './workspace-state.ts';

/**
 * Picks the member of the tab union with that kind, so that its fields can be named by type.
 */
type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;
type SearchTab = TabOf<'batch-search'>;

interface ScreeningListTarget {
  id: string;
  action: NonNullable<SearchTab['listAction']>;
  /**
   * Becomes the fileName of the tab.
   */
  name: string;
  diagram?: SearchTab['listDiagram'];
  changesOnly?: boolean;
}

/** Answers, perhaps after asking the user, whether a tab may close. */
type CloseGuard = () => boolean | Promise<boolean>;

/**
 * Compares by id alone: activating or updating a tab tracks nothing, while one that gives way to
 * another counts as a close and an open.
 */
function trackTabs(before: WorkspaceState, after: WorkspaceState): void {
  const kinds = (state: WorkspaceState) => new Map(state.tabs.map(({ id, kind }) => [id, kind]));
  const [old, now] = [kinds(before), kinds(after)];
  for (const [id, kind] of now) if (!old.has(id)) track('Tab Opened', { kind });
  for (const [id, kind] of old) if (!now.has(id)) track('Tab Closed', { kind });
}

/** The operations read the newest state and connection, so that several in one turn build on each other. */
function workspaceOperations(workspace: SavedWorkspace, connection: { readonly current: ActiveConnection }) {
  // At most one guard for each tab id.
  const guards = new Map<string, CloseGuard>();
  const change = (next: WorkspaceState) => {
    // The same object means that nothing changed, so nothing is tracked or stored.
    if (next === workspace.state) return;
    // Has to come before the change, which replaces the state to compare with.
    trackTabs(workspace.state, next);
    workspace.change(next);
  };
  const activeUseCase = (): UseCaseId | undefined =>
    connection.current.kind === 'local' ? connection.current.profile.useCaseId : undefined;
  // Undefined without a local connection; spread into a tab it then adds no key at all.
  const ownUseCase = () => {
    const useCaseId = activeUseCase();
    return useCaseId && { useCaseId };
  };
  // For tabs that may be open several times, or whose id is made from what they show.
  const open = (tab: WorkspaceTab): string => {
    change(openTab(workspace.state, tab));
    return tab.id;
  };
  const openOne = (tab: WorkspaceTab): string => {
    change(openSingleton(workspace.state, tab));
    // Read after the change: a tab that was open already keeps its own id, and the random one of
    // the argument is dropped.
    return workspace.state.activeTabId ?? '';
  };
  // Spreading false or undefined adds nothing, so only a preview carries the key.
  const asPreview = (preview?: boolean) => preview && { preview: true };

  const openSeveral = (entityIds: readonly string[], source?: string) => {
    // Counts each distinct id once, whether or not its tab is open already; without a source
    // nothing is counted.
    if (source) for (const _id of new Set(entityIds)) track('Entity Opened', { source });
    change(openEntities(workspace.state, entityIds, { useCaseId: activeUseCase(), now: Date.now() }));
  };
  const closeTabById = (tabId: string): string | null => {
    change(closeTab(workspace.state, tabId));
    return workspace.state.activeTabId;
  };

  return {
    openEntity: (entityId: string, source?: string) => openSeveral([entityId], source),
    openEntities: openSeveral,
    // The id is made from that of the batch, so opening the same batch again names the same tab.
    // The use case given by the caller wins over that of the local profile, and 'person' is the
    // last resort.
    openBatchTab: (batchId: string, options: { useCaseId?: UseCaseId; fileName?: string } = {}) =>
      open({
        id: `batch:${batchId}`,
        kind: 'batch',
        openedAt: Date.now(),
        batchId,
        useCaseId: options.useCaseId ?? activeUseCase() ?? 'person',
        ...(options.fileName !== undefined && { fileName: options.fileName }),
      }),
    // A random id makes each call a tab of its own.
    openBatchImportTab: (preview?: boolean) =>
      open({
        id: `import:${randomId()}`,
        kind: 'batch-import',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(preview),
      }),
    // autoRun counts only together with a filePath and is dropped without one. changesOnly is
    // compared with undefined, so that an explicit false reaches the tab.
    openBatchSearchTab: (options: { filePath?: string; autoRun?: boolean; list?: ScreeningListTarget } = {}) => {
      const { filePath, autoRun, list } = options;
      return open({
        id: `screening:${randomId()}`,
        kind: 'batch-search',
        openedAt: Date.now(),
        ...(filePath !== undefined && { filePath, ...(autoRun && { autoRun }) }),
        ...(list && {
          listId: list.id,
          listAction: list.action,
          fileName: list.name,
          ...(list.diagram && { listDiagram: list.diagram }),
          ...(list.changesOnly !== undefined && { listChangesOnly: list.changesOnly }),
        }),
      });
    },
    openSampleImportTab: () =>
      openOne({
        id: `sample-import:${randomId()}`,
        kind: 'sample-import',
        openedAt: Date.now(),
        useCaseId: activeUseCase() ?? 'person',
      }),
    // Empty params are kept, but an empty query or label is left out.
    openExploreTab: (
      options: { preview?: boolean; params?: TabOf<'explore'>['params']; query?: string; label?: string } = {},
    ) =>
      open({
        id: `explore:${randomId()}`,
        kind: 'explore',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(options.preview),
        ...(options.params !== undefined && { params: options.params }),
        ...(options.query && { query: options.query }),
        ...(options.label && { label: options.label }),
      }),
    // Shares its id prefix with the batch search tabs: tell them apart by kind, not by id.
    openScreeningTab: () => openOne({ id: `screening:${randomId()}`, kind: 'screening', openedAt: Date.now() }),
    openDataTab: (preview?: boolean) =>
      openOne({
        id: `data:${randomId()}`,
        kind: 'data',
        openedAt: Date.now(),
        useCaseId: activeUseCase() ?? 'person',
        ...asPreview(preview),
      }),
    openReviewTab: (preview?: boolean) =>
      openOne({
        id: `review:${randomId()}`,
        kind: 'review',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(preview),
      }),
    // Gives '' and changes nothing unless an external instance is connected, as the tab needs its
    // instanceId.
    openExternalDatasetsTab: (preview?: boolean) => {
      const { current } = connection;
      if (current.kind !== 'external' || !current.instance) return '';
      return openOne({
        id: `external-datasets:${randomId()}`,
        kind: 'external-datasets',
        openedAt: Date.now(),
        instanceId: current.instance.instanceId,
        ...asPreview(preview),
      });
    },
    // Gives '' and opens nothing for a missing id or for an entity beside itself. Otherwise the
    // tab's id comes from the pair, not from chance.
    openCompareTab: (leftId: string, rightId: string, names: { leftName?: string; rightName?: string } = {}) => {
      if (leftId === '' || rightId === '' || leftId === rightId) return '';
      return open({
        id: compareTabId(leftId, rightId),
        kind: 'compare',
        openedAt: Date.now(),
        leftId,
        rightId,
        ...ownUseCase(),
        ...(names.leftName !== undefined && { leftName: names.leftName }),
        ...(names.rightName !== undefined && { rightName: names.rightName }),
      });
    },

    updateTab: (tabId: string, patch: TabPatch) => change(updateTab(workspace.state, tabId, patch)),
    setEntityMeta: (entityId: string, meta: EntityMeta) => change(setEntityMeta(workspace.state, entityId, meta)),
    activateTab: (tabId: string) => change(activate(workspace.state, tabId)),
    // Takes the entity's id and turns it into that of its tab; activateTab wants the latter.
    activateEntity: (entityId: string) => change(activate(workspace.state, entityTabId(entityId))),
    /** Gives the tab that is active afterwards. */
    closeTabById,
    // Gives the entity shown afterwards, or null if the tab that is active then is of another kind
    // or there is none.
    closeEntity(entityId: string): string | null {
      const activeId = closeTabById(entityTabId(entityId));
      const active = workspace.state.tabs.find(({ id }) => id === activeId);
      return active?.kind === 'entity' ? active.entityId : null;
    },
    registerCloseGuard(tabId: string, guard: CloseGuard): () => void {
      guards.set(tabId, guard);
      return () => {
        // A newer guard may have taken the place by now; the cleanup of the older one must leave
        // it alone.
        if (guards.get(tabId) === guard) guards.delete(tabId);
      };
    },
    // Only asks: the caller closes the tab itself. A tab without a guard may close, and a guard's
    // false stays false, since ?? replaces only null and undefined.
    confirmCloseTab: async (tabId: string) => (await guards.get(tabId)?.()) ?? true,
    applyEntityRewrites: (rewrites: readonly EntityRewrite[]) => change(applyEntityRewrites(workspace.state, rewrites)),
  };
}

/**
 * An activeTabId that names no open tab gives a null activeTab. activeId is null as well while a
 * tab other than an entity's is active, and openIds follows the order of the tabs.
 */
function derivedValues({ tabs, activeTabId }: WorkspaceState) {
  const entityTabs = tabs.filter((tab) => tab.kind === 'entity');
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

type ExplorationWorkspace = ReturnType<typeof derivedValues> & ReturnType<typeof workspaceOperations>;

const [WorkspaceContextProvider, useExplorationWorkspace] = createRequiredContext<ExplorationWorkspace>(
  'useExplorationWorkspace',
  'ExplorationWorkspaceProvider',
);

export { useExplorationWorkspace };

/** The tabs of the exploration page, kept for each connection. */
export function ExplorationWorkspaceProvider({ children }: { children: ReactNode }) {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const { state, workspace } = useSavedWorkspace(storageKey);
  // Renewed at each render, so that operations made at the first one still see the connection of
  // today.
  const newestConnection = useRef(connection);
  newestConnection.current = connection;
  // Made once: the guards survive each render, and the functions keep their identity, so effects
  // that depend on them don't run again. They hold on to the workspace of the first render, which
  // must therefore stay the same object.
  const [operations] = useState(() => workspaceOperations(workspace, newestConnection));

  const value = useMemo(() => ({ ...derivedValues(state), ...operations }), [state, operations]);
  return <WorkspaceContextProvider value={value}>{children}</WorkspaceContextProvider>;
}
