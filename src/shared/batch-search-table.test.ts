/*
 * Checks filtering, sorting, profiling, summing up and exporting against one small run of five
 * rows. The rows go into one index, and one table is built over it; most expectations are literal
 * row numbers or totals worked out from these rows. Changing a row, a rule or a score of the
 * fixture therefore shifts results in several tests at once. The export tests take the plain rows
 * instead of the index, and the last test needs only sizes and counts.
 */
import { expect, it } from 'vitest';
import type { BatchSearchHit, BatchSearchResult, BatchSearchRow } from './batch-search.ts';
import { batchSearchCsv, batchSearchJson, fitsIntoText } from './batch-search-export.ts';
import { BatchSearchIndex } from './batch-search-index.ts';
import { hitsPerRowBins, summarizeBatchSearch } from './batch-search-summary.ts';
import { type BatchSearchFilter, BatchSearchTable } from './batch-search-table.ts';
import type { FilterChip } from './column-profile/filter-chip.ts';

/**
 * Every hit has two records and the same source unless `more` says otherwise, so three entities
 * amount to 6 records and 1 source.
 */
const hit = (entityId: string, rules: string[], more: Partial<BatchSearchHit> = {}): BatchSearchHit => ({
  rank: 1,
  entityId,
  label: `Label ${entityId}`,
  recordCount: 2,
  sources: ['crm'],
  hitScore: 0.456,
  rulesFired: rules,
  ...more,
});
/**
 * The status follows from the hits unless `more` replaces it. Each row also has a file column
 * called "status", which must not be mixed up with the outcome.
 */
const row = (
  number: number,
  name: string,
  hits: BatchSearchHit[],
  more: Partial<BatchSearchRow> = {},
): BatchSearchRow => ({
  row: number,
  input: { name, status: 'vip' },
  status: hits.length > 0 ? 'matched' : 'no-hit',
  hits,
  ...more,
});
const unchanged = { newRecords: [], lostRecords: [], entityMoves: [] };
/**
 * Row 1 hits E1 twice, row 3 hits E2 and E1, and row 5 hits E3 without a rule: five hits on three
 * entities, with only E1 shared. Rows 3 to 5 carry no change at all.
 */
const rows: BatchSearchRow[] = [
  row(1, 'anna 10', [hit('E1', ['NAME']), hit('E1', ['NAME', 'MAIL'])], {
    change: { kind: 'unchanged', ...unchanged },
  }),
  row(2, 'Ben', [], { change: { kind: 'new-row', ...unchanged } }),
  row(3, 'Ánna 9', [hit('E2', ['MAIL'], { hitScore: 1 }), hit('E1', ['MAIL', 'NAME', 'ID'])]),
  row(4, '', [], { status: 'skipped', reason: 'empty-row' }),
  row(5, 'Cy "x"', [hit('E3', [])], { moreHits: true }),
];
const index = new BatchSearchIndex(rows.map(({ input }) => input));
// Rows are settled in whatever order their answers come.
for (const at of [4, 0, 3, 1, 2]) index.set(at, rows[at]!);
const table = new BatchSearchTable(index, ['name', 'status']);
const chip = (field: string, value: string, more: Partial<FilterChip> = {}): FilterChip => ({
  ...{ id: '', field, op: '=', values: [value] },
  ...more,
});

