/*
 * Keeps a finished run open so that its rows can be paged, exported, compared with an earlier run
 * and saved again. The row texts stay on disk; filtering and sorting work on the index in memory
 * and give places, and only the rows at those places are read and parsed. After a comparison, each
 * row that is read also gets its change, worked out from both files. The run owns these files
 * until it is closed, and generators handed out before must be drained by then.
 */
import type { BatchSearchResult, BatchSearchRow } from '../../../shared/batch-search.ts';
import { batchSearchCsv, batchSearchJson } from '../../../shared/batch-search-export.ts';
import { BatchSearchIndex } from '../../../shared/batch-search-index.ts';
import { type BatchSearchFilter, type BatchSearchPage, BatchSearchTable } from '../../../shared/batch-search-table.ts';
import type { FileRow } from '../../../shared/file-profile.ts';
import type { BatchSearchRowsRequest } from '../../../shared/ipc-contracts/screening.ts';
import type { RemovedRow, RowIdentity, ScreeningListRun, ScreeningRunDiff } from '../../../shared/screening-list.ts';
import { RowFile, runFilePieces } from './row-file.ts';
import { RunComparison } from './run-comparison.ts';
import type { FinishedRun } from './search-run.ts';

/**
 * The last filter's outcome, kept so that scrolling through pages doesn't filter and sort again.
 */
interface FilteredRows {
  key: string;
  /** The places of the rows that pass, in file order and as they are shown. */
  places: Uint32Array;
  shown: Uint32Array;
}

/** A run that has ended, as long as somebody looks at it. */
export class HeldRun {
  result: BatchSearchResult;
  /** Null for a run that was compared with none. */
  diff: ScreeningRunDiff | null = null;
  readonly #run: FinishedRun;
  #comparison: RunComparison | undefined;
  #table: BatchSearchTable | undefined;
  #filtered: FilteredRows | undefined;

  constructor(run: FinishedRun) {
    this.#run = run;
    this.result = run.result;
  }

  /** Reads a run that a screening list keeps. */
  static async open(path: string): Promise<HeldRun> {
    const inputs: FileRow[] = [];
    // Replaced as soon as the first line has told the number of rows; `inputs` is filled row by
    // row after that.
    let index = new BatchSearchIndex(inputs);
    const { result, rows } = await RowFile.open(path, ({ metadata }) => {
      index = new BatchSearchIndex(inputs, metadata.counts.rows);
      return (text, at) => {
        const row: BatchSearchRow = JSON.parse(text);
        inputs.push(row.input);
        index.set(at, row);
      };
    });
    return new HeldRun({ result, index, rows });
  }

  /** An earlier run whose file can't be read any more is as good as none. */
  async compareWith(
    { runId, configSha256 }: Pick<ScreeningListRun, 'runId' | 'configSha256'>,
    path: string,
    identity: RowIdentity,
  ): Promise<void> {
    const comparison = await RunComparison.with(path, this.#run, identity);
    if (!comparison) return;
    // The old comparison holds a file open, so it is closed as it is replaced.
    this.#comparison?.close();
    this.#comparison = comparison;
    // A run without a configuration counts as null here, so two such runs are not taken for
    // changed.
    const configChanged = configSha256 !== (this.result.metadata.config?.sha256 ?? null);
    this.diff = { previousRunId: runId, configChanged, counts: comparison.counts };
  }

  *removedRows(): Generator<RemovedRow> {
    if (this.#comparison) yield* this.#comparison.removedRows();
  }

  #read(at: number): BatchSearchRow {
    const row = this.#run.rows.read(at);
    // Put last, so that it replaces a change that the stored row may bring from an earlier
    // comparison.
    return this.#comparison ? { ...row, change: this.#comparison.changeOf(row, at) } : row;
  }

  page({ offset, limit, withProfiles = false, ...filter }: Omit<BatchSearchRowsRequest, 'runId'>): BatchSearchPage {
    this.#table ??= new BatchSearchTable(this.#run.index, this.result.metadata.input.columns);
    const { places, shown } = this.#filter(this.#table, filter);
    return {
      total: shown.length,
      rows: Array.from(shown.subarray(offset, offset + limit), (at) => this.#read(at)),
      ...(withProfiles && this.#table.view(places)),
    };
  }

  #filter(table: BatchSearchTable, filter: BatchSearchFilter): FilteredRows {
    const { status, chips = [], multiOnly = false, view = 'all', sort } = filter;
    // The defaults are filled in first, so that `{}` and `{ chips: [], view: 'all' }` have the
    // same key.
    const key = JSON.stringify([status, chips, multiOnly, view, sort]);
    if (this.#filtered?.key === key) return this.#filtered;
    const places = table.filtered(filter);
    this.#filtered = { key, places, shown: table.sorted(places, sort) };
    return this.#filtered;
  }

  *#rows({ view = 'all' }: Pick<BatchSearchFilter, 'view'> = {}): Generator<BatchSearchRow> {
    const { index } = this.#run;
    for (let at = 0; at < index.length; at++) {
      // The index knows the kind of change, so unchanged rows are passed over without reading
      // them.
      if (view === 'all' || index.changeOf(at) !== 'unchanged') yield this.#read(at);
    }
  }

  /** The whole run as a document, or the rows of it that changed. */
  document(format: 'csv' | 'json', filter?: Pick<BatchSearchFilter, 'view'>): Generator<string> {
    const write = format === 'csv' ? batchSearchCsv : batchSearchJson;
    return write(this.result, this.#rows(filter));
  }

  /** What a screening list keeps of it. */
  *file(): Generator<string> {
    const { rows, index } = this.#run;
    // Without a comparison the texts are copied as they lie on disk. With one, each row is parsed
    // and written anew to take in its change.
    const texts = this.#comparison
      ? this.#rows().map((row) => JSON.stringify(row))
      : index.inputs.values().map((_, at) => rows.textOf(at).toString());
    yield* runFilePieces(this.result, texts);
  }

  close(): void {
    // To be called once: a row file that is closed already throws.
    this.#run.rows.close();
    this.#comparison?.close();
  }
}
