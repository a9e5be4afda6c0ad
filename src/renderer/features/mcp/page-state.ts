/*
 * Describes the window to agents as plain objects: the connection, the workspace tabs, and the
 * current page with its parameters. The path decides first, and on /exploration the kind of the
 * active tab decides which controllers are asked. Those controllers are shared state that the
 * views report to, looked up by table type, entity or pair. What they have no answer for becomes
 * undefined, and known() strips it at the end, so a missing member means that nothing was
 * reported.
 */
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { externalTags, LOCAL_TAGS } from '../../../shared/profile-tags.ts';
import type { ActiveConnection } from '../../connection/active-connection.ts';
import { derivePageName } from '../../lib/page-name.ts';
import { overlapModeController, vennDatasetsController } from '../../lib/steering/overlap-controllers.ts';
import {
  columnsReport,
  filterKey,
  tableFilterController,
  tableSortController,
} from '../../lib/steering/table-controllers.ts';
import { getActiveReviewState } from '../../review/decisions/controller.ts';
import { getActiveEntityAttributes, getActiveEntityDiagramMode } from '../diagrams/EntityDiagrams/controllers.ts';
import { getActiveFingerprintAxes } from '../diagrams/FingerprintRadar/axes-controller.ts';
import { getActiveCompareMode } from '../exploration/Compare/mode-controller.ts';
import { getActiveGqlConsole } from '../graphql-console/controller.ts';
import type { TabOf } from '../workspace/kinds/tab-kind.ts';
import { compareKey } from '../workspace/workspace-state.ts';

// What agents read of the window. They ask for pages in the same words, so what they set they can read back.

/** What is connected. */
export function summarizeProfile(connection: ActiveConnection) {
  // Each case gives the same five members, so a reader needn't know the kind of connection.
  switch (connection.kind) {
    case 'local': {
      const { profile, runtime, ready } = connection;
      return { profileId: profile.id, name: profile.name, tags: LOCAL_TAGS, status: runtime.status, ready };
    }
    case 'external': {
      const { instance, status, ready } = connection;
      // The instance can be missing, which gives null for id and name. 'connecting' is told as
      // 'starting'; other states pass unchanged.
      return {
        profileId: instance?.instanceId ?? null,
        name: instance?.name ?? null,
        tags: externalTags(instance),
        status: status === 'connecting' ? 'starting' : status,
        ready,
      };
    }
    default:
      return { profileId: null, name: null, tags: [], status: 'idle', ready: false };
  }
}

export function summarizeTab(tab: WorkspaceTab): object {
  // The details are spread last and must not reuse id or kind, or they would replace the tab's
  // own.
  return known({ id: tab.id, kind: tab.kind, ...detailsOf(tab) });
}

function detailsOf(tab: WorkspaceTab): object {
  switch (tab.kind) {
    case 'entity':
      return { entityId: tab.entityId, name: tab.name };
    case 'explore':
      // Null params turn into undefined, so that known() drops them.
      return { label: tab.label, params: tab.params ?? undefined, query: tab.query };
    case 'batch':
      return { batchId: tab.batchId, fileName: tab.fileName };
    case 'external-datasets':
      return { profileId: tab.instanceId };
    case 'compare': {
      const { leftId, rightId, leftName, rightName } = tab;
      // The left side gets the plain names entityId and name, the right side those with
      // compareWith, as in the parameters of the compare page.
      return { entityId: leftId, compareWithEntityId: rightId, name: leftName, compareWithName: rightName };
    }
    default:
      return {};
  }
}

/** What is shown, as it would be asked for. Views that aren't there yet have told nothing of themselves. */
export function derivePage(path: string, activeTab: WorkspaceTab | null): { page: string; params: object } {
  return { page: derivePageName(path, activeTab), params: known(paramsOf(path, activeTab)) };
}

