import { z } from 'zod';
import { anyRecord, countSchema, filledText } from './common.ts';

export const recentSearchInputSchema = z.object({
  /** The entry that the search's tab already owns. */
  id: z.string().min(1).max(64).optional(),
  params: anyRecord,
  label: z.string().max(500),
});
export type RecentSearchInput = z.infer<typeof recentSearchInputSchema>;

const noCount = 'recents.setResultCount expects a count';
export const resultCountSchema = z.int(noCount).min(0, noCount);

export interface RecentSearchEntry {
  id: string;
  params: Record<string, unknown>;
  label: string;
  timestamp: number;
  resultCount?: number;
}

export const recentEntityEntrySchema = z.object({
  entityId: filledText,
  recordCount: countSchema.optional(),
  displayLabel: z.string().max(160).optional(),
  openedAt: countSchema,
  /** Placed by an import, not opened by the user. */
  seeded: z.literal(true).optional(),
  /** The search that led to the entity. */
  searchParams: anyRecord.optional(),
});
export type RecentEntityEntry = z.infer<typeof recentEntityEntrySchema>;

export const recentEntitySchema = recentEntityEntrySchema.nullable();
