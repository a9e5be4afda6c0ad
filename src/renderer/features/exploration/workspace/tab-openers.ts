import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import type { ActiveConnection } from '../../../lib/active-connection.ts';
import { track } from '../../../lib/track.ts';
import type { SavedWorkspace } from './use-saved-workspace.ts';
import { compareTabId, openEntities, openSingleton, openTab, randomId } from './workspace-state.ts';

type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;
type SearchTab = TabOf<'batch-search'>;

export interface ScreeningListTarget {
  id: string;
  action: NonNullable<SearchTab['listAction']>;
  name: string;
  diagram?: SearchTab['listDiagram'];
  changesOnly?: boolean;
}

const asPreview = (preview?: boolean) => preview && { preview: true };

/** What opens each kind of tab. All but the ones for entities give the id of the tab that is active then. */
export function tabOpeners(workspace: SavedWorkspace, connection: { readonly current: ActiveConnection }) {
  const activeUseCase = (): UseCaseId | undefined =>
    connection.current.kind === 'local' ? connection.current.profile.useCaseId : undefined;
  const ownUseCase = () => {
    const useCaseId = activeUseCase();
    return useCaseId && { useCaseId };
  };
  const open = (tab: WorkspaceTab): string => {
    workspace.change(openTab(workspace.state, tab));
    return tab.id;
  };
  const openOne = (tab: WorkspaceTab): string => {
    workspace.change(openSingleton(workspace.state, tab));
    return workspace.state.activeTabId ?? '';
  };

  const openSeveral = (entityIds: readonly string[], source?: string) => {
    if (source) for (const _id of new Set(entityIds)) track('Entity Opened', { source });
    workspace.change(openEntities(workspace.state, entityIds, { useCaseId: activeUseCase(), now: Date.now() }));
  };
  const openDataTab = (preview?: boolean) =>
    openOne({
      id: `data:${randomId()}`,
      kind: 'data',
      openedAt: Date.now(),
      useCaseId: activeUseCase() ?? 'person',
      ...asPreview(preview),
    });
  const openExternalDatasetsTab = (preview?: boolean) => {
    const { current } = connection;
    if (current.kind !== 'external' || !current.instance) return '';
    return openOne({
      id: `external-datasets:${randomId()}`,
      kind: 'external-datasets',
      openedAt: Date.now(),
      instanceId: current.instance.instanceId,
      ...asPreview(preview),
    });
  };

  return {
    openEntity: (entityId: string, source?: string) => openSeveral([entityId], source),
    openEntities: openSeveral,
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

    openBatchImportTab: (preview?: boolean) =>
      open({
        id: `import:${randomId()}`,
        kind: 'batch-import',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(preview),
      }),
    openSampleImportTab: () =>
      openOne({
        id: `sample-import:${randomId()}`,
        kind: 'sample-import',
        openedAt: Date.now(),
        useCaseId: activeUseCase() ?? 'person',
      }),
    openBatchTab: (batchId: string, options: { useCaseId?: UseCaseId; fileName?: string } = {}) =>
      open({
        id: `batch:${batchId}`,
        kind: 'batch',
        openedAt: Date.now(),
        batchId,
        useCaseId: options.useCaseId ?? activeUseCase() ?? 'person',
        ...(options.fileName !== undefined && { fileName: options.fileName }),
      }),
    openDataTab,
    openExternalDatasetsTab,
    /** The datasets of whatever is connected. */
    openDatasetsTab: (preview?: boolean) =>
      connection.current.kind === 'external' ? openExternalDatasetsTab(preview) : openDataTab(preview),

    openScreeningTab: () => openOne({ id: `screening:${randomId()}`, kind: 'screening', openedAt: Date.now() }),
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
    openReviewTab: (preview?: boolean) =>
      openOne({
        id: `review:${randomId()}`,
        kind: 'review',
        openedAt: Date.now(),
        ...ownUseCase(),
        ...asPreview(preview),
      }),
  };
}
