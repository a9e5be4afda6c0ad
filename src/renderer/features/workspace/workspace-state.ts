import type { EntityRewrite } from '../../../shared/ipc-contracts/entity-events.ts';
import type { WorkspaceState, WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';

export const MAX_OPEN_TABS = 10;

export const EMPTY_WORKSPACE: WorkspaceState = { tabs: [], activeTabId: null };

export const entityTabId = (entityId: string) => `entity:${entityId}`;
/** Names a comparison. The order counts: A beside B is another one than B beside A. */
export const compareKey = (leftId: string, rightId: string) => `${leftId}+${rightId}`;
export const compareTabId = (leftId: string, rightId: string) => `compare:${compareKey(leftId, rightId)}`;

/** A tab opened only to look: the next preview takes its place. */
export const isPreviewTab = (tab: WorkspaceTab) => 'preview' in tab && tab.preview === true;

export function activate(state: WorkspaceState, tabId: string | null): WorkspaceState {
  return state.activeTabId === tabId ? state : { ...state, activeTabId: tabId };
}

type IsAtWork = (tabId: string) => boolean;
const nobodyWorks: IsAtWork = () => false;

/** Drops tabs from the front until the rest fits: first those with which nothing is lost, and the spared ones last. */
function withinLimit(
  tabs: readonly WorkspaceTab[],
  spared: ReadonlySet<string | null>,
  isAtWork: IsAtWork,
): WorkspaceTab[] {
  const kept = [...tabs];
  while (kept.length > MAX_OPEN_TABS) {
    const others = kept.filter(({ id }) => !spared.has(id));
    const dropped = others.find(({ id }) => !isAtWork(id)) ?? others[0] ?? kept[0];
    kept.splice(kept.indexOf(dropped!), 1);
  }
  return kept;
}

/** Appends the tab and shows it; one that is open under the same id is shown as it is. */
export function openTab(state: WorkspaceState, tab: WorkspaceTab, isAtWork = nobodyWorks): WorkspaceState {
  if (state.tabs.some(({ id }) => id === tab.id)) return activate(state, tab.id);
  const others = isPreviewTab(tab) ? state.tabs.filter((open) => !isPreviewTab(open)) : state.tabs;
  return { tabs: withinLimit([...others, tab], new Set([tab.id, state.activeTabId]), isAtWork), activeTabId: tab.id };
}

/** For kinds of which one tab is enough. Opened to stay, an open preview becomes a lasting tab; never the reverse. */
export function openSingleton(state: WorkspaceState, tab: WorkspaceTab, isAtWork = nobodyWorks): WorkspaceState {
  const open = state.tabs.find(({ kind }) => kind === tab.kind);
  if (!open) return openTab(state, tab, isAtWork);
  const pinned = isPreviewTab(open) && !isPreviewTab(tab) ? updateTab(state, open.id, { preview: false }) : state;
  return activate(pinned, open.id);
}

export function openEntities(
  state: WorkspaceState,
  entityIds: readonly string[],
  { useCaseId, now, isAtWork = nobodyWorks }: { useCaseId: UseCaseId | undefined; now: number; isAtWork?: IsAtWork },
): WorkspaceState {
  const asked = [...new Set(entityIds)];
  if (!asked[0]) return state;
  const firstTabId = entityTabId(asked[0]);
  const openIds = new Set(state.tabs.map(({ id }) => id));
  const added = asked
    .filter((entityId) => !openIds.has(entityTabId(entityId)))
    .map(
      (entityId): WorkspaceTab => ({
        id: entityTabId(entityId),
        kind: 'entity',
        openedAt: now,
        entityId,
        ...(useCaseId && { useCaseId }),
      }),
    );
  if (added.length === 0) return activate(state, firstTabId);
  const spared = new Set([...asked.map(entityTabId), state.activeTabId]);
  const tabs = withinLimit([...state.tabs, ...added], spared, isAtWork);
  // More entities than tabs fit: the first of them may be gone again.
  const isFirstOpen = tabs.some(({ id }) => id === firstTabId);
  return { tabs, activeTabId: isFirstOpen ? firstTabId : (tabs.at(-1)?.id ?? null) };
}

export type TabPatch = Partial<Omit<WorkspaceTab, 'id' | 'kind'>> & Record<string, unknown>;

export function updateTab(state: WorkspaceState, tabId: string, patch: TabPatch): WorkspaceState {
  if (!state.tabs.some(({ id }) => id === tabId)) return state;
  return { ...state, tabs: state.tabs.map((tab) => (tab.id === tabId ? ({ ...tab, ...patch } as WorkspaceTab) : tab)) };
}

export interface EntityMeta {
  name?: string | undefined;
  type?: UseCaseId | undefined;
  recordCount?: number | undefined;
}

export function setEntityMeta(state: WorkspaceState, entityId: string, meta: EntityMeta): WorkspaceState {
  const tab = state.tabs.find(({ id }) => id === entityTabId(entityId));
  if (tab?.kind !== 'entity') return state;
  const { name = tab.name, type: useCaseId = tab.useCaseId, recordCount = tab.recordCount } = meta;
  if (name === tab.name && useCaseId === tab.useCaseId && recordCount === tab.recordCount) return state;
  return updateTab(state, tab.id, { name, useCaseId, recordCount });
}

/** The neighbour takes over when the active tab closes: the right one, else the left one. */
export function closeTab(state: WorkspaceState, tabId: string): WorkspaceState {
  const at = state.tabs.findIndex(({ id }) => id === tabId);
  if (at < 0) return state;
  const tabs = state.tabs.toSpliced(at, 1);
  return { tabs, activeTabId: state.activeTabId === tabId ? neighbourAt(tabs, at) : state.activeTabId };
}

const neighbourAt = (tabs: readonly WorkspaceTab[], at: number) => (tabs[at] ?? tabs[at - 1])?.id ?? null;

/** Keeps entity tabs on living entities after merges, splits and deletions. */
export function applyEntityRewrites(state: WorkspaceState, rewrites: readonly EntityRewrite[]): WorkspaceState {
  const targets = new Map<string, string | null>();
  for (const { from, to } of rewrites) {
    // What led to these entities before leads on with them: A joined B, and now B joins C.
    for (const [id, target] of targets) if (target !== null && from.includes(target)) targets.set(id, to);
    for (const id of from) targets.set(id, to);
  }
  const rewritten = state.tabs.map((tab): WorkspaceTab | null => {
    const target = tab.kind === 'entity' ? targets.get(tab.entityId) : undefined;
    if (tab.kind !== 'entity' || target === undefined || target === tab.entityId) return tab;
    return target === null ? null : { ...tab, id: entityTabId(target), entityId: target };
  });
  if (rewritten.every((tab, at) => tab === state.tabs[at])) return state;

  // Two tabs may have come to the same entity: the one opened first stays, at the place of the first in the strip.
  const remaining = new Map<string, WorkspaceTab>();
  for (const tab of rewritten) {
    const same = tab && remaining.get(tab.id);
    if (tab && (!same || tab.openedAt < same.openedAt)) remaining.set(tab.id, tab);
  }
  const tabs = [...remaining.values()];
  const activeAt = state.tabs.findIndex(({ id }) => id === state.activeTabId);
  const active = rewritten[activeAt];
  if (active) return { tabs, activeTabId: active.id };
  return { tabs, activeTabId: (activeAt < 0 ? null : neighbourAt(tabs, activeAt)) ?? tabs[0]?.id ?? null };
}
