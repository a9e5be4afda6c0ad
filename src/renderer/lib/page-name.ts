/*
 * Turns a path, and on the exploration page the active tab, into a fixed name for counting visits.
 * Paths go through an ordered list of patterns, tabs through a table by kind, and what neither
 * knows becomes "unknown". Results come only from these fixed names, so no id from a path gets
 * into one.
 */
import type { WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';

/**
 * The first match wins, so "invite" has to stand before the member pattern, which would take it
 * for an id. Patterns are anchored at both ends: "/profiles/" with a trailing slash matches none.
 */
const PAGES: [RegExp, string][] = [
  [/^\/$/, 'home'],
  [/^\/profiles$/, 'profiles'],
  [/^\/profiles\/new$/, 'new_profile'],
  [/^\/profiles\/.+\/edit$/, 'edit_profile'],
  [/^\/instances\/.+\/edit$/, 'edit_instance'],
  [/^\/(profiles|instances)\/.+\/export$/, 'export'],
  [/^\/preferences$/, 'preferences'],
  [/^\/graphql-console$/, 'graphql_console'],
  [/^\/organizations$/, 'organizations'],
  [/^\/organizations\/members$/, 'organization_members'],
  [/^\/organizations\/profiles$/, 'organization_profiles'],
  [/^\/organizations\/profiles\/[^/]+$/, 'organization_profile'],
  [/^\/organizations\/members\/invite$/, 'invite_member'],
  [/^\/organizations\/members\/[^/]+$/, 'member'],
  [/^\/organizations\/members\/invitations\/[^/]+$/, 'invitation'],
  [/^\/organizations\/events$/, 'organization_events'],
  [/^\/organizations\/settings$/, 'organization_settings'],
  [/^\/organizations\/new$/, 'new_organization'],
  [/^\/dev\/components$/, 'dev_components'],
];

/**
 * The type demands an entry for each kind but "explore", so a new kind won't compile until it is
 * named here. Kinds may share a name, as both screening kinds do.
 */
const TABS: Record<Exclude<WorkspaceTab['kind'], 'explore'>, string> = {
  entity: 'entity',
  'batch-import': 'import',
  'batch-search': 'screening',
  screening: 'screening',
  batch: 'batch',
  data: 'datasets',
  'external-datasets': 'datasets',
  review: 'review',
  compare: 'compare',
  'sample-import': 'sample-import',
};

/** The name under which a visit is counted; it never tells which entity or profile was looked at. */
export function derivePageName(path: string, activeTab: WorkspaceTab | null): string {
  if (path !== '/exploration') return PAGES.find(([pattern]) => pattern.test(path))?.[1] ?? 'unknown';
  if (!activeTab) return 'exploration';
  // An explore tab is a search once it has params, even an empty object, or a query that isn't
  // empty.
  if (activeTab.kind === 'explore') return activeTab.params || activeTab.query ? 'search' : 'explore';
  // By its type the table is complete; the fallback is for a kind that turns up only at run time.
  return TABS[activeTab.kind] ?? 'unknown';
}
