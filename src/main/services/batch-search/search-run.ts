/*
 * Searches the rows of a screened file in an entity engine, several at a time, and writes each
 * outcome to disk and into an index. Rows that can't be searched are settled first; the places of
 * the others go through a pool, where rows with equal parameters share recent answers. Cancelling,
 * a lost connection, a refused rule set or too many errors stop the pool through one signal, and
 * the run still ends with a result. Rows that were not reached are then written as not run, before
 * the counts and metadata are made. Only a failure outside a row's search, such as a write that
 * fails, rejects the whole run.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import {
  type BatchSearchFailure,
  type BatchSearchMetadata,
  type BatchSearchProgress,
  type BatchSearchResult,
  type BatchSearchRow,
  MAX_HITS_PER_ROW,
} from '../../../shared/batch-search.ts';
import { BatchSearchIndex } from '../../../shared/batch-search-index.ts';
import type { BatchSearchIssue } from '../../../shared/batch-search-preflight.ts';
import { countBatchSearchRows, summarizeBatchSearch } from '../../../shared/batch-search-summary.ts';
import { type DateOrders, dateOrdersOf, withYearsFirst } from '../../../shared/date-orders.ts';
import type { EntityEngine, FoundEntity, SearchPage } from '../../../shared/entity-engine.ts';
import { messageOf } from '../../../shared/error-message.ts';
import { cellOf } from '../../../shared/file-profile.ts';
import { FULL_NAME_FIELD, fullNameMode, supportsFullName } from '../../../shared/full-name.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { BatchSearchRequest } from '../../../shared/ipc-contracts/screening.ts';
import { mapWithPool } from '../../../shared/pool.ts';
import { mapRowToRecord } from '../../../shared/row-record.ts';
import { fieldsOfRule, type IndexedRuleSet } from '../../../shared/rule-fields.ts';
import { thinned } from '../../../shared/thinned.ts';
import { Turns } from '../../../shared/turns.ts';
import { isThrottled, withPatience } from '../../external/busy-instance.ts';
import { createInstanceEngine, SearchRulesError } from '../../external/instance-engine.ts';
import type { InstanceTarget } from '../../external/transport.ts';
import type { IndexedRow } from '../../file-reader/read-rows.ts';
import { LostConnectionError } from '../../vandrel/http-query.ts';
import { localEntityEngine } from '../engine-access/local-entity-engine.ts';
import { type HitReader, hitReader } from './found-hits.ts';
import { RecentAnswers } from './recent-answers.ts';
import { RowFile } from './row-file.ts';
import type { ScreenedFile } from './screened-file.ts';
import type { SearchTarget } from './search-target.ts';

const PROGRESS_MS = 250;
/**
 * Counted in the order in which searches end, not in that of the file. One answer sets the count
 * back to 0.
 */
const MAX_CONSECUTIVE_ERRORS = 25;
/** Searches under way when a run is cancelled have so long to end. Those by a country alone take seconds. */
const LAST_ANSWERS_MS = 200;
/** An engine that ended refuses connections some time before the main process hears of it. */
const END_HEARD = { withinMs: 5000, everyMs: 100 };

export interface SearchJob {
  request: BatchSearchRequest;
  ambletVersion: string;
  target: SearchTarget;
  /** The main process sets it to 0 as soon as the target is connected no more. */
  isConnected: Int32Array;
  /** It was cancelled before it began. */
  isCanceled: boolean;
  /** Where the rows may lie until the run is given up. */
  rowsPath: string;
}

export interface SearchRunOptions {
  file: ScreenedFile;
  ruleSet: IndexedRuleSet | null | undefined;
  warnings: BatchSearchIssue[];
  /** For an instance that runs elsewhere. */
  token: InstanceTarget['token'];
  signal: AbortSignal;
  onProgress: (progress: BatchSearchProgress) => void;
}

export interface FinishedRun {
  result: BatchSearchResult;
  index: BatchSearchIndex;
  rows: RowFile;
}

