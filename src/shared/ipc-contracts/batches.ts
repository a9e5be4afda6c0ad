import { z } from 'zod';
import {
  anyRecord,
  columnMappingSchema,
  countSchema,
  failedRowSchema,
  filledText,
  unreadTimesSchema,
  useCaseIdSchema,
} from './common.ts';

export const batchHistoryEntrySchema = z.object({
  id: filledText,
  profileId: filledText,
  useCaseId: useCaseIdSchema,
  /** "direct" collects a day's records that came in outside any import. */
  kind: z.enum(['import', 'direct']).optional(),
  /** Of an import that has not come to its end, or never did: not all of its records are there. */
  importState: z.enum(['running', 'cut-off']).optional(),
  fileName: z.string(),
  /** With its dot, or empty. */
  fileExtension: z.string(),
  fileSize: countSchema,
  columnMapping: columnMappingSchema,
  startedAt: countSchema,
  completedAt: countSchema,
  totalRecords: countSchema,
  /** Records that the engine holds; `totalRecords` stands for it until it is known. */
  currentRecords: countSchema.optional(),
  recordsAdded: countSchema,
  recordsFailed: countSchema,
  /** Records left out for want of capacity. */
  recordsSkipped: countSchema.optional(),
  /** Entities of the batch with more than one record. */
  duplicateGroups: countSchema,
  /** Entities of the batch with exactly one record. */
  singletons: countSchema,
  firstError: z.string().optional(),
  /** The first rows of the file that are in no record. */
  failedRows: z.array(failedRowSchema).optional(),
  unreadTimes: unreadTimesSchema.optional(),
});
export type BatchHistoryEntry = z.infer<typeof batchHistoryEntrySchema>;

export const batchSaveSchema = z.object({
  entry: batchHistoryEntrySchema,
  sourceFilePath: filledText,
  /** The records as they were submitted. */
  records: z.array(anyRecord).optional(),
  /** Further calls bring the rest of the records: on one long message all other calls would wait. */
  hasMore: z.boolean().optional(),
});
export type BatchSave = z.infer<typeof batchSaveSchema>;

export const batchRefSchema = z.object({ profileId: filledText, batchId: filledText });
export type BatchRef = z.infer<typeof batchRefSchema>;

export const batchReserveSchema = batchRefSchema.extend({ recordIds: z.array(z.string()) });
export type BatchReserve = z.infer<typeof batchReserveSchema>;

export const batchEntityRecordsSchema = z.object({ profileId: filledText, entityIds: z.array(z.string()) });
export type BatchEntityRecords = z.infer<typeof batchEntityRecordsSchema>;
