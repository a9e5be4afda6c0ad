/*
 * Describes the set of open tabs as it is stored, and decides which tabs outlive a restart. Each
 * kind of tab extends one base with its own fields and a literal `kind`; a union picks the schema
 * by that literal, and the workspace state holds a bounded list of such tabs. Parsing strips keys
 * that a kind does not declare. survivesRestart works on tabs that already have the parsed shape.
 */
import { z } from 'zod';
import { anyRecord, countSchema, filledText, useCaseIdSchema } from './common.ts';

/**
 * Bounds both the older list of open ids and the tabs of a workspace. A longer list fails the
 * parse as a whole; it is not cut to size, so whoever stores one has to keep within 20.
 */
const MAX_STORED_TABS = 20;

export const openEntityMetaSchema = z.object({
  name: z.string().max(200).optional(),
  type: useCaseIdSchema,
  recordCount: countSchema.optional(),
});

/** What versions before workspaces kept. */
export const openEntitiesStateSchema = z.object({
  openIds: z.array(filledText).max(MAX_STORED_TABS),
  activeId: filledText.nullable(),
  meta: z.record(z.string(), openEntityMetaSchema),
});
export type OpenEntitiesState = z.infer<typeof openEntitiesStateSchema>;

export const workspaceTabBaseSchema = z.object({ id: z.string().min(1).max(200), openedAt: countSchema });

export const entityTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('entity'),
  entityId: filledText,
  useCaseId: useCaseIdSchema.optional(),
  name: z.string().max(200).optional(),
  recordCount: countSchema.optional(),
});

export const screeningTabSchema = workspaceTabBaseSchema.extend({ kind: z.literal('screening') });

/**
 * The use case is required here, unlike in an entity tab: a batch tab without it is refused, and
 * the whole workspace state with it.
 */
export const batchTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('batch'),
  batchId: filledText,
  useCaseId: useCaseIdSchema,
  fileName: z.string().max(400).optional(),
});

export const batchImportTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('batch-import'),
  useCaseId: useCaseIdSchema.optional(),
  preview: z.boolean().optional(),
});

export const batchSearchTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('batch-search'),
  fileName: z.string().max(400).optional(),
  filePath: z.string().max(4096).optional(),
  autoRun: z.boolean().optional(),
  /** A screening list, and what to do with it. */
  listId: z.guid().optional(),
  listAction: z.enum(['open', 'run', 'update']).optional(),
  listDiagram: z.enum(['overview', 'shared']).optional(),
  listChangesOnly: z.boolean().optional(),
});

export const sampleImportTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('sample-import'),
  useCaseId: useCaseIdSchema,
});

export const exploreTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('explore'),
  useCaseId: useCaseIdSchema.optional(),
  preview: z.boolean().optional(),
  params: anyRecord.nullable().optional(),
  label: z.string().max(200).optional(),
  /** The search as it was typed. */
  query: z.string().max(1000).optional(),
  /** The recent search that this tab keeps up to date, until it is final. */
  recentSearch: z.object({ id: z.string().min(1).max(64), final: z.literal(true).optional() }).optional(),
});

export const dataTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('data'),
  useCaseId: useCaseIdSchema,
  preview: z.boolean().optional(),
});

export const reviewTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('review'),
  /** External connections have none. */
  useCaseId: useCaseIdSchema.optional(),
  preview: z.boolean().optional(),
});

export const externalDatasetsTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('external-datasets'),
  instanceId: filledText,
  preview: z.boolean().optional(),
});

export const compareTabSchema = workspaceTabBaseSchema.extend({
  kind: z.literal('compare'),
  leftId: filledText,
  rightId: filledText,
  useCaseId: useCaseIdSchema.optional(),
  leftName: z.string().max(200).optional(),
  rightName: z.string().max(200).optional(),
});

/**
 * Only the schema that matches `kind` is tried, so errors concern that kind alone. A new kind of
 * tab has to be listed here, or a state that contains it no longer parses.
 */
export const workspaceTabSchema = z.discriminatedUnion('kind', [
  entityTabSchema,
  screeningTabSchema,
  batchTabSchema,
  batchImportTabSchema,
  batchSearchTabSchema,
  sampleImportTabSchema,
  exploreTabSchema,
  dataTabSchema,
  reviewTabSchema,
  externalDatasetsTabSchema,
  compareTabSchema,
]);
export type WorkspaceTab = z.infer<typeof workspaceTabSchema>;

/** Unfinished imports and searches, empty explore tabs and previews end with the program. */
export function survivesRestart(tab: WorkspaceTab): boolean {
  // Kinds not named here are kept, so a new kind survives unless it gets a case of its own.
  switch (tab.kind) {
    case 'batch-import':
    case 'batch-search':
    case 'sample-import':
      return false;
    // Absent, null and {} all count as zero keys and drop the tab; { city: 'Bonn' } has one key
    // and keeps it.
    case 'explore':
      // An empty one stands beside free text only, which would go to the AI service again although nobody asked.
      return Object.keys(tab.params ?? {}).length > 0;
    // An absent `preview` counts as a lasting tab; only an explicit true drops it.
    case 'external-datasets':
      return tab.preview !== true;
    default:
      return true;
  }
}

/**
 * Parsing is all or nothing: one invalid tab fails the entire state. Nothing here checks that
 * activeTabId names a listed tab or that tab ids differ.
 */
export const workspaceStateSchema = z.object({
  tabs: z.array(workspaceTabSchema).max(MAX_STORED_TABS),
  activeTabId: filledText.nullable(),
});
export type WorkspaceState = z.infer<typeof workspaceStateSchema>;
