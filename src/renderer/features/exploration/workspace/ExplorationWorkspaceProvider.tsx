import { type ReactNode, useMemo, useRef, useState } from 'react';
import type { EntityRewrite } from '../../../../shared/ipc-contracts/entity-events.ts';
import type { WorkspaceState, WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import { type ActiveConnection, useActiveConnection, useConnectionStorageKey } from '../../../lib/active-connection.ts';
import { createRequiredContext } from '../../../lib/required-context.ts';
import { track } from '../../../lib/track.ts';
import { useSavedWorkspace } from './use-saved-workspace.ts';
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

type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;
type SearchTab = TabOf<'batch-search'>;

interface ScreeningListTarget {
  id: string;
  action: NonNullable<SearchTab['listAction']>;
  name: string;
  diagram?: SearchTab['listDiagram'];
  changesOnly?: boolean;
}

/** Answers, perhaps after asking the user, whether a tab may close. */
type CloseGuard = () => boolean | Promise<boolean>;

/** The texts of a tab are cut to what can be stored: one that is too long would lose the whole workspace. */
const cut = (text: string | undefined, length: number) => text?.slice(0, length);

function trackTabs(before: WorkspaceState, after: WorkspaceState): void {
  const kinds = (state: WorkspaceState) => new Map(state.tabs.map(({ id, kind }) => [id, kind]));
  const [old, now] = [kinds(before), kinds(after)];
  for (const [id, kind] of now) if (!old.has(id)) track('Tab Opened', { kind });
  for (const [id, kind] of old) if (!now.has(id)) track('Tab Closed', { kind });
}

/** The operations read the newest state and connection, so that several in one turn build on each other. */
function workspaceOperations(
  current: { state: WorkspaceState; connection: ActiveConnection },
  setState: (state: WorkspaceState) => void,
) {
  const guards = new Map<string, CloseGuard>();
  const change = (next: WorkspaceState) => {
    if (next === current.state) return;
    trackTabs(current.state, next);
    current.state = next;
    setState(next);
  };
  const activeUseCase = (): UseCaseId | undefined =>
    current.connection.kind === 'local' ? current.connection.profile.useCaseId : undefined;
  const ownUseCase = () => {
    const useCaseId = activeUseCase();
    return useCaseId && { useCaseId };
  };
  const open = (tab: WorkspaceTab): string => {
    change(openTab(current.state, tab));
    return tab.id;
  };
  const openOne = (tab: WorkspaceTab): string => {
    change(openSingleton(current.state, tab));
    return current.state.activeTabId ?? '';
  };
  const asPreview = (preview?: boolean) => preview && { preview: true };

  const openSeveral = (entityIds: readonly string[], source?: string) => {
    if (source) for (const _id of new Set(entityIds)) track('Entity Opened', { source });
    change(openEntities(current.state, entityIds, { useCaseId: activeUseCase(), now: Date.now() }));
  };
  const closeTabById = (tabId: string): string | null => {
    change(closeTab(current.state, tabId));
    return current.state.activeTabId;
  };

  return {
    openEntity: (entityId: string, source?: string) => openSeveral([entityId], source),
    openEntities: openSeveral,
    openBatchTab: (batchId: string, options: { useCaseId?: UseCaseId; fileName?: string } = {}) =>
      open({
        id: `batch:${batchId}`,
        kind: 'batch',
        openedAt: Date.now(),
        batchId,
        useCaseId: options.useCaseId ?? activeUseCase() ?? 'person',
        ...(options.fileName !== undefined && { fileName: cut(options.fileName, 400) }),
      }),
    openBatchImportTab: (preview?: boolean) =>
      open({
        id: `import:${randomId()}`,
        kind: 'batch-import',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(preview),
      }),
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
          fileName: cut(list.name, 400),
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
        ...(options.query && { query: cut(options.query, 1000) }),
        ...(options.label && { label: cut(options.label, 200) }),
      }),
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
    openExternalDatasetsTab: (preview?: boolean) => {
      const { connection } = current;
      if (connection.kind !== 'external' || !connection.instance) return '';
      return openOne({
        id: `external-datasets:${randomId()}`,
        kind: 'external-datasets',
        openedAt: Date.now(),
        instanceId: connection.instance.instanceId,
        ...asPreview(preview),
      });
    },
    openCompareTab: (leftId: string, rightId: string, names: { leftName?: string; rightName?: string } = {}) => {
      if (leftId === '' || rightId === '' || leftId === rightId) return '';
      return open({
        id: compareTabId(leftId, rightId),
        kind: 'compare',
        openedAt: Date.now(),
        leftId,
        rightId,
        ...ownUseCase(),
        ...(names.leftName !== undefined && { leftName: cut(names.leftName, 200) }),
        ...(names.rightName !== undefined && { rightName: cut(names.rightName, 200) }),
      });
    },

    updateTab: (tabId: string, patch: TabPatch) => change(updateTab(current.state, tabId, patch)),
    setEntityMeta: (entityId: string, meta: EntityMeta) =>
      change(setEntityMeta(current.state, entityId, { ...meta, name: cut(meta.name, 200) })),
    activateTab: (tabId: string) => change(activate(current.state, tabId)),
    activateEntity: (entityId: string) => change(activate(current.state, entityTabId(entityId))),
    /** Gives the tab that is active afterwards. */
    closeTabById,
    closeEntity(entityId: string): string | null {
      const activeId = closeTabById(entityTabId(entityId));
      const active = current.state.tabs.find(({ id }) => id === activeId);
      return active?.kind === 'entity' ? active.entityId : null;
    },
    registerCloseGuard(tabId: string, guard: CloseGuard): () => void {
      guards.set(tabId, guard);
      return () => {
        if (guards.get(tabId) === guard) guards.delete(tabId);
      };
    },
    confirmCloseTab: async (tabId: string) => (await guards.get(tabId)?.()) ?? true,
    applyEntityRewrites: (rewrites: readonly EntityRewrite[]) => change(applyEntityRewrites(current.state, rewrites)),
  };
}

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
  const { state, setState } = useSavedWorkspace(storageKey);
  const current = useRef({ state, connection });
  current.current.state = state;
  current.current.connection = connection;
  const [operations] = useState(() => workspaceOperations(current.current, setState));

  const value = useMemo(() => ({ ...derivedValues(state), ...operations }), [state, operations]);
  return <WorkspaceContextProvider value={value}>{children}</WorkspaceContextProvider>;
}
