/*
 * Builds the functions that open tabs, for a given workspace and connection. Each puts a tab
 * together and passes it through one of three helpers: open for a tab with its own id, openOne for
 * a kind that is open once, openSeveral for entities. The helpers store the next state in the
 * workspace and hand isTabAtWork on to the functions that work it out. State and connection are
 * read at the time of the call, so a later call builds on what an earlier one stored.
 */
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import type { ActiveConnection } from '../../../lib/active-connection.ts';
import { track } from '../../../lib/track.ts';
import { isTabAtWork } from './tabs-at-work.ts';
import type { SavedWorkspace } from './use-saved-workspace.ts';
import { activate, compareTabId, openEntities, openSingleton, openTab, randomId } from './workspace-state.ts';

type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;
type SearchTab = TabOf<'batch-search'>;

/**
 * What a batch search tab needs to know of a screening list; the action is required here though it
 * is optional on the tab.
 */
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
  // Undefined for a connection that isn't local, as only a local one has a profile here.
  const activeUseCase = (): UseCaseId | undefined =>
    connection.current.kind === 'local' ? connection.current.profile.useCaseId : undefined;
  // Meant to be spread: without a use case the tab gets no such key, rather than an undefined one.
  const ownUseCase = () => {
    const useCaseId = activeUseCase();
    return useCaseId && { useCaseId };
  };
  const open = (tab: WorkspaceTab): string => {
    workspace.change(openTab(workspace.state, tab, isTabAtWork));
    return tab.id;
  };
  const openOne = (tab: WorkspaceTab): string => {
    workspace.change(openSingleton(workspace.state, tab, isTabAtWork));
    // Looked up after the change, since a tab of this kind that was open before has another id
    // than the one passed in. It is '' when no tab is active.
    return workspace.state.activeTabId ?? '';
  };

  const openSeveral = (entityIds: readonly string[], source?: string) => {
    // An id given twice is tracked once, and none is tracked without a source.
    if (source) for (const _id of new Set(entityIds)) track('Entity Opened', { source });
    const options = { useCaseId: activeUseCase(), now: Date.now(), isAtWork: isTabAtWork };
    workspace.change(openEntities(workspace.state, entityIds, options));
  };
  // Falls back to 'person' where no local profile gives a use case.
  const openDataTab = (preview?: boolean) =>
    openOne({
      id: `data:${randomId()}`,
      kind: 'data',
      openedAt: Date.now(),
      useCaseId: activeUseCase() ?? 'person',
      ...asPreview(preview),
    });
  // Needs a connected external instance; otherwise it gives '' and leaves the tabs as they are.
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
    // Goes the way of several entities with a list of one, so both are tracked and opened alike.
    openEntity: (entityId: string, source?: string) => openSeveral([entityId], source),
    openEntities: openSeveral,
    openCompareTab: (leftId: string, rightId: string, names: { leftName?: string; rightName?: string } = {}) => {
      // Two different entities are needed: a missing id, or the same one twice, gives '' and opens
      // nothing.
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
    // An empty query or label is dropped, whereas params are kept whenever they are given, even
    // without entries.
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
    /** One that follows another tab is shown at once only where that one is: nobody is torn from other work. */
    openBatchTab: (
      batchId: string,
      options: { useCaseId?: UseCaseId; fileName?: string; follows?: string | undefined } = {},
    ) => {
      // Has to be read before open, which makes the new tab the active one.
      const shownId = workspace.state.activeTabId;
      const tabId = open({
        id: `batch:${batchId}`,
        kind: 'batch',
        openedAt: Date.now(),
        batchId,
        useCaseId: options.useCaseId ?? activeUseCase() ?? 'person',
        ...(options.fileName !== undefined && { fileName: options.fileName }),
      });
      // With follows 'import:a' while 'explore:b' is shown, the batch tab is opened and
      // 'explore:b' is made active again. If 'import:a' itself is shown, or follows is left out,
      // the batch tab stays in front.
      if (options.follows && shownId && options.follows !== shownId) {
        workspace.change(activate(workspace.state, shownId));
      }
      // The batch tab's own id, even where the earlier tab is active again.
      return tabId;
    },
    openDataTab,
    openExternalDatasetsTab,
    /** The datasets of whatever is connected. */
    openDatasetsTab: (preview?: boolean) =>
      connection.current.kind === 'external' ? openExternalDatasetsTab(preview) : openDataTab(preview),

    // The kind separates this tab from a batch search, whose id begins with 'screening:' too.
    openScreeningTab: () => openOne({ id: `screening:${randomId()}`, kind: 'screening', openedAt: Date.now() }),
    // A filePath is needed for autoRun to have an effect. With a list, its name becomes the tab's
    // fileName, and changesOnly is passed on even when it is false.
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
    // Without a local connection this tab has no use case at all, unlike the data tab.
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