// Expected values are row numbers from 1. Text search tells "Ánna" from "anna", so row 3 survives
// the exclusion of "anna", while sorting ignores the accent and reads 9 as less than 10. Rows 1
// and 5 tie on score and stay in file order. A file column can only be sorted by its prefixed id,
// so plain "name" changes nothing.
it.each<[string, BatchSearchFilter, number[]]>([
  ['everything', {}, [1, 2, 3, 4, 5]],
  ['a status, and not the column of that name', { chips: [chip('status', 'matched')] }, [1, 3, 5]],
  ['a file column named like an outcome', { chips: [chip('input.status', 'vip')], status: 'no-hit' }, [2]],
  ['an entity', { chips: [chip('entity', 'e1', { match: 'token' })] }, [1, 3]],
  ['all but an entity', { chips: [chip('entity', 'E1', { match: 'token', op: '!=' })] }, [2, 4, 5]],
  ['a rule', { chips: [chip('rules', 'ID', { match: 'token' })] }, [3]],
  ['several entities', { multiOnly: true }, [1, 3]],
  ['what changed, with rows that were compared with none', { view: 'changes' }, [2, 3, 4, 5]],
  ['a text in any cell, with the ids of entities', { chips: [chip('*', 'E2')] }, [3]],
  ['no such text', { chips: [chip('*', 'anna', { op: '!=' })] }, [2, 3, 4, 5]],
  ['no kinds of change by a text', { chips: [chip('*', 'new')] }, []],
  [
    'the most hits first, and equal ones as in the file',
    { sort: { column: 'entities', dir: 'desc' } },
    [1, 3, 5, 2, 4],
  ],
  [
    'the least hits first, and equal ones as in the file',
    { sort: { column: 'entities', dir: 'asc' } },
    [2, 4, 5, 1, 3],
  ],
  ['statuses in the order of every legend', { sort: { column: 'status', dir: 'asc' } }, [1, 3, 5, 2, 4]],
  ['texts as people sort them', { sort: { column: 'input.name', dir: 'asc' } }, [4, 3, 1, 2, 5]],
  ['scores', { sort: { column: 'score', dir: 'desc' }, status: 'matched' }, [3, 1, 5]],
  ['no unknown column', { sort: { column: 'name', dir: 'desc' } }, [1, 2, 3, 4, 5]],
])('filters and sorts by %s', (_case, filter, expected) => {
  // Sorting gets the places that passed the filter. They are copied into a plain array, since
  // `toEqual` tells a typed array from an ordinary one.
  const shown = table.sorted(table.filtered(filter), filter.sort);
  expect(Array.from(shown, (at) => at + 1)).toEqual(expected);
});

it('takes rows without cells, whatever the columns are called', () => {
  // Every object inherits something called `constructor`. The first row has no such cell of its
  // own and must count as empty rather than yield the inherited function.
  const broken = new BatchSearchIndex([{}, { constructor: 'Anna' } as unknown as Record<string, string>]);
  const { profiles } = new BatchSearchTable(broken, ['constructor']).view(Uint32Array.of(0, 1));
  expect(profiles['input.constructor']).toMatchObject({ total: 2, empty: 1 });
});

it('describes the rows that are left', () => {
  const { columns, profiles, counts, shared, sharedRows } = table.view(table.filtered({ status: 'matched' }));
  expect(columns.map(({ id, label }) => [id, label])).toEqual([
    ...['status', 'entities', 'score', 'rules'].map((id) => [id, '']),
    ['input.name', 'name'],
    ['input.status', 'status'],
  ]);
  // Row 5 has no rules, which leaves two valid cells of three. Cells are split into tokens, so the
  // distinct values are ID, MAIL and NAME and not whole combinations.
  expect(profiles.rules).toMatchObject({ total: 3, valid: 2, distinct: 3, match: 'token' });
  expect(counts).toMatchObject({ rows: 3, matched: 3, noHit: 0, hits: 5, uniqueEntities: 3 });
  const entity = { entityId: 'E1', label: 'Label E1', recordCount: 2, sources: ['crm'] };
  // The rules are gathered over all hits on E1, from both rows, and sorted.
  expect(shared).toEqual([{ ...entity, rows: 2, rowNumbers: [1, 3], rules: ['ID', 'MAIL', 'NAME'] }]);
  expect(sharedRows).toBe(2);
});

