/*
 * Holds what the page shows again for a connection: tabs, recent items, table layouts, console
 * queries and diagram settings. Two generic helpers, `lists` and `layout`, serve the settings that
 * share a shape; the rest read and write their key directly. A change reads the current value,
 * builds a successor and stores that, and most setters answer what the page should go on with.
 * Older shapes are converted while reading. `clearProfileData` removes a connection's entries from
 * all the settings named in one list.
 */
import type { GraphQLHistoryEntry, SavedGraphQLQuery } from '../../shared/ipc-contracts/console.ts';
import type { EntityRewrite } from '../../shared/ipc-contracts/entity-events.ts';
import type { MappingTemplate, ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import type { RecentEntityEntry, RecentSearchEntry, RecentSearchInput } from '../../shared/ipc-contracts/recents.ts';
import type { OpenEntitiesState, WorkspaceState, WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { saveRecentSearch } from '../../shared/recent-searches.ts';
import {
  type ById,
  GQL_HISTORY_CAP,
  GQL_RESULT_TEXT_CAP,
  GQL_VARS_HEIGHT_MAX,
  GQL_VARS_HEIGHT_MIN,
  RECENT_ENTITIES_CAP,
  type Settings,
  type TableLayouts,
} from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, isObject, upsertById, withEntry, withoutEntry } from './entries.ts';
import {
  migrateLookupTabs,
  migrateOpenEntitiesToWorkspace,
  normalizeRecentList,
  remainingActiveTab,
} from './older-shapes.ts';

/**
 * Maps each settings name to itself or to `never`, and the index at the end joins what is left.
 * Only names whose value has the wanted shape are accepted.
 */
type KeysOf<Value> = { [K in keyof Settings]: Settings[K] extends Value ? K : never }[keyof Settings];
/**
 * Takes the type of a single table's value out of the nested layout; a setting of another shape
 * gives `never`.
 */
type LayoutValue<K extends keyof Settings> = Settings[K] extends TableLayouts<infer Value> ? Value : never;

/** Goes with a connection's profile or instance. Field roles and golden fields stay: they hang on the instance itself. */
const CLEARED_WITH_CONNECTION = [
  'recents',
  'reviewLocks',
  'recentEntities',
  'openEntities',
  'workspaces',
  'profileStats',
  'fingerprintAxes',
  'tableColumnsHidden',
  'tableColumnWidths',
  'tableColumnOrder',
  'tableAddedColumns',
  'applyFilterToDiagrams',
  'gqlSavedQueries',
  'gqlHistory',
] as const satisfies KeysOf<ById<unknown>>[];

/** Texts without blanks and repeats; the first place counts. */
export function cleanKeyList(keys: readonly unknown[]): string[] {
  // Repeats go first, then blanks. The set keeps the order of first occurrence, so b, a, b becomes
  // b, a.
  return [...new Set(keys.map(String))].filter((key) => key !== '');
}

/** Unfinished imports and searches, empty explore tabs and previews end with the program. */
function survivesRestart(tab: WorkspaceTab): boolean {
  // New kinds of tab survive unless they are listed here.
  switch (tab.kind) {
    case 'batch-import':
    case 'batch-search':
    case 'sample-import':
      return false;
    case 'explore':
      // The loose comparison covers both null and undefined.
      return tab.params != null;
    case 'external-datasets':
      // A tab without the flag is not a preview and stays.
      return tab.preview !== true;
    default:
      return true;
  }
}

/**
 * NaN and the infinities are numbers to `typeof`, hence the extra check. Zero fails as well.
 */
const isPositive = (size: unknown): size is number => typeof size === 'number' && Number.isFinite(size) && size > 0;

/** What the page remembers for each connection between runs; `key` is the connection's storage key. */
export const viewStateSettings = (store: () => SettingsStore) => {
  /** Lists of one kind, by connection: reads one, and stores its successor. */
  const lists = <K extends KeysOf<ById<unknown[]>>>(name: K) => {
    type List = Settings[K] extends ById<infer Items> ? Items : never;
    // A connection without an entry reads as an empty list, so callers can filter and spread
    // without a check.
    const list = (key: string) => (entryOf(store().get(name) as ById<List>, key) ?? []) as List;
    return {
      list,
      // Replaces the connection's whole list and answers it, so a caller can hand the result
      // straight on.
      save(key: string, items: List): List {
        store().set(name, withEntry(store().get(name) as ById<List>, key, items) as Settings[K]);
        return items;
      },
      // Removes the entry itself instead of leaving an empty list behind; `list` answers an empty
      // one either way.
      clear(key: string): void {
        store().set(name, withoutEntry(store().get(name) as ById<List>, key) as Settings[K]);
      },
    };
  };

  /** A table layout: one value for each table type under each connection. */
  const layout = <K extends 'tableColumnsHidden' | 'tableColumnWidths' | 'tableColumnOrder' | 'tableAddedColumns'>(
    name: K,
    clean: (value: LayoutValue<K>) => LayoutValue<K>,
  ) => {
    const get = (key: string): ById<LayoutValue<K>> => {
      const stored = entryOf(store().get(name) as TableLayouts<LayoutValue<K>>, key);
      // Guards against stored values that are not a map of table types.
      return isObject(stored) ? stored : {};
    };
    // Answers all tables of the connection, not only the one that was set.
    const set = (key: string, tableType: string, value: LayoutValue<K>): ById<LayoutValue<K>> => {
      const tables = withEntry(get(key), tableType, clean(value));
      store().set(name, withEntry(store().get(name) as TableLayouts<LayoutValue<K>>, key, tables) as Settings[K]);
      return tables;
    };
    return { get, set };
  };

  const recents = lists('recents');
  const reviewLocks = lists('reviewLocks');
  const savedQueries = lists('gqlSavedQueries');
  const history = lists('gqlHistory');
  const hiddenColumns = layout('tableColumnsHidden', (keys) => keys);
  // For example, 120.4 is stored as 120, while a width of 0 loses its entry.
  const columnWidths = layout('tableColumnWidths', (widths) =>
    Object.fromEntries(
      Object.entries(widths)
        .filter(([, width]) => isPositive(width))
        .map(([column, width]) => [column, Math.round(width)]),
    ),
  );
  const columnOrder = layout('tableColumnOrder', cleanKeyList);
  const addedColumns = layout('tableAddedColumns', cleanKeyList);

  // All reads of recent entities pass through here, so older or damaged entries are sorted out
  // before any change is built on them.
  const listRecentEntities = (key: string) => normalizeRecentList(entryOf(store().get('recentEntities'), key));
  const saveRecentEntities = (key: string, entries: RecentEntityEntry[]) =>
    store().set('recentEntities', withEntry(store().get('recentEntities'), key, entries));

  // Heights are filed by diagram alone, not by connection, so `clearProfileData` leaves them.
  const getDiagramHeights = (): ById<number> => {
    const heights = store().get('diagramHeights');
    return isObject(heights) ? heights : {};
  };

  return {
    /** Templates belong to a use case, or to an external connection. */
    listTemplates: (schemaKey: string) =>
      store()
        .get('mappingTemplates')
        .filter((template) => template.useCaseId === schemaKey),
    // Matched by the template's own id, not by its use case or name.
    saveTemplate: (template: MappingTemplate) =>
      store().set('mappingTemplates', upsertById(store().get('mappingTemplates'), template)),
    removeTemplate: (id: string) =>
      store().set(
        'mappingTemplates',
        store()
          .get('mappingTemplates')
          .filter((template) => template.id !== id),
      ),

    listRecents: recents.list,
    // The time is taken here, while the id comes from the caller. The new search has to come first
    // in the result, as `saved[0]` is the answer.
    saveRecent(key: string, search: RecentSearchInput, newId: string): RecentSearchEntry {
      const saved = saveRecentSearch(recents.list(key), search, newId, Date.now());
      recents.save(key, saved);
      return saved[0];
    },
    // The count arrives separately from the search. If that search is no longer listed, the call
    // has no effect.
    setRecentResultCount(key: string, id: string, resultCount: number): void {
      const entry = recents.list(key).find((recent) => recent.id === id);
      if (entry) recents.save(key, upsertById(recents.list(key), { ...entry, resultCount }));
    },
    clearRecents: recents.clear,

    getRecentEntity: (key: string) => listRecentEntities(key)[0] ?? null,
    listRecentEntities,
    // Null clears the connection's list. Otherwise the entry moves to the front, an older one for
    // the same entity goes, and the list is cut to the cap.
    setRecentEntity(key: string, entry: RecentEntityEntry | null): RecentEntityEntry | null {
      const others = listRecentEntities(key).filter((other) => other.entityId !== entry?.entityId);
      saveRecentEntities(key, entry ? [entry, ...others].slice(0, RECENT_ENTITIES_CAP) : []);
      return entry;
    },
    /** Follows merges, splits and deletions; the page rewrites its own tabs. */
    applyEntityRewrites(key: string, rewrites: readonly EntityRewrite[]): void {
      // Turns the rewrites into a lookup by source id. A target of null, for a deleted entity, is
      // kept as a value of the map.
      const targets = new Map(rewrites.flatMap(({ from, to }) => from.map((id) => [id, to] as const)));
      const entries = listRecentEntities(key);
      // Thousands of these follow an import, and hardly any names one of the few entities that are kept here.
      if (!entries.some(({ entityId }) => targets.has(entityId))) return;
      // A `Map` keeps the order of insertion, so the list stays newest first without sorting.
      const kept = new Map<string, RecentEntityEntry>();
      for (const entry of entries) {
        const target = targets.get(entry.entityId);
        // `has` is not needed: a missing id gives undefined, a deleted one null.
        const entityId = target === undefined ? entry.entityId : target;
        // With A, B, C and a merge of A into C, A's entry becomes C in first place, the old C is
        // skipped, and C, B remains. The time stays that of A's entry.
        if (entityId !== null && !kept.has(entityId)) kept.set(entityId, { ...entry, entityId });
      }
      saveRecentEntities(key, [...kept.values()]);
    },

    // A stored workspace comes before the older open entities, which are read only as long as no
    // workspace is stored for the key. Null means that neither exists.
    getWorkspace(key: string): WorkspaceState | null {
      const workspace = entryOf(store().get('workspaces'), key);
      if (workspace) return migrateLookupTabs(workspace);
      const openEntities = entryOf(store().get('openEntities'), key);
      // The older shape is converted with the current time at each read; nothing is stored until
      // `setWorkspace` is called.
      return openEntities ? migrateOpenEntitiesToWorkspace(openEntities, Date.now()) : null;
    },
    /** Answers the state as given, although only the tabs that survive a restart are stored. */
    setWorkspace(key: string, state: WorkspaceState): WorkspaceState {
      const tabs = state.tabs.filter(survivesRestart);
      // Works on the filtered tabs, since the active one may be among those that were just left
      // out.
      const stored = { tabs, activeTabId: remainingActiveTab(tabs, state.activeTabId) };
      store().set('workspaces', withEntry(store().get('workspaces'), key, stored));
      return state;
    },
    getOpenEntities: (key: string) => entryOf(store().get('openEntities'), key) ?? null,
    // Does not touch a stored workspace, which `getWorkspace` prefers to these.
    setOpenEntities(key: string, state: OpenEntitiesState): OpenEntitiesState {
      store().set('openEntities', withEntry(store().get('openEntities'), key, state));
      return state;
    },

    listReviewLocks: reviewLocks.list,
    // Claiming a case again replaces its lock, so the list gains no second one for it.
    addReviewLock: (key: string, lock: ReviewLockRecord) =>
      reviewLocks.save(key, [...reviewLocks.list(key).filter(({ caseId }) => caseId !== lock.caseId), lock]),
    removeReviewLock: (key: string, caseId: string) =>
      reviewLocks.save(
        key,
        reviewLocks.list(key).filter((lock) => lock.caseId !== caseId),
      ),

    getTableColumnsHidden: hiddenColumns.get,
    setTableColumnsHidden: hiddenColumns.set,
    getTableColumnWidths: columnWidths.get,
    setTableColumnWidths: columnWidths.set,
    getTableColumnOrder: columnOrder.get,
    setTableColumnOrder: columnOrder.set,
    getTableAddedColumns: addedColumns.get,
    setTableAddedColumns: addedColumns.set,

    getFingerprintAxes(key: string): string[] | null {
      const axes = entryOf(store().get('fingerprintAxes'), key);
      // Null stands for no stored choice as well as for a value that is not a list.
      return Array.isArray(axes) ? axes : null;
    },
    setFingerprintAxes(key: string, axes: string[]): string[] {
      store().set('fingerprintAxes', withEntry(store().get('fingerprintAxes'), key, axes));
      return axes;
    },
    // Only a stored `false` turns this off; a connection without an entry counts as on.
    getApplyFilterToDiagrams: (key: string) => entryOf(store().get('applyFilterToDiagrams'), key) !== false,
    setApplyFilterToDiagrams(key: string, applies: boolean): boolean {
      store().set('applyFilterToDiagrams', withEntry(store().get('applyFilterToDiagrams'), key, applies));
      return applies;
    },

    listGqlSaved: savedQueries.list,
    // Saving under an id that exists already replaces that query and moves it to the front.
    saveGqlQuery: (key: string, query: SavedGraphQLQuery) =>
      savedQueries.save(key, [query, ...savedQueries.list(key).filter(({ id }) => id !== query.id)]),
    // Unlike saving, renaming leaves the query in its place. An unknown id changes no entry.
    renameGqlQuery: (key: string, id: string, name: string) =>
      savedQueries.save(
        key,
        savedQueries.list(key).map((query) => (query.id === id ? { ...query, name } : query)),
      ),
    removeGqlQuery: (key: string, id: string) =>
      savedQueries.save(
        key,
        savedQueries.list(key).filter((query) => query.id !== id),
      ),
    listGqlHistory: history.list,
    addGqlHistory(key: string, entry: GraphQLHistoryEntry): GraphQLHistoryEntry[] {
      // A text exactly as long as the cap is still kept.
      const isTooLong = entry.resultText.length > GQL_RESULT_TEXT_CAP;
      // The text is emptied, not cut; the rest of the entry stays. The spread makes a copy, so the
      // caller's entry keeps its result.
      const stored = isTooLong ? { ...entry, resultText: '' } : entry;
      // The new entry goes in front before the cut, so the oldest one falls out of a full history.
      return history.save(key, [stored, ...history.list(key)].slice(0, GQL_HISTORY_CAP));
    },
    removeGqlHistory: (key: string, hid: string) =>
      history.save(
        key,
        history.list(key).filter((entry) => entry.hid !== hid),
      ),
    clearGqlHistory: history.clear,
    getGqlVarsHeight: () => store().get('gqlVarsHeightPct'),
    setGqlVarsHeight(percent: number): number {
      // NaN would pass through `Math.min` and `Math.max` unchanged and be stored, so the current
      // height is answered instead.
      if (Number.isNaN(percent)) return store().get('gqlVarsHeightPct');
      // Infinite values end at the limits like any other that lies outside.
      const height = Math.min(GQL_VARS_HEIGHT_MAX, Math.max(GQL_VARS_HEIGHT_MIN, percent));
      store().set('gqlVarsHeightPct', height);
      return height;
    },

    getDiagramHeights,
    setDiagramHeight(diagramId: string, height: number | null): ById<number> {
      // The old height is taken out first, so null or an unusable height simply leaves the diagram
      // without one.
      const others = withoutEntry(getDiagramHeights(), diagramId);
      // Checked before rounding, so a height such as 0.4 passes and is stored as 0.
      const heights = isPositive(height) ? withEntry(others, diagramId, Math.round(height)) : others;
      store().set('diagramHeights', heights);
      return heights;
    },

    clearProfileData(key: string): void {
      for (const name of CLEARED_WITH_CONNECTION) {
        const entries: ById<unknown> = store().get(name);
        // Only settings that have an entry of their own for the key are written, which spares
        // needless writes. The cast is needed because `name` can be any of the listed settings.
        if (Object.hasOwn(entries, key)) store().set(name, withoutEntry(entries, key) as never);
      }
      const templates = store().get('mappingTemplates');
      const others = templates.filter((template) => template.useCaseId !== key);
      // Filtering can only shorten the list, so equal lengths mean that no template belonged to
      // the connection and nothing has to be written.
      if (others.length < templates.length) store().set('mappingTemplates', others);
    },
  };
};
