import type {
  AuthAccount,
  BatchHistoryEntry,
  ExternalFieldRoles,
  GoldenFieldSelection,
  GraphQLHistoryEntry,
  LocalePreference,
  MappingTemplate,
  OpenEntitiesState,
  Profile,
  RecentEntityEntry,
  RecentSearchEntry,
  ReviewLockRecord,
  SavedGraphQLQuery,
  ThemePreference,
  UnmanagedProfile,
  WorkspaceState,
} from '../shared/ipc-contracts.ts';

export const RECENT_ENTITIES_CAP = 10;

/** The window's place while it is not maximized, and whether it is. Without a position the platform places it. */
export interface WindowBounds {
  x?: number;
  y?: number;
  width: number;
  height: number;
  isMaximized: boolean;
}

export interface ProfileStats {
  records: number;
  /** Kept by older versions; counts as the profile's entities only while no record index can be read. */
  entityIds: string[];
}

/** Keyed by connection, profile, instance or diagram. */
export type ById<T> = { readonly [id: string]: T };
/** Keyed by connection (or "app"), then by table type. */
export type TableLayouts<T> = ById<ById<T>>;

/** The settings file, key by key. */
export interface Settings {
  profiles: Profile[];
  activeProfileId: string | null;
  /** Reconnected at the start. */
  activeExternalInstanceId: string | null;
  unmanagedProfiles: UnmanagedProfile[];
  attachedInstances: string[];
  /** By the account's e-mail address in lower case. */
  activeOrganizationIds: ById<string>;
  externalFieldRoles: ById<ExternalFieldRoles>;
  /** Older files hold a list of hidden fields instead. */
  externalGoldenFields: ById<GoldenFieldSelection | unknown[]>;
  theme: ThemePreference;
  locale: LocalePreference;
  autoHideUI: boolean;
  analyticsDisabled: boolean;
  releaseNotesOnUpgrade: boolean;
  lastSeenVersion: string | null;
  demoModeActive: boolean;
  demoModeAllowList: string[];
  /** Shown until the sign-in is confirmed; no token is stored here. */
  authAccount: AuthAccount | null;
  mappingTemplates: MappingTemplate[];
  screeningRetentionDays: number | null;
  recents: ById<RecentSearchEntry[]>;
  reviewLocks: ById<ReviewLockRecord[]>;
  installationId: string | null;
  /** Older files hold one entry instead of a list. */
  recentEntities: ById<RecentEntityEntry[] | unknown>;
  /** Written by versions before workspaces; read only where a connection has no workspace. */
  openEntities: ById<OpenEntitiesState>;
  workspaces: ById<WorkspaceState>;
  profileStats: ById<ProfileStats>;
  batches: ById<BatchHistoryEntry[]>;
  fingerprintAxes: ById<string[]>;
  tableColumnsHidden: TableLayouts<string[]>;
  tableColumnWidths: TableLayouts<ById<number>>;
  tableColumnOrder: TableLayouts<string[]>;
  tableAddedColumns: TableLayouts<string[]>;
  applyFilterToDiagrams: ById<boolean>;
  gqlSavedQueries: ById<SavedGraphQLQuery[]>;
  gqlHistory: ById<GraphQLHistoryEntry[]>;
  gqlVarsHeightPct: number;
  diagramHeights: ById<number>;
  lastDialogFolder: string | null;
  windowBounds: WindowBounds | null;
  mcpEnabled: boolean;
  mcpPort: number;
}

export const defaults: Settings = {
  profiles: [],
  activeProfileId: null,
  activeExternalInstanceId: null,
  unmanagedProfiles: [],
  attachedInstances: [],
  activeOrganizationIds: {},
  externalFieldRoles: {},
  externalGoldenFields: {},
  theme: 'light',
  locale: 'system',
  autoHideUI: false,
  analyticsDisabled: false,
  releaseNotesOnUpgrade: true,
  lastSeenVersion: null,
  demoModeActive: false,
  demoModeAllowList: [],
  authAccount: null,
  mappingTemplates: [],
  screeningRetentionDays: 30,
  recents: {},
  reviewLocks: {},
  installationId: null,
  recentEntities: {},
  openEntities: {},
  workspaces: {},
  profileStats: {},
  batches: {},
  fingerprintAxes: {},
  tableColumnsHidden: {},
  tableColumnWidths: {},
  tableColumnOrder: {},
  tableAddedColumns: {},
  applyFilterToDiagrams: {},
  gqlSavedQueries: {},
  gqlHistory: {},
  gqlVarsHeightPct: 30,
  diagramHeights: {},
  lastDialogFolder: null,
  windowBounds: null,
  mcpEnabled: true,
  mcpPort: Number(process.env.VANDREL_AGENT_PORT || 4142),
};
