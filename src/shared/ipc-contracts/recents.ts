import { z } from 'zod';
import { countSchema, filledText } from './common.ts';

const searchParams = z.record(z.string(), z.unknown());

export const recentSearchInputSchema = z.object({
  /** The entry that the search's tab already owns. */
  id: z.string().min(1).max(64).optional(),
  params: searchParams,
  label: z.string().max(500),
});
export type RecentSearchInput = z.infer<typeof recentSearchInputSchema>;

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
  searchParams: searchParams.optional(),
});
export type RecentEntityEntry = z.infer<typeof recentEntityEntrySchema>;

export const recentEntitySchema = recentEntityEntrySchema.nullable();
