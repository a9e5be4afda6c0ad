import type { BatchSearchHit, BatchSearchResult, BatchSearchRow, BatchSearchRowCounts } from './batch-search.ts';
import { INPUT_PREFIX } from './batch-search-table.ts';
import { toCsvLine } from './csv.ts';
import { cellOf } from './file-profile.ts';

/** A page that holds longer texts stands still for seconds: they are written into a file instead. */
const MAX_TEXT_LINES = 100_000;
const MAX_TEXT_BYTES = 50_000_000;

/** Whether a page can take the CSV of a run as one text. Each hit has a line, with all cells of its row. */
export function fitsIntoText({
  counts: { rows, hits },
  input: { sizeBytes },
}: {
  counts: Pick<BatchSearchRowCounts, 'rows' | 'hits'>;
  input: { sizeBytes: number };
}): boolean {
  const lines = rows + hits;
  return lines <= MAX_TEXT_LINES && (sizeBytes / rows) * lines <= MAX_TEXT_BYTES;
}

const HIT_COLUMNS = [
  'hitRank',
  'entityId',
  'entityLabel',
  'score',
  'hitScore',
  'rulesFired',
  'matchedRecordIds',
  'recordCount',
  'sources',
];

const text = (value: unknown): string => (value === undefined ? '' : String(value));

function hitCells(hit: BatchSearchHit | undefined): string[] {
  if (!hit) return HIT_COLUMNS.map(() => '');
  const { rank, entityId, label, score, hitScore, rulesFired = [], hitsByRecord = {}, recordCount, sources } = hit;
  const records = Object.keys(hitsByRecord).sort();
  return [
    String(rank),
    entityId,
    label,
    text(score),
    text(hitScore),
    rulesFired.join('|'),
    records.join('|'),
    String(recordCount),
    sources.join('|'),
  ];
}

/** A run as CSV, with a line for each hit and one for each row without any. The rows are read as they are written. */
export function* batchSearchCsv({ metadata }: BatchSearchResult, rows: Iterable<BatchSearchRow>): Generator<string> {
  const { columns } = metadata.input;
  const isCompared = metadata.list?.previousRunId !== undefined;
  yield toCsvLine([
    ...['row', 'status', ...(isCompared ? ['change'] : []), 'reason', 'error', ...HIT_COLUMNS, 'totalHits', 'moreHits'],
    ...columns.map((column) => INPUT_PREFIX + column),
  ]);
  for (const { row, status, change, reason, error, hits, totalHits, moreHits, input } of rows) {
    const start = [String(row), status, ...(isCompared ? [text(change?.kind)] : []), text(reason), text(error)];
    const end = [text(totalHits), text(moreHits), ...columns.map((column) => cellOf(input, column))];
    for (const hit of hits.length > 0 ? hits : [undefined])
      yield `\n${toCsvLine([...start, ...hitCells(hit), ...end])}`;
  }
}

/** A run as one JSON document: its whole record for an audit. */
export function* batchSearchJson(result: BatchSearchResult, rows: Iterable<BatchSearchRow>): Generator<string> {
  const { metadata, summary } = result;
  yield JSON.stringify({ metadata, summary }, null, 2).slice(0, -'\n}'.length);
  yield ',\n  "rows": [';
  let separator = '\n    ';
  for (const row of rows) {
    yield separator + JSON.stringify(row, null, 2).replaceAll('\n', '\n    ');
    separator = ',\n    ';
  }
  yield separator.startsWith(',') ? '\n  ]\n}' : ']\n}';
}
