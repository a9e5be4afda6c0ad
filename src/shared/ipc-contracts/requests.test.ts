/*
 * Checks request schemas right at their borders: the largest payload that passes, then one step
 * beyond it. The constants and builders below form valid payloads, and each row takes one as it is
 * or changes a single part of it. Only the verdict is compared, not the message, so a row that
 * expects a refusal must be valid in everything else.
 */
import { expect, it } from 'vitest';
import type { z } from 'zod';
import { assessmentRequestSchema, fieldAssignmentRequestSchema, toolApiKeySchema } from './ai.ts';
import { dataExportOptionsSchema } from './export.ts';
import { batchSearchRowsSchema, screeningListCreateSchema, screeningListRunSchema } from './screening.ts';

/**
 * Repeats one and the same object, which is enough for counting; copy an item before changing it,
 * or all of them change.
 */
const times = <T>(count: number, item: T): T[] => Array(count).fill(item);

/**
 * The limit is already the highest allowed, so 1,001 is the first to fail.
 */
const rows = { runId: 'r1', offset: 0, limit: 1000 };
const chip = { id: '', field: '*', op: '=', values: [] };
/**
 * The null is needed: `keyColumn` may be null but not left out, so a caller has to say that there
 * is no key.
 */
const list = { name: 'Sanctions', filePath: '/lists/sanctions.csv', columnMapping: { Name: 'name' }, keyColumn: null };
const listId = '7b0d6f3e-5a1c-4f0e-9d2b-3c4d5e6f7a8b';
/**
 * Both nulls are explicit choices, for everything and for one file; undefined in their place is
 * refused.
 */
const options = { format: 'csv', enrichEntityId: true, limit: null, recordsPerFile: null };

const part = { part: 'A', records: 1, sources: { crm: 1 }, profile: [] };
const pair = { a: 'A', b: 'B', links: [], shared: [], disjoint: [] };
/**
 * Six parts can be paired in 6 × 5 / 2 = 15 ways, so the default sits at both limits at once. A
 * change replaces a whole member: seven parts still come with 15 pairs, and only the number of
 * parts can fail.
 */
const assessment = (change: object) => ({
  runId: 'r1',
  request: {
    useCase: 'person',
    fields: [],
    identifying: [],
    entity: { records: 2, parts: 2, sources: {} },
    rules: {},
    parts: times(6, part),
    pairs: times(15, pair),
    history: [],
    ...change,
  },
});

const field = { id: 'name', label: 'Name', type: 'text', list: false };
const token = { text: 'ada', shape: 'word' };
/**
 * Takes both counts so that a row can push one over its limit while the other stays within: 256
 * fields come with one word, 31 words with one field.
 */
const assignment = (fields: number, tokens: number) => ({
  runId: 'r1',
  request: { useCase: 'custom', fields: times(fields, field), tokens: times(tokens, token) },
});

it.each<[string, z.ZodType, unknown, boolean]>([
  ['a page of 1,000 rows', batchSearchRowsSchema, rows, true],
  ['a page of 1,001 rows', batchSearchRowsSchema, { ...rows, limit: 1001 }, false],
  ['50 filters', batchSearchRowsSchema, { ...rows, chips: times(50, chip) }, true],
  ['51 filters', batchSearchRowsSchema, { ...rows, chips: times(51, chip) }, false],
  ['an unknown operator', batchSearchRowsSchema, { ...rows, chips: [{ ...chip, op: '~' }] }, false],
  ['a list without a key column', screeningListCreateSchema, list, true],
  ['a list that leaves its key column open', screeningListCreateSchema, { ...list, keyColumn: undefined }, false],
  [
    'a filter for empty cells',
    screeningListCreateSchema,
    { ...list, rowFilter: { column: 'Country', values: [''] } },
    true,
  ],
  ['a filter for nothing', screeningListCreateSchema, { ...list, rowFilter: { column: 'Country', values: [] } }, false],
  ['a run of an agent', screeningListRunSchema, { listId, runId: `mcp-${listId}` }, true],
  ['a run that names another folder', screeningListRunSchema, { listId, runId: '../../settings' }, false],
  ['an export of everything', dataExportOptionsSchema, options, true],
  ['an export that leaves its limit open', dataExportOptionsSchema, { ...options, limit: undefined }, false],
  ['six parts in fifteen pairs', assessmentRequestSchema, assessment({}), true],
  ['a seventh part', assessmentRequestSchema, assessment({ parts: times(7, part) }), false],
  ['a sixteenth pair', assessmentRequestSchema, assessment({ pairs: times(16, pair) }), false],
  ['30 words for 255 fields', fieldAssignmentRequestSchema, assignment(255, 30), true],
  ['a 31st word', fieldAssignmentRequestSchema, assignment(1, 31), false],
  ['no word', fieldAssignmentRequestSchema, assignment(1, 0), false],
  ['a 256th field', fieldAssignmentRequestSchema, assignment(256, 1), false],
  ['a key of blanks', toolApiKeySchema, { tool: 'jev', apiKey: '   ' }, false],
])('%s', (_case, schema, payload, passes) => {
  expect(schema.safeParse(payload).success).toBe(passes);
});
