/*
 * Turns what older versions stored into today's shapes, without reading or writing the settings
 * itself. The normalize functions take unknown input and give an empty result for what is neither
 * a list nor an object. The migrate functions give a workspace, one from a workspace that may hold
 * search tabs, the other from the remembered open entities.
 */
import type { RecentEntityEntry } from '../../shared/ipc-contracts/recents.ts';
import type { GoldenFieldSelection } from '../../shared/ipc-contracts/self-run-profiles.ts';
import type { OpenEntitiesState, WorkspaceState, WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { isObject } from '../../shared/is-object.ts';

/** Older versions stored the list of hidden fields alone. */
export function normalizeGoldenSelection(stored: unknown): GoldenFieldSelection {
  if (Array.isArray(stored)) return { hidden: stored.filter((field) => typeof field === 'string') };
  return isObject(stored) ? stored : {};
}

/** Older versions remembered one entity for each connection. */
export function normalizeRecentList(stored: unknown): RecentEntityEntry[] {
  if (Array.isArray(stored)) return stored;
  return isObject(stored) && 'entityId' in stored ? [stored as RecentEntityEntry] : [];
}

/** The search tabs of older versions, which explore tabs replaced. */
interface SearchTab {
  kind: 'search' | 'external-search';
  id: string;
  openedAt: number;
  useCaseId?: 'person' | 'company';
  label?: string;
  params?: Record<string, unknown> | null;
}

const isSearchTab = (tab: WorkspaceTab | SearchTab): tab is SearchTab =>
  tab.kind === 'search' || tab.kind === 'external-search';

/**
 * Keeps what follows the first colon: "search:7" becomes "explore:7". Without a colon indexOf
 * gives -1, and the whole id is kept.
 */
const exploreTabId = (searchTabId: string) => `explore:${searchTabId.slice(searchTabId.indexOf(':') + 1)}`;

export function migrateLookupTabs(workspace: WorkspaceState): WorkspaceState {
  const stored: (WorkspaceTab | SearchTab)[] = workspace.tabs;
  if (!stored.some(isSearchTab)) return workspace;
  const tabs = stored.flatMap((tab): WorkspaceTab[] => {
    if (!isSearchTab(tab)) return [tab];
    // Without params there is no search to carry over, so the tab is dropped.
    if (!tab.params) return [];
    return [
      {
        id: exploreTabId(tab.id),
        kind: 'explore',
        openedAt: tab.openedAt,
        ...(tab.useCaseId && { useCaseId: tab.useCaseId }),
        ...(tab.label && { label: tab.label }),
        params: tab.params,
      },
    ];
  });
  // Looked up among the stored tabs, as the new ones no longer have the old id. If the active tab
  // was "search:7" and had no params, "explore:7" isn't among the new tabs, and the first of them
  // becomes active.
  const active = stored.find((tab) => tab.id === workspace.activeTabId);
  const activeTabId = active && isSearchTab(active) ? exploreTabId(active.id) : workspace.activeTabId;
  return { tabs, activeTabId: remainingActiveTab(tabs, activeTabId) };
}

/** The tab that was active, or the first one when it is gone. */
export function remainingActiveTab(tabs: readonly WorkspaceTab[], activeTabId: string | null): string | null {
  // An id of null matches no tab, so the first tab becomes active then, too; an empty list gives
  // null.
  return tabs.some(({ id }) => id === activeTabId) ? activeTabId : (tabs[0]?.id ?? null);
}

/** Before workspaces, only open entities were remembered. */
export function migrateOpenEntitiesToWorkspace(state: OpenEntitiesState, now: number): WorkspaceState {
  return {
    tabs: state.openIds.map((entityId, index) => {
      // Ids are data: one such as "constructor" must not find an inherited member.
      const meta = Object.hasOwn(state.meta, entityId) ? state.meta[entityId] : undefined;
      return {
        id: `entity:${entityId}`,
        kind: 'entity',
        // Tabs are sorted by time in places: one millisecond each keeps their order.
        openedAt: now + index,
        entityId,
        useCaseId: meta?.type ?? 'person',
        ...(meta?.name !== undefined && { name: meta.name }),
        ...(meta?.recordCount !== undefined && { recordCount: meta.recordCount }),
      };
    }),
    activeTabId: state.activeId === null ? null : `entity:${state.activeId}`,
  };
}
