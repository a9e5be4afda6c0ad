/*
 * Checks what holds a regularly screened file together: row keys first, then the comparison of two
 * file versions by those keys, then that of one row's results in two runs. The small builders
 * below make rows and hits, so each case names only what matters to it. Names and expiry dates of
 * lists follow.
 */
import { expect, it } from 'vitest';
import type { BatchSearchHit, BatchSearchRow, RowChange } from './batch-search.ts';
import { screeningListCreateSchema } from './ipc-contracts/screening.ts';
import { changeOfRow, diffVersions, listNameFor, mappedValues, rowKeys, screeningExpiresAt } from './screening-list.ts';

/**
 * Only name counts as searched: mappedValues skips the columns without a field, so differing notes
 * change nothing.
 */
const columnMapping = { name: 'lastName', id: '', note: '' };
const byKey = { keyColumn: 'id', columnMapping };
const rows = (...cells: [id: string, name: string][]) => cells.map(([id, name]) => ({ id, name, note: `${id}?` }));

it('gives every row an identity of its own, and a key to no other row', () => {
  // The second "a", trimmed, would be "a#2", but the third row owns that key, so it becomes "a#3"
  // and the last one "a#4". Rows without a key fall back to their trimmed values.
  expect(rowKeys(rows(['a', 'x'], [' a ', 'y'], ['a#2', 'z'], ['', ' x '], ['', 'x'], ['a', 'x']), byKey)).toEqual([
    'k:a',
    'k:a#3',
    'k:a#2',
    'v:["x"]',
    'v:["x"]#2',
    'k:a#4',
  ]);
});

it('counts what a newer file changes', () => {
  const earlier = rows(['1', 'x'], ['2', 'y'], ['3', 'z']);
  const newer = rows(['3', 'z '], ['2', 'Y'], ['4', 'x']);
  // By id, "z " equals "z" once trimmed, but "Y" differs from "y": case counts. Row 4 is added and
  // row 1 removed.
  expect(diffVersions(earlier, newer, byKey)).toEqual({ added: 1, removed: 1, changed: 1, unchanged: 1 });
  // Without a key column the values are the key, so "x" is found again under another id, and "Y"
  // is one added and one removed. Nothing can count as changed.
  expect(diffVersions(earlier, newer, { keyColumn: null, columnMapping })).toEqual({
    ...{ added: 1, removed: 1, changed: 0, unchanged: 2 },
  });
});

it.each(['/in/.csv', '/in/ .csv', `/in/${'long '.repeat(50)}.csv`])('has a name for the list of %s', (path) => {
  // Asks the schema itself, so that the cut in listNameFor and the limit on creation can't drift
  // apart.
  expect(screeningListCreateSchema.shape.name.safeParse(listNameFor(path)).success).toBe(true);
});

/**
 * Without records, hitsByRecord is left out altogether, and the hit counts as the record
 * "entity:D" for entity D.
 */
const hit = (entityId: string, ...records: string[]): BatchSearchHit => ({
  rank: 1,
  entityId,
  label: `Label ${entityId}`,
  recordCount: 1,
  sources: [],
  ...(records.length > 0 && { hitsByRecord: Object.fromEntries(records.map((id) => [id, ['RULE']])) }),
});
/**
 * The random note differs in every row built, so "unchanged" also proves that unmapped columns are
 * ignored.
 */
const row = (hits: BatchSearchHit[], more: Partial<BatchSearchRow> = {}): BatchSearchRow => ({
  row: 1,
  input: { id: '1', name: 'x', note: String(Math.random()) },
  status: hits.length > 0 ? 'matched' : 'no-hit',
  hits,
  ...more,
});

// Values are compared before statuses, and statuses before hits. With moreHits, a difference
// proves nothing, but equal records still count as unchanged. If records are both found and lost,
// new-match wins, and A is listed as losing one though it still matches.
it.each<[string, BatchSearchRow | undefined, BatchSearchRow, Partial<RowChange>]>([
  ['a new row', undefined, row([]), { kind: 'new-row' }],
  [
    'another searched value',
    row([], { input: { name: 'y' } }),
    row([]),
    { kind: 'row-changed', previousInput: { name: 'y' } },
  ],
  ['a search that failed', row([hit('A', 'a')]), row([], { status: 'error' }), { kind: 'not-compared' }],
  ['one that was never searched', row([], { status: 'not-run' }), row([hit('A', 'a')]), { kind: 'not-compared' }],
  ['the same again', row([hit('A', 'a', 'b')]), row([hit('A', 'b', 'a')]), { kind: 'unchanged' }],
  [
    'records in another entity',
    row([hit('A', 'a'), hit('B', 'b')]),
    row([hit('B', 'a', 'b')]),
    { kind: 'unchanged', entityMoves: [{ recordId: 'a', from: 'A', to: 'B' }] },
  ],
  [
    'one found and one lost',
    row([hit('A', 'a', 'b'), hit('C', 'c')]),
    row([hit('A', 'a'), hit('C', 'c'), hit('D')]),
    {
      kind: 'new-match',
      newRecords: ['entity:D'],
      lostRecords: ['b'],
      lostEntities: [{ entityId: 'A', label: 'Label A' }],
    },
  ],
  ['one lost', row([hit('A')]), row([]), { kind: 'match-lost', lostRecords: ['entity:A'] }],
  [
    'others beyond those that are kept',
    row([hit('A', 'a')], { moreHits: true }),
    row([hit('B', 'b')]),
    { kind: 'not-compared' },
  ],
  ['the same of many', row([hit('A', 'a')], { moreHits: true }), row([hit('A', 'a')]), { kind: 'unchanged' }],
])('tells %s', (_case, previous, now, expected) => {
  // The table has the earlier row first, changeOfRow the later one. Only the properties named in a
  // case are checked.
  expect(changeOfRow(now, previous, mappedValues(columnMapping))).toMatchObject(expected);
});

it.each([
  [
    'some days after its last run',
    { permanent: false, runs: [{ finishedAt: '2026-03-05T12:00:00.000Z' }] },
    '2026-03-07',
  ],
  ['some days after it was made', { permanent: false, runs: [] }, '2026-03-03'],
  ['never when it is pinned', { permanent: true, runs: [] }, undefined],
  ['never when nobody said so', { runs: [] }, undefined],
])('lets a list go %s', (_case, list, day) => {
  const expiresAt = screeningExpiresAt({ createdAt: '2026-03-01T12:00:00.000Z', ...(list as { runs: [] }) }, 2);
  // A pinned list yields null, which the optional chain turns into undefined; the others get two
  // days on top.
  expect(expiresAt?.toISOString().slice(0, 10)).toBe(day);
});
