import { z } from 'zod';
import { countSchema, filledText } from './common.ts';

export const savedGraphQLQuerySchema = z.object({
  id: filledText,
  name: filledText,
  /** The operation's name; may be empty, as may query and variables. */
  op: z.string(),
  query: z.string(),
  vars: z.string(),
  timestamp: countSchema,
});
export type SavedGraphQLQuery = z.infer<typeof savedGraphQLQuerySchema>;

export const graphQLHistoryEntrySchema = z.object({
  hid: filledText,
  op: z.string(),
  /** The HTTP status, or 0 when no answer came. */
  status: z.int(),
  ms: countSchema,
  error: z.boolean(),
  /** The time of day as it is shown. */
  time: z.string(),
  query: z.string(),
  vars: z.string(),
  resultText: z.string(),
});
export type GraphQLHistoryEntry = z.infer<typeof graphQLHistoryEntrySchema>;
