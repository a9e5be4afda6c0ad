import { randomUUID } from 'node:crypto';
import type { z } from 'zod';
import type { BatchSearchResult } from '../../shared/batch-search.ts';
import { type BatchSearchIssue, issueMessage } from '../../shared/batch-search-preflight.ts';
import { messageOf } from '../../shared/error-message.ts';
import { batchSearchExportName } from '../../shared/export-filenames.ts';
import { screeningListCreateSchema, screeningRowFilterSchema } from '../../shared/ipc-contracts/screening.ts';
import type { ScreeningListMatch } from '../../shared/screening-list.ts';
import { t } from '../i18n.ts';
import {
  batchSearchText,
  type DocumentOptions,
  discardBatchSearch,
  type Reader,
  writeBatchSearch,
} from '../services/batch-search/batch-search.ts';
import { BatchSearchError } from '../services/batch-search/batch-search-error.ts';
import { deliverText, type ToolResult } from './results.ts';
import { filePathArgument, requireWritable, resolveSavePath } from './save-path.ts';

/** A longer document goes to a file: no agent reads so much. */
export const MCP_INLINE_MAX_ROWS = 1000;

/** The count says what has so many rows. */
export function requireSavePath(savePath: string | undefined, rows: number, count: string): void {
  if (savePath !== undefined || rows <= MCP_INLINE_MAX_ROWS) return;
  throw new Error(
    `${count}. Above ${MCP_INLINE_MAX_ROWS} rows, pass savePath so the result is written to a file instead of returned inline.`,
  );
}

const { shape } = screeningListCreateSchema;

/** How a file is screened, for the tools that take one. */
export const screeningArguments = {
  filePath: filePathArgument.describe('Absolute path: CSV, Excel, JSON or JSON Lines, with a header row.'),
  columnMapping: shape.columnMapping
    .optional()
    .describe(
      'File column to search field id (vandrel_amblet_get_schema) or `__fullName`. Default: as the window proposes.',
    ),
  searchRules: shape.searchRules.describe('Rule set, such as related. Default: default.'),
  // Strict: with an "exclude" that was passed over, the other rows would be screened.
  rowFilter: screeningRowFilterSchema
    .strict()
    .nullable()
    .optional()
    .describe('Screens only rows with one of these values, such as {"column": "schema", "values": ["Person"]}.'),
} satisfies z.ZodRawShape;

/** The list that a file is another version of. */
export function describeMatch(match: ScreeningListMatch | null) {
  if (!match) return null;
  const { list, sharedKeys, rows } = match;
  return { listId: list.id, name: list.name, sharedRowIds: sharedKeys, rows };
}

export function renderIssue(issue: BatchSearchIssue) {
  const { key, values } = issueMessage(issue);
  return { code: issue.code, severity: issue.severity, message: t(key, values) };
}

/** Tells what keeps a file from being screened. */
export function blockedError(issues: readonly BatchSearchIssue[]): Error {
  const blocking = issues.filter(({ severity }) => severity === 'blocking').map(renderIssue);
  const hint = blocking.some(({ code }) => code === 'no-mapping')
    ? ['Name fields for its columns in columnMapping.']
    : [];
  const findings = blocking.map(({ message }) => `- ${message}`);
  return new Error(['The batch search cannot start:', ...findings, ...hint].join('\n'));
}

/** Agents can cancel only their own. */
const SEARCH_UNDER_WAY =
  'A batch search is already running, of the user or of an agent, and only one runs at a time. Try again once it is over.';

interface RunDelivery extends DocumentOptions {
  savePath: string | undefined;
  signal: AbortSignal;
  /** Looks at the result before anything is delivered, and tells what goes beside it. */
  note: (result: BatchSearchResult) => object | Promise<object>;
}

/** Delivers the run that `read` leaves with its reader, which lets go of it in the end. */
export async function deliverRun(
  read: (reader: Reader) => Promise<BatchSearchResult>,
  { format, view, savePath, signal, note }: RunDelivery,
): Promise<ToolResult> {
  signal.throwIfAborted();
  const fileName = batchSearchExportName(format);
  // A search of hours must not end with the refusal of its path.
  if (savePath !== undefined) await requireWritable(await resolveSavePath(savePath, fileName));
  const reader = `mcp-${randomUUID()}`;
  const result = await read(reader).catch((error) => {
    if (!(error instanceof BatchSearchError)) throw error;
    if (error.code === 'blocked') throw blockedError(error.issues);
    throw error.code === 'already-running' ? new Error(SEARCH_UNDER_WAY, { cause: error }) : error;
  });
  const { runId, list, outcome } = result.metadata;
  const isKept = list !== undefined && outcome === 'complete' && result.notKept === undefined;
  try {
    // Nobody hears of it any more: a file from before must not be replaced by half a run.
    signal.throwIfAborted();
    const notes = { ...(await note(result)), ...(result.notKept && { notKept: result.notKept }) };
    const document = {
      read: () => batchSearchText(runId, { format, view }),
      write: (path: string) =>
        writeBatchSearch(path, runId, { format, view }).catch((error) => {
          if (!isKept) throw error;
          const way = `The run is kept: read it with vandrel_amblet_screening_list_open_run (listId ${list.listId}).`;
          throw new Error(`${messageOf(error)}. ${way}`, { cause: error });
        }),
    };
    return await deliverText(document, { format, savePath, fileName, note: JSON.stringify(notes, null, 2) });
  } finally {
    await discardBatchSearch(runId, reader);
  }
}