/**
 * Has neither the row's number nor its cells, so that rows asking the same can share one.
 */
type Outcome = Omit<BatchSearchRow, 'row' | 'input'>;

/** The columns that are searched by, with what they are searched in. */
function effectiveMapping(wanted: ColumnMapping, columns: readonly string[], searchFields: readonly string[]) {
  // `FULL_NAME_FIELD` is no search field itself, so it passes when the fields it needs can be
  // searched. A mapped column that the file lacks is dropped.
  const isSearched = ([column, target]: [string, string]) =>
    columns.includes(column) &&
    (target === FULL_NAME_FIELD ? supportsFullName(searchFields) : searchFields.includes(target));
  return Object.fromEntries(Object.entries(wanted).filter(isSearched));
}

/** Searches every row of a file, and ends with all of them however far it came. */
export async function searchRows(job: SearchJob, options: SearchRunOptions): Promise<FinishedRun> {
  // Belongs to this function until the run succeeds; from then on whoever gets the `FinishedRun`
  // has to close it.
  const rows = RowFile.create(job.rowsPath, options.file.rows.length);
  try {
    return await new SearchRun(job, options, rows).run();
  } catch (error) {
    rows.close();
    throw error;
  }
}

class SearchRun {
  readonly #job: SearchJob;
  readonly #options: SearchRunOptions;
  readonly #rows: RowFile;
  readonly #index: BatchSearchIndex;
  readonly #engine: EntityEngine;
  readonly #hitsOf: HitReader;
  readonly #columnMapping: ColumnMapping;
  readonly #fullName: ReturnType<typeof fullNameMode>;
  readonly #progress: BatchSearchProgress;
  readonly #tellProgress: () => void;
  readonly #startedAt = new Date().toISOString();
  /** Ends the run, by the user's wish or for a reason of its own. */
  readonly #stop = new AbortController();
  /** The requests under way. One signal for all of them would keep each in its list of listeners. */
  readonly #requests = new Set<AbortController>();
  /**
   * Stays empty for the local engine, for which no orders are read.
   */
  #dateOrders: DateOrders = new Map();
  /**
   * Once this is set, a search that fails is not recorded as an error of its row.
   */
  #hasDropped = false;
  #failure: BatchSearchFailure | undefined;
  readonly #lately = new RecentAnswers<Outcome>();
  /**
   * Wrapped in an object, so that even a thrown `undefined` counts as a reason.
   */
  #broken: { reason: unknown } | undefined;
  #errorsInARow = 0;

