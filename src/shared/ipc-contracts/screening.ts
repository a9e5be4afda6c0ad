import { z } from 'zod';
import { columnMappingSchema, countSchema, filledText } from './common.ts';

/** What became of a file row, in the order in which results list it. */
export const BATCH_SEARCH_STATUS_ORDER = ['matched', 'no-hit', 'skipped', 'error', 'not-run', 'filtered'] as const;
export type BatchSearchRowStatus = (typeof BATCH_SEARCH_STATUS_ORDER)[number];

/** The longest time that a screening list stays in the history without being pinned. */
export const MAX_SCREENING_RETENTION_DAYS = 3650;

/** Rows whose trimmed value in the column is none of the values are not searched. */
export const screeningRowFilterSchema = z.object({ column: filledText, values: z.array(z.string()).min(1) });
export type ScreeningRowFilter = z.infer<typeof screeningRowFilterSchema>;

export const batchSearchPreflightSchema = z.object({
  filePath: filledText,
  columnMapping: columnMappingSchema,
  /** A rule set of the engine; left out, its usual one. */
  searchRules: filledText.optional(),
});
export type BatchSearchPreflight = z.infer<typeof batchSearchPreflightSchema>;

export const batchSearchRequestSchema = batchSearchPreflightSchema.extend({
  runId: filledText,
  rowFilter: screeningRowFilterSchema.nullable().optional(),
});
export type BatchSearchRequest = z.infer<typeof batchSearchRequestSchema>;

export const filterChipSchema = z.object({
  id: z.string().max(100),
  /** A column id, or "*" for any column. */
  field: z.string().min(1).max(500),
  op: z.enum(['=', '!=', '>', '>=', '<', '<=']),
  /** Of any length, as the cells are that they have to find. */
  values: z.array(z.string()).max(200),
  match: z.enum(['eq', 'domain', 'prefix', 'dateprefix', 'token', 'num']).optional(),
  source: z.enum(['user', 'auto']).optional(),
});

export const batchSearchRowsSchema = z.object({
  runId: filledText,
  offset: countSchema,
  limit: z.int().min(1).max(1000),
  status: z.enum(BATCH_SEARCH_STATUS_ORDER).optional(),
  chips: z.array(filterChipSchema).max(50).optional(),
  /** Only rows with two or more hits. */
  multiOnly: z.boolean().optional(),
  view: z.enum(['changes', 'all']).optional(),
  sort: z.object({ column: z.string().min(1).max(500), dir: z.enum(['asc', 'desc']) }).optional(),
  /** Answers the column profiles of the filtered rows too. */
  withProfiles: z.boolean().optional(),
});
export type BatchSearchRowsRequest = z.infer<typeof batchSearchRowsSchema>;

export const batchSearchSaveSchema = z.object({ runId: filledText, format: z.enum(['csv', 'json']) });
export type BatchSearchSave = z.infer<typeof batchSearchSaveSchema>;

export const listIdSchema = z.guid();
export const MAX_LIST_NAME_LENGTH = 200;
const listName = z.string().trim().min(1).max(MAX_LIST_NAME_LENGTH);

export const screeningListCreateSchema = z.object({
  name: listName,
  filePath: filledText,
  columnMapping: columnMappingSchema,
  searchRules: filledText.optional(),
  keyColumn: filledText.nullable(),
  rowFilter: screeningRowFilterSchema.nullable().optional(),
  permanent: z.boolean().optional(),
});
export type ScreeningListCreate = z.infer<typeof screeningListCreateSchema>;

export const screeningListFileSchema = z.object({ listId: listIdSchema, filePath: filledText });
export type ScreeningListFile = z.infer<typeof screeningListFileSchema>;
export const screeningListRenameSchema = z.object({ listId: listIdSchema, name: listName });
export type ScreeningListRename = z.infer<typeof screeningListRenameSchema>;
export const screeningListPermanentSchema = z.object({ listId: listIdSchema, permanent: z.boolean() });
export type ScreeningListPermanent = z.infer<typeof screeningListPermanentSchema>;
export const screeningListKeySchema = z.object({
  listId: listIdSchema,
  keyColumn: z.string().min(1).max(400).nullable(),
});
export type ScreeningListKey = z.infer<typeof screeningListKeySchema>;
export const screeningRetentionSchema = z.int().min(0).max(MAX_SCREENING_RETENTION_DAYS);

/** The run is stored in a file of this name, so that nothing but a plain name may pass. */
export const screeningRunIdSchema = z.string().regex(/^[\w-]+$/, 'must be letters, digits, hyphens and underscores');
export const screeningListRunSchema = z.object({ listId: listIdSchema, runId: screeningRunIdSchema });
export type ScreeningListRunRef = z.infer<typeof screeningListRunSchema>;
