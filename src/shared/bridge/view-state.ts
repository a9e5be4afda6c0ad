/*
 * Declares the calls by which a page stores and fetches its own state, such as recent searches,
 * open work and table layouts. Where a call takes `key`, it comes first, and the schemas follow
 * the order of the arguments, because `request` matches them by index. An argument beyond the last
 * schema is dropped, and a missing one reaches its schema as undefined. Many setters are typed to
 * answer with the whole list or record and not just the changed entry, so a page can take the
 * answer over as its new state.
 */
import { flag, number, text, texts } from '../ipc-contracts/coerced.ts';
import {
  type GraphQLHistoryEntry,
  graphQLHistoryEntrySchema,
  type SavedGraphQLQuery,
  savedGraphQLQuerySchema,
} from '../ipc-contracts/console.ts';
import { columnWidthsSchema, diagramHeightSchema } from '../ipc-contracts/layout.ts';
import {
  type MappingTemplate,
  type MappingTemplateDraft,
  mappingTemplateDraftSchema,
  type ReviewLockRecord,
  reviewLockRecordSchema,
  templateSchemaKeySchema,
} from '../ipc-contracts/preferences.ts';
import { type ProfileIdParam, profileIdParamSchema } from '../ipc-contracts/profiles.ts';
import {
  type RecentEntityEntry,
  type RecentSearchEntry,
  type RecentSearchInput,
  recentEntitySchema,
  recentSearchInputSchema,
  resultCountSchema,
} from '../ipc-contracts/recents.ts';
import {
  type OpenEntitiesState,
  openEntitiesStateSchema,
  type WorkspaceState,
  workspaceStateSchema,
} from '../ipc-contracts/workspace.ts';
import { packed, request } from './members.ts';

// What the page remembers for each connection: `key` is the storage key of the connection, or "app" for the layout of
// tables that belong to none.

export const recents = {
  list: request<(key: string) => RecentSearchEntry[]>(text),
  save: request<(key: string, search: RecentSearchInput) => RecentSearchEntry>(text, recentSearchInputSchema),
  setResultCount: request<(key: string, id: string, resultCount: number) => void>(text, text, resultCountSchema),
  clear: request<(key: string) => void>(text),
};

/** The cases that this installation holds claimed. */
export const review = {
  listLocks: request<(key: string) => ReviewLockRecord[]>(text),
  addLock: request<(key: string, lock: ReviewLockRecord) => ReviewLockRecord[]>(text, reviewLockRecordSchema),
  removeLock: request<(key: string, caseId: string) => ReviewLockRecord[]>(text, text),
  installationId: request<() => string>(),
};

/**
 * The null of `set` is a value that the schema has to let through. Leaving the argument out is
 * something else: the schema then gets undefined.
 */
export const recentEntity = {
  get: request<(key: string) => RecentEntityEntry | null>(text),
  list: request<(key: string) => RecentEntityEntry[]>(text),
  /** Null forgets them all. */
  set: request<(key: string, entity: RecentEntityEntry | null) => RecentEntityEntry | null>(text, recentEntitySchema),
};

/** What versions before workspaces kept. */
export const openEntities = {
  get: request<(key: string) => OpenEntitiesState | null>(text),
  set: request<(key: string, state: OpenEntitiesState) => OpenEntitiesState>(text, openEntitiesStateSchema),
};

/**
 * `set` takes a whole `WorkspaceState`, not a change to one, and no call here names a single
 * workspace.
 */
export const workspaces = {
  get: request<(key: string) => WorkspaceState | null>(text),
  set: request<(key: string, state: WorkspaceState) => WorkspaceState>(text, workspaceStateSchema),
};

/**
 * `list` goes by a schema key with a check of its own, not by the `key` of a connection. `remove`
 * wraps its argument, so remove('t1') reaches the handler as { id: 't1' }, the record that
 * `profileIdParamSchema` describes.
 */
export const templates = {
  list: request<(schemaKey: string) => MappingTemplate[]>(templateSchemaKeySchema),
  save: request<(draft: MappingTemplateDraft) => MappingTemplate>(mappingTemplateDraftSchema),
  remove: packed<(id: string) => void, ProfileIdParam>(profileIdParamSchema, (id) => ({ id })),
};

/**
 * `get` can answer null as well as an empty array, and a caller has to tell the two apart.
 */
export const fingerprintAxes = {
  get: request<(key: string) => string[] | null>(text),
  set: request<(key: string, axisIds: string[]) => string[]>(text, texts),
};

/** By table type. */
type Layout<T> = Record<string, T>;

/** The hidden columns. */
export const tableColumns = {
  get: request<(key: string) => Layout<string[]>>(text),
  set: request<(key: string, tableType: string, hidden: string[]) => Layout<string[]>>(text, text, texts),
};

/**
 * The inner record holds the widths of one table type, as in { someType: { a: 120 } }. `set` sends
 * that inner record alone but is typed to answer with the layout of all table types under the key.
 */
export const tableColumnWidths = {
  get: request<(key: string) => Layout<Record<string, number>>>(text),
  set: request<(key: string, tableType: string, widths: Record<string, number>) => Layout<Record<string, number>>>(
    text,
    text,
    columnWidthsSchema,
  ),
};

/**
 * The schemas don't know which columns a table has, so a stored order may name columns that are
 * gone or lack new ones. `mergeColumnOrder` brings such a list in line and turns an empty one into
 * the natural order.
 */
export const tableColumnOrder = {
  get: request<(key: string) => Layout<string[]>>(text),
  set: request<(key: string, tableType: string, keys: string[]) => Layout<string[]>>(text, text, texts),
};

export const tableAddedColumns = {
  get: request<(key: string) => Layout<string[]>>(text),
  set: request<(key: string, tableType: string, keys: string[]) => Layout<string[]>>(text, text, texts),
};

export const applyFilterToDiagrams = {
  get: request<(key: string) => boolean>(text),
  set: request<(key: string, value: boolean) => boolean>(text, flag),
};

/**
 * No `key` is passed here, so the diagram's id alone has to identify a height.
 */
export const diagramHeights = {
  get: request<() => Record<string, number>>(),
  /** Null gives the diagram its usual height back. */
  set: request<(diagramId: string, height: number | null) => Record<string, number>>(text, diagramHeightSchema),
};

/**
 * Saved queries and history belong to a `key`, the height doesn't. `clearHistory` answers with
 * nothing, unlike the other changes to the two lists, so a page has to empty its own copy. The
 * three texts of `renameSaved` look alike to the compiler and to the schemas: only their order
 * tells key, id and name apart.
 */
export const gqlConsole = {
  listSaved: request<(key: string) => SavedGraphQLQuery[]>(text),
  saveQuery: request<(key: string, query: SavedGraphQLQuery) => SavedGraphQLQuery[]>(text, savedGraphQLQuerySchema),
  renameSaved: request<(key: string, id: string, name: string) => SavedGraphQLQuery[]>(text, text, text),
  removeSaved: request<(key: string, id: string) => SavedGraphQLQuery[]>(text, text),
  listHistory: request<(key: string) => GraphQLHistoryEntry[]>(text),
  addHistory: request<(key: string, entry: GraphQLHistoryEntry) => GraphQLHistoryEntry[]>(
    text,
    graphQLHistoryEntrySchema,
  ),
  removeHistory: request<(key: string, hid: string) => GraphQLHistoryEntry[]>(text, text),
  clearHistory: request<(key: string) => void>(text),
  /** In percent, as is the one to set. */
  getVarsHeight: request<() => number>(),
  setVarsHeight: request<(percent: number) => number>(number),
};