function paramsOf(path: string, activeTab: WorkspaceTab | null): object {
  // The id is decoded because the path holds it escaped: '/profiles/a%2Fb/edit' gives 'a/b'.
  const profileId = /^\/profiles\/(.+)\/edit$/.exec(path)?.[1];
  if (profileId) return { profileId: decodeURIComponent(profileId) };
  if (path === '/graphql-console') return getActiveGqlConsole() ?? {};
  // Tabs count only on /exploration: elsewhere the active tab isn't what is shown.
  if (path !== '/exploration' || !activeTab) return {};
  switch (activeTab.kind) {
    case 'entity':
      return entityParams(activeTab);
    case 'batch':
      return { batchId: activeTab.batchId, ...tableParams('record', 'batch-history-records', activeTab.batchId) };
    case 'data':
      return datasetsParams('datasets-matched-entities');
    case 'external-datasets':
      return datasetsParams('external-datasets-entities');
    case 'explore':
      return searchParams(activeTab);
    case 'compare': {
      const { leftId, rightId } = activeTab;
      // The mode and the table are both kept under the pair's key, the same that a preset for this
      // page uses.
      const key = compareKey(leftId, rightId);
      const diagramMode = getActiveCompareMode(key);
      return {
        entityId: leftId,
        compareWithEntityId: rightId,
        diagramMode: diagramMode ?? undefined,
        ...tableParams('record', 'compare-records', key),
      };
    }
    case 'review':
      return getActiveReviewState() ?? {};
    default:
      return {};
  }
}

function entityParams({ entityId }: TabOf<'entity'>): object {
  // Null from a controller is turned into undefined, since known() would let null through. The two
  // tables share the entity's id as scope but differ in type, so their filters stay apart.
  return {
    entityId,
    diagramMode: getActiveEntityDiagramMode(entityId) ?? undefined,
    ...tableParams('record', 'exploration-records', entityId),
    ...tableParams('related', 'related-entities', entityId),
    ...getActiveEntityAttributes(entityId),
    fingerprintAxes: getActiveFingerprintAxes(entityId) ?? undefined,
  };
}

function datasetsParams(tableType: string): object {
  return {
    diagramMode: overlapModeController.getActive() ?? undefined,
    ...tableParams('entities', tableType),
    vennDatasets: vennDatasetsController.getActive() ?? undefined,
  };
}

function searchParams({ params, query }: TabOf<'explore'>): object {
  // A search tab with neither params nor query gives nothing at all. Empty params with an empty
  // query still give searched: false, while empty params with the query 'x' give true.
  if (!params && !query) return {};
  return {
    searchParams: params ?? {},
    query: query || undefined,
    searched: Object.keys(params ?? {}).length > 0 || Boolean(query),
    ...tableParams('result', 'search-results'),
  };
}

/** The columns, filter and order of a table, under the names that a page has for them, such as "recordColumns". */
function tableParams(name: 'record' | 'related' | 'entities' | 'result', tableType: string, scopeId?: string): object {
  // Filter and order are looked up by type and scope, columns by type alone, in step with how they
  // are requested.
  const key = filterKey(tableType, scopeId);
  return {
    [`${name}Columns`]: visibleColumns(tableType),
    [`${name}Filter`]: tableFilterController.getActive(key) ?? undefined,
    [`${name}Sort`]: tableSortController.getActive(key) ?? undefined,
  };
}

function visibleColumns(tableType: string): string[] | undefined {
  const columns = columnsReport.getActive(tableType);
  // Available [a, b, c] with b hidden gives [a, c], in the order of the available ones. Before the
  // table has reported, the result is undefined rather than an empty list.
  return columns?.available.filter((column) => !columns.hidden.includes(column));
}

/** Without what nobody has told. */
function known(members: object): object {
  // Looks at the top level only. Null, false and empty strings stay, as they are answers too.
  return Object.fromEntries(Object.entries(members).filter(([, value]) => value !== undefined));
}