  constructor(job: SearchJob, options: SearchRunOptions, rows: RowFile) {
    const { request, target } = job;
    const { file, token, onProgress } = options;
    this.#job = job;
    this.#options = options;
    this.#rows = rows;
    this.#index = new BatchSearchIndex(file.rows.map(({ values }) => values));
    // Only the engine of an instance has a `schema`, which tells the two apart here and further
    // down.
    this.#engine =
      'schema' in target.engine
        ? createInstanceEngine({ apiUrl: target.engine.apiUrl, token }, target.engine.schema, target.engine.rules)
        : localEntityEngine(target.engine);
    this.#hitsOf = hitReader(target.recordConfig);
    this.#columnMapping = effectiveMapping(
      request.columnMapping,
      file.columns,
      target.searchFields.map(({ id }) => id),
    );
    this.#fullName = fullNameMode(target.ruleConfig?.raw, this.#columnMapping);
    const none = { done: 0, matched: 0, noHit: 0, skipped: 0, filtered: 0, errors: 0 };
    this.#progress = { runId: request.runId, phase: 'searching', total: file.rows.length, ...none };
    // Hands out a copy, since the counts are changed in place.
    this.#tellProgress = thinned(PROGRESS_MS, () => onProgress({ ...this.#progress }));
  }

  async run(): Promise<FinishedRun> {
    const { signal, onProgress } = this.#options;
    // No new rows begin from here on, but answers that come within `LAST_ANSWERS_MS` are still
    // kept. What is open after that is aborted.
    const cancel = () => {
      this.#stop.abort();
      setTimeout(() => this.#drop(), LAST_ANSWERS_MS);
    };
    // A signal that is aborted already fires no event any more, so the listener alone would miss
    // it.
    if (signal.aborted) cancel();
    signal.addEventListener('abort', cancel);
    try {
      await this.#readDateOrders();
      const queue = await this.#queue();
      this.#tellProgress();
      const { concurrency } = this.#job.target;
      await mapWithPool(queue, concurrency, (at) => this.#searchRow(at), { signal: this.#stop.signal });
      // Thrown only after the pool has ended, because `searchRows` closes the row file when it
      // gets this error.
      if (this.#broken) throw this.#broken.reason;
    } finally {
      signal.removeEventListener('abort', cancel);
    }
    // Has to follow the pool: it takes each row without a text for one that was not run.
    await this.#writeRest();
    const result = this.#result();
    const { outcome, error } = result.metadata;
    const phase = outcome === 'complete' ? 'done' : outcome;
    onProgress({ ...this.#progress, phase, ...(error && { error }) });
    return { result, index: this.#index, rows: this.#rows };
  }

  /** An instance may read dates in one form alone. The local engine reads them as people write them. */
  async #readDateOrders(): Promise<void> {
    const { engine } = this.#job.target;
    if (!('schema' in engine)) return;
    const parameters = this.#options.file.rows.values().map(({ values }) => this.#parametersOf(values));
    this.#dateOrders = await dateOrdersOf(parameters, engine.schema.search);
  }

  /** Settles the rows that can't be searched, and gives the places of the others. */
  async #queue(): Promise<number[]> {
    const queue: number[] = [];
    const turns = new Turns();
    for (const [at, row] of this.#options.file.rows.entries()) {
      // Also so that a run that was cancelled while its file was read hears of it.
      if (turns.isOver) await turns.next();
      const outcome = this.#withoutSearch(row);
      if (!outcome) {
        queue.push(at);
        continue;
      }
      this.#settle(at, outcome);
      this.#progress[outcome.status === 'filtered' ? 'filtered' : 'skipped']++;
    }
    return queue;
  }

  /**
   * The first reason that fits is given. A blank row is therefore skipped as empty even if the row
   * filter would leave it out, and a row is called unsearchable only after it has passed the
   * filter.
   */
  #withoutSearch({ values, parseError }: IndexedRow): Outcome | undefined {
    const skipped = (reason: BatchSearchRow['reason']): Outcome => ({ status: 'skipped', reason: reason!, hits: [] });
    if (parseError !== undefined) return { ...skipped('unparseable'), error: parseError };
    if (Object.values(values).every((value) => value.trim() === '')) return skipped('empty-row');
    const { rowFilter } = this.#job.request;
    // The cell is trimmed, the filter's values are not: a value with a space at its end matches
    // nothing.
    if (rowFilter && !rowFilter.values.includes(cellOf(values, rowFilter.column).trim())) {
      return { status: 'filtered', hits: [] };
    }
    return Object.keys(this.#parametersOf(values)).length === 0 ? skipped('no-searchable-value') : undefined;
  }

  #parametersOf(values: IndexedRow['values'], mode = this.#fullName) {
    return mapRowToRecord(values, this.#columnMapping, mode);
  }

  async #searchRow(at: number): Promise<void> {
    try {
      await this.#findHits(at);
    } catch (reason) {
      // No row can be kept any more, as on a full disk. The others under way have to end before the file is closed.
      this.#broken ??= { reason };
      this.#stop.abort();
      this.#drop();
    }
  }

  async #findHits(at: number): Promise<void> {
    const { values } = this.#options.file.rows[at]!;
    let outcome: Outcome;
    try {
      // The key holds only what is searched by. Two rows that differ in other columns have the
      // same key, so the second gets the first one's outcome if it comes soon enough.
      outcome = await this.#lately.ask(JSON.stringify(this.#parametersOf(values)), () => this.#search(values));
      this.#errorsInARow = 0;
    } catch (error) {
      // The row is left without an outcome, and `#writeRest` marks it as not run.
      if (this.#hasDropped) return;
      const message = messageOf(error);
      // A broken connection may be the first sign that the engine ended. Waiting for the main
      // process to say so keeps this from being counted as an error of the row.
      if (error instanceof LostConnectionError) await this.#hearOfTheEnd();
      if (this.#hasLostConnection()) return;
      // The rule set is the same for each row, so the run ends here instead of failing row by row.
      if (error instanceof SearchRulesError) return this.#fail('rule-set', message);
      outcome = { status: 'error', error: message, hits: [] };
      this.#errorsInARow++;
      // Searches under way can fail after this one, too, and pass the limit without reporting it
      // again. The row that reaches it is still recorded as an error.
      if (this.#errorsInARow === MAX_CONSECUTIVE_ERRORS) {
        this.#fail('too-many-errors', `${MAX_CONSECUTIVE_ERRORS} rows in a row failed: ${message}`);
      }
    }
    // What came from another engine, or may have, is no answer.
    if (this.#hasLostConnection()) return;
    this.#settle(at, outcome);
    this.#progress[outcome.status === 'error' ? 'errors' : outcome.status === 'matched' ? 'matched' : 'noHit']++;
    this.#tellProgress();
  }

  async #search(values: IndexedRow['values']): Promise<Outcome> {
    const { target, request } = this.#job;
    const { hitPageSize: pageSize } = target;
    const searchRules = request.searchRules?.trim() || 'default';
    const parameters = this.#parametersOf(values);
    const entities: FoundEntity[] = [];
    let total: number | undefined;
    // With pages of 10 and a total of 20, the second page ends the loop. Without a total, a full
    // second page leads to a third request, and a page that isn't full ends it.
    for (let page = 1; entities.length < MAX_HITS_PER_ROW; page++) {
      // The hits so far are not used then: `#findHits` asks the same before it settles the row.
      if (this.#hasLostConnection()) break;
      const found = await this.#ask((signal) =>
        this.#engine.search(withYearsFirst(parameters, this.#dateOrders), {
          page,
          pageSize,
          searchRules: searchRules === 'default' ? undefined : searchRules,
          strictRules: true,
          signal,
        }),
      );
      entities.push(...found.entities);
      // A later page that brings no total leaves the earlier one standing.
      total = found.totalCount ?? total;
      if (found.entities.length < pageSize || entities.length >= (total ?? Number.POSITIVE_INFINITY)) break;
    }
    // Pages are added whole, so the last one may go beyond the maximum.
    const kept = entities.slice(0, MAX_HITS_PER_ROW);
    // In `engine` mode the full name is searched in one piece, so the parameters are built again
    // in `split` mode to compare them with the records.
    const query = this.#fullName === 'engine' ? this.#parametersOf(values, 'split') : parameters;
    // Without a total, a list that reached the maximum is taken to have more behind it. With a
    // total of 23 and 23 kept, there are none.
    const moreHits = total === undefined ? kept.length === MAX_HITS_PER_ROW : total > kept.length;
    return {
      status: kept.length > 0 ? 'matched' : 'no-hit',
      hits: this.#hitsOf(kept, query),
      ...(total !== undefined && { totalHits: total }),
      ...((total !== undefined || moreHits) && { moreHits }),
    };
  }

  async #ask(search: (signal: AbortSignal) => Promise<SearchPage>): Promise<SearchPage> {
    const request = new AbortController();
    const { signal } = request;
    this.#requests.add(request);
    // `#drop` aborts only the requests it finds in the set. One that begins later has to be
    // aborted here.
    if (this.#hasDropped) request.abort();
    try {
      // An instance that others use, too, may be asked too often.
      const mayPass = (error: unknown) => 'schema' in this.#job.target.engine && isThrottled(error);
      return await withPatience(() => search(signal), { mayPass, signal: this.#stop.signal });
    } finally {
      this.#requests.delete(request);
    }
  }

  /** Gives up the searches under way. */
  #drop(): void {
    // Set before the requests are aborted, so that their errors are known as a consequence of
    // this.
    this.#hasDropped = true;
    for (const request of this.#requests) request.abort();
  }

  async #hearOfTheEnd(): Promise<void> {
    const { withinMs, everyMs } = END_HEARD;
    // Looks up to 50 times, 100 ms apart, and stops as soon as the connection is reported as gone.
    for (let ms = 0; ms < withinMs && this.#isConnected; ms += everyMs) await sleep(everyMs);
  }

  get #isConnected(): boolean {
    // Another thread changes this value during the run, so it is read anew with `Atomics` each
    // time.
    return Atomics.load(this.#job.isConnected, 0) === 1;
  }

  /**
   * More than a question: when the connection is gone, this also fails the run and gives up its
   * requests.
   */
  #hasLostConnection(): boolean {
    if (this.#isConnected) return false;
    this.#fail('connection-changed', 'The profile disconnected or changed during the run.');
    this.#drop();
    return true;
  }

  /** The first reason holds: others follow from it. */
  #fail(code: BatchSearchFailure['code'], detail: string): void {
    // After a cancel the signal is aborted already, so a connection lost later leaves the outcome
    // as canceled.
    if (!this.#stop.signal.aborted) this.#failure = { code, detail };
    this.#stop.abort();
  }

  #settle(at: number, outcome: Outcome): void {
    const { row, values } = this.#options.file.rows[at]!;
    // Written first: if this throws, the row is neither in the index nor counted as done.
    this.#rows.write(at, { row, input: values, ...outcome });
    this.#index.set(at, outcome);
    this.#progress.done++;
  }

  async #writeRest(): Promise<void> {
    const turns = new Turns();
    for (const [at, { row, values }] of this.#options.file.rows.entries()) {
      if (turns.isOver) await turns.next();
      if (!this.#rows.has(at)) this.#rows.write(at, { row, input: values, status: 'not-run', hits: [] });
    }
    // The last rows may still wait in memory, and can be read from the file only after this.
    this.#rows.flush();
  }

  #result(): BatchSearchResult {
    const { request, target, ambletVersion } = this.#job;
    const { file, ruleSet, warnings } = this.#options;
    const { searchRules: _, ...capabilities } = target.capabilities;
    const columnMapping = this.#columnMapping;
    // Includes columns that were mapped but can't be searched by. `hasOwn` keeps a column named
    // `constructor` from passing as mapped.
    const contextColumns = file.columns.filter((column) => !Object.hasOwn(columnMapping, column));
    const searchRules = request.searchRules?.trim() || 'default';
    const { fileName, sha256, sizeBytes, columns } = file;
    // For `outcome`, the failure is looked at before the signal, since `#fail` aborts the signal
    // as well and the run would otherwise pass as canceled.
    const metadata: BatchSearchMetadata = {
      runId: request.runId,
      ambletVersion,
      profile: target.profile,
      searchRules: { requested: searchRules, used: searchRules },
      config: target.ruleConfig?.version ?? null,
      input: { fileName, sha256, sizeBytes, rows: file.rows.length, columns },
      columnMapping,
      contextColumns,
      maxHitsPerRow: MAX_HITS_PER_ROW,
      ruleFields: Object.fromEntries(ruleSet?.rules.map((rule) => [rule.id, fieldsOfRule(rule)]) ?? []),
      ...(Object.values(columnMapping).includes(FULL_NAME_FIELD) && { fullName: this.#fullName }),
      capabilities,
      startedAt: this.#startedAt,
      finishedAt: new Date().toISOString(),
      outcome: this.#failure ? 'failed' : this.#stop.signal.aborted ? 'canceled' : 'complete',
      ...(this.#failure && { error: this.#failure }),
      counts: countBatchSearchRows(this.#index),
      warnings,
    };
    const { hitScore } = capabilities;
    return { metadata, summary: summarizeBatchSearch(this.#index, { columnMapping, contextColumns, hitScore }) };
  }
}
