import { z } from 'zod';
import { countSchema, filledText } from './common.ts';

/** Runs that are kept of each connection. */
export const GQL_HISTORY_CAP = 20;
/** Of a run's query, its variables and its answer, in characters each: every change of a setting writes them all. */
const GQL_HISTORY_TEXT_CAP = 100_000;
/** How much of the editors' height the variables can take, in percent. */
export const GQL_VARS_HEIGHT_MIN = 12;
export const GQL_VARS_HEIGHT_MAX = 80;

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
  /** Its query or its variables were too long to keep. */
  isPartial: z.boolean().exactOptional(),
});
export type GraphQLHistoryEntry = z.infer<typeof graphQLHistoryEntrySchema>;

/** Without the texts that are too long to keep. */
export function storableEntry(entry: GraphQLHistoryEntry): GraphQLHistoryEntry {
  const kept = (text: string) => (text.length > GQL_HISTORY_TEXT_CAP ? '' : text);
  const [query, vars] = [kept(entry.query), kept(entry.vars)];
  const isPartial = query !== entry.query || vars !== entry.vars;
  return { ...entry, query, vars, resultText: kept(entry.resultText), ...(isPartial && { isPartial }) };
}