it('sums up a run', () => {
  const options = { columnMapping: { name: 'lastName' }, contextColumns: ['status'], hitScore: true };
  // Rows 1 and 3 fall into 2–5, while row 5 goes to the open bin because of `moreHits`. MAIL and
  // NAME tie at three hits and are ordered by id. The hit on E3 has no rule and is missing from
  // `corroboration`, whose counts add up to 4 of 5 hits. Row 4 has an empty name, hence 4 filled.
  expect(summarizeBatchSearch(index, options)).toMatchObject({
    hitsPerRow: [
      { from: 1, to: 1, count: 0 },
      { from: 2, to: 5, count: 2 },
      { from: 6, to: 99, count: 0 },
      { from: 100, to: null, count: 1 },
    ],
    rules: [
      { id: 'MAIL', hits: 3, rows: 2, alone: 1 },
      { id: 'NAME', hits: 3, rows: 2, alone: 1 },
      { id: 'ID', hits: 1, rows: 1, alone: 0 },
    ],
    corroboration: { one: 2, two: 1, threePlus: 1 },
    resolution: { hits: 5, uniqueEntities: 3, records: 6, sources: 1 },
    context: [{ column: 'status', values: [{ value: 'vip', rows: 5, matched: 3 }], other: null }],
    fillRates: [{ column: 'name', fieldId: 'lastName', filled: 4 }],
  });
  const deciles = summarizeBatchSearch(index, options).topHitScore?.map(({ count }) => count);
  // The two scores of 0.456 are in the fifth bin, and the 1 of row 3 is in the last.
  expect(deciles).toEqual([0, 0, 0, 0, 2, 0, 0, 0, 0, 1]);
  expect([1, 2, 3].map((cap) => hitsPerRowBins(cap).map(({ from, to }) => [from, to]))).toEqual([
    [[1, null]],
    [
      [1, 1],
      [2, null],
    ],
    [
      [1, 1],
      [2, 2],
      [3, null],
    ],
  ]);
});

it('writes documents that hold everything', () => {
  const result = {
    metadata: { input: { columns: ['name', 'status'] }, list: { previousRunId: 'before' } },
    summary: { rules: [] },
  } as unknown as BatchSearchResult;
  // U+2028 is a line separator that JSON allows unescaped inside strings, so the joined pieces
  // must carry it just as `JSON.stringify` does.
  const odd = row(6, 'a\u2028b', []);
  const json = [...batchSearchJson(result, [...rows, odd])].join('');
  expect(json).toBe(JSON.stringify({ ...result, rows: [...rows, odd] }, null, 2));
  expect([...batchSearchJson(result, [])].join('')).toBe(JSON.stringify({ ...result, rows: [] }, null, 2));
  // A row takes one line per hit, and a row without hits still gets one. Quotes surround the rules
  // as a cell of several, and no line break follows the last line.
  expect([...batchSearchCsv(result, rows.slice(1, 3))].join('').split('\n')).toEqual([
    'row,status,change,reason,error,hitRank,entityId,entityLabel,score,hitScore,rulesFired,matchedRecordIds,recordCount,sources,totalHits,moreHits,input.name,input.status',
    '2,no-hit,new-row,,,,,,,,,,,,,,Ben,vip',
    '3,matched,,,,1,E2,Label E2,,1,MAIL,,2,crm,,,Ánna 9,vip',
    '3,matched,,,,1,E1,Label E1,,0.456,"MAIL|NAME|ID",,2,crm,,,Ánna 9,vip',
  ]);
});

// In the last case a row averages 100,000 bytes; repeated for 1,000 hits, that comes to about 100
// million, although the lines are few.
it.each([
  ['a usual run', { rows: 20_000, hits: 60_000 }, 5_000_000, true],
  ['too many lines', { rows: 20_000, hits: 90_000 }, 5_000_000, false],
  ['few lines with long cells, which each hit repeats', { rows: 200, hits: 1_000 }, 20_000_000, false],
])('knows whether the page can take the text of %s', (_case, counts, sizeBytes, fits) => {
  expect(fitsIntoText({ counts, input: { sizeBytes } })).toBe(fits);
});
