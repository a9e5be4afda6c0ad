/*
 * Has a cloud instance's entities listed by an analytics query, stores the result on disk and
 * answers questions from there. A run goes from the check through the query and the download to
 * the replacement of the stored list, and each step publishes a status. Runs share one
 * AbortController: a new run or a cancel aborts the one before, and whatever that still reports is
 * dropped. The reading methods look at neither status nor run, so an earlier list stays readable
 * while a new one is made or after it failed.
 */
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { messageOf } from '../../../shared/error-message.ts';
import type {
  DatasetsErrorCode,
  DatasetsStatus,
  EntityListMatches,
  EntityListPage,
  ExternalSourceOverlap,
} from '../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../shared/ipc-contracts/external.ts';
import { thinned } from '../../../shared/thinned.ts';
import { broadcast } from '../../broadcast.ts';
import { failureText } from '../../failure-text.ts';
import { log } from '../../logger.ts';
import { SaasApiError } from '../../saas/graphql-post.ts';
import { checkAnalytics, runAthenaQuery } from '../analytics.ts';
import { AthenaError, openAthenaResult } from '../analytics-result.ts';
import { EntityListBuilder } from './entity-list/builder.ts';
import { isEntityList } from './entity-list/reader.ts';
import { buildStatement } from './statement.ts';
import { downloadPath, type EntityListMeta, readOverlap, StoredLists } from './stored-lists.ts';

const FILTER_LIMIT = 500;
const PROGRESS_THROTTLE_MS = 250;
/**
 * Only for a run that isn't forced; a forced one passes 0.
 */
const REUSE_MINUTES = 60;
const IDLE: DatasetsStatus = { instanceId: null, phase: 'idle', totalCount: null };

class DatasetsError extends Error {
  override readonly name = 'DatasetsError';
  readonly code: 'download-failed';

  /**
   * The code is the message too, so classify hands it on as the detail.
   */
  constructor(code: DatasetsError['code'], options?: ErrorOptions) {
    super(code, options);
    this.code = code;
  }
}

/**
 * Only an unknown error gets its detail from failureText; for the others the message stands as it
 * is.
 */
function classify(error: unknown): { code: DatasetsErrorCode; detail: string } {
  const detail = messageOf(error);
  const codeOf = (): DatasetsErrorCode => {
    if (error instanceof DatasetsError) return error.code;
    // An abort has no code of its own among those shown to the user.
    if (error instanceof AthenaError) return error.code === 'aborted' ? 'unknown' : error.code;
    if (error instanceof SaasApiError && (error.status === 401 || error.status === 403)) return 'unauthorized';
    // So the account's API says that an instance is too old for it.
    return /functionality is not available for instance version/i.test(detail) ? 'unsupported' : 'unknown';
  };
  const code = codeOf();
  return { code, detail: code === 'unknown' ? failureText(error) : detail };
}

/** What a run is about. Only the newest may say how far it is, and store its list. */
interface Run {
  readonly instanceId: string;
  readonly sourceField: string | null;
  readonly signal: AbortSignal;
}

type Progress = Omit<DatasetsStatus, 'instanceId' | 'totalCount'>;

/** Gets the list of all entities of the connected cloud instance, which no search could give, and serves it from disk. */
export class DatasetsJob {
  #status = IDLE;
  /**
   * Kept beside the status, which doesn't name the field but must not be reused for another one.
   */
  #sourceField: string | null = null;
  /** Each run and each cancel ends the run before, with all that it waits for. */
  #current = new AbortController();
  readonly #lists = new StoredLists();

  getStatus(): DatasetsStatus {
    return this.#status;
  }

  /**
   * Doesn't wait for the query. Without `force`, a run that is on its way and a list that is there will do, however old
   * it is. `sourceField` is the instance's own name of it.
   */
  async run(instanceId: string, force: boolean, sourceField: string | null): Promise<DatasetsStatus> {
    const { phase } = this.#status;
    // "analytics-disabled" counts as settled, so without force the same instance isn't asked
    // again. After a failure it is.
    const isSettled = phase !== 'idle' && phase !== 'failed' && this.#status.instanceId === instanceId;
    if (!force && isSettled && this.#sourceField === sourceField) return this.#status;

    // Taken before the first await, so that the older run falls silent at once.
    const run: Run = { instanceId, sourceField, signal: this.#endCurrent() };
    this.#sourceField = sourceField;
    if (!force) {
      const meta = await this.#lists.read(instanceId, async (list) => list.meta);
      // Without a stored list this compares undefined, which equals neither a name nor null, so
      // the query goes ahead.
      if (meta?.sourceField === sourceField) return this.#publishReady(run, meta);
    }
    this.#publish(run, { phase: 'checking' });
    // A newer run or a cancel may have come while the stored list was read, and then no query must
    // start. The build isn't awaited, so its errors have to be caught here.
    if (!run.signal.aborted) this.#build(run, force ? 0 : REUSE_MINUTES).catch((error) => this.#fail(run, error));
    return this.#status;
  }

  /** Tells nobody: whoever connects or disconnects does. The stored list stays. */
  cancel(): void {
    // The abort comes first: nothing the old run still reports can then replace the idle status.
    this.#endCurrent();
    this.#status = IDLE;
  }

  async page(instanceId: string, offset: number, limit: number, dir: EntityListPage['dir']): Promise<EntityListPage> {
    const page = await this.#lists.read(instanceId, async ({ reader }) => {
      const rows = await reader.page(offset, limit, dir);
      return { rows, totalCount: reader.total, hasMore: offset + rows.length < reader.total };
    });
    return { offset, dir, ...(page ?? NO_ROWS) };
  }

  /**
   * The total is a lower bound while there is more: 25 rows from offset 50 with more behind them
   * give 76, just enough to show that another page exists.
   */
  async regionPage(instanceId: string, region: OverlapRegion, offset: number, limit: number): Promise<EntityListPage> {
    const page = await this.#lists.read(instanceId, async ({ reader }) => {
      const { rows, hasMore } = await reader.pageByCombo(region.include, region.scope, offset, limit);
      // How many there are, only the whole list could tell.
      return { rows, hasMore, totalCount: offset + rows.length + Number(hasMore) };
    });
    return { offset, dir: 'desc', ...(page ?? NO_ROWS) };
  }

  /** Entities by a part of their id. */
  async filter(instanceId: string, query: string, region?: OverlapRegion): Promise<EntityListMatches> {
    // The search ends at the first match beyond the limit, which is what sets truncated; exactly
    // 500 matches leave it false.
    const matches = await this.#lists.read(instanceId, ({ reader }) => reader.filter(query, FILTER_LIMIT, region));
    return matches ?? { rows: [], truncated: false };
  }

  async overlap(instanceId: string): Promise<ExternalSourceOverlap> {
    const overlap = await this.#lists.read(instanceId, async ({ meta: { sourceField, resultTime } }) => {
      // A list made without a source field has no overlap to read, which is told apart from a list
      // that isn't there by its resultTime.
      const available = sourceField !== null;
      return { available, aggregate: available ? await readOverlap(instanceId) : null, resultTime };
    });
    return overlap ?? { available: false, aggregate: null };
  }

  /**
   * The signal belongs to whoever calls this, until the next call aborts it. After a cancel the
   * new controller serves no run.
   */
  #endCurrent(): AbortSignal {
    this.#current.abort();
    this.#current = new AbortController();
    return this.#current.signal;
  }

  /**
   * The one way for a run to change the status. The check and the change happen without an await
   * between them, so no other run can step in.
   */
  #publish({ instanceId, signal }: Run, status: { totalCount?: number | null } & Progress): DatasetsStatus {
    if (signal.aborted) return this.#status;
    this.#status = { instanceId, totalCount: null, ...status };
    broadcast('external.datasets.onProgress', this.#status);
    return this.#status;
  }

  #publishReady(run: Run, { totalCount, resultTime, sourceField }: EntityListMeta): DatasetsStatus {
    return this.#publish(run, { phase: 'ready', totalCount, resultTime, hasSourceField: sourceField !== null });
  }

  async #build(run: Run, reuseMinutes: number): Promise<void> {
    const { instanceId, sourceField, signal } = run;
    await checkAnalytics(instanceId, signal);
    // Set before the query is sent, so that the phase is right until the first state arrives
    // through onState.
    this.#publish(run, { phase: 'running', sqlState: 'QUEUED' });
    const statement = buildStatement(sourceField);
    const { downloadURL, resultTime } = await runAthenaQuery(instanceId, statement, {
      reuseMinutes,
      signal,
      onState: (sqlState) => this.#publish(run, { phase: 'running', sqlState }),
    });

    const path = downloadPath(instanceId);
    // The download has a path of its own, so the stored list isn't touched until the new one is
    // complete and checked.
    try {
      const builder = await this.#download(run, downloadURL, path);
      const { totalRows: totalCount } = builder.finish();
      const meta = { totalCount, resultTime, statement, sourceField, completedAt: new Date().toISOString() };
      const { checkpoints } = builder;
      await this.#lists.replace(instanceId, { path, meta, checkpoints, overlap: builder.sourceAggregate() }, signal);
      log.info(`[external] datasets: ${totalCount} entities for ${instanceId}`);
      // Published after the replacement, so whoever reads on hearing of it finds the new list.
      this.#publishReady(run, meta);
    } finally {
      // Runs after a failure and an abort as well. With force it doesn't matter if no file was
      // ever written, as when the download couldn't be opened.
      await rm(path, { force: true });
    }
  }

  /** Counts and indexes the list on its way to the disk. */
  async #download(run: Run, downloadURL: string, path: string): Promise<EntityListBuilder> {
    const { sourceField, signal } = run;
    const content = await openAthenaResult(downloadURL, signal).catch((cause) => {
      throw new DatasetsError('download-failed', { cause });
    });
    const builder = new EntityListBuilder(sourceField !== null);
    const report = thinned(PROGRESS_THROTTLE_MS, () => {
      const downloadedRows = builder.rowsSoFar();
      // Before the first row the total is null, meaning not known yet, while downloadedRows says
      // 0.
      this.#publish(run, { phase: 'downloading', totalCount: downloadedRows || null, downloadedRows });
    });
    report();
    await mkdir(dirname(path), { recursive: true });
    // Hands each chunk on unchanged after the builder has seen it, so the offsets it counts fit
    // the file. The next chunk is asked for when the disk can take it, so the list never has to
    // fit in memory.
    const counted = async function* (chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        builder.consume(chunk);
        report();
        yield chunk;
      }
    };
    // The flush puts the data on the disk before the file is closed. An abort ends the source and
    // the file together and rejects here.
    await pipeline(content, counted, createWriteStream(path, { flush: true }), { signal });
    // A proxy on the way may have answered with a page of its own, or with nothing.
    if (!(await isEntityList(path))) throw new DatasetsError('download-failed');
    return builder;
  }

  #fail(run: Run, cause: unknown): void {
    // An ended run usually fails because of its own abort, which is neither logged nor shown.
    if (run.signal.aborted) return;
    const error = classify(cause);
    if (error.code === 'unsupported') {
      this.#publish(run, { phase: 'analytics-disabled' });
      return;
    }
    log.warn(`[external] datasets failed for ${run.instanceId} (${error.code}): ${messageOf(cause)}`);
    this.#publish(run, { phase: 'failed', error });
  }
}

/**
 * Each answer is a new object but shares this one rows array, so callers must not add to it. The
 * class above reads it only when a method is called, by which time it is set.
 */
const NO_ROWS = { rows: [], totalCount: 0, hasMore: false };

export const datasetsJob = new DatasetsJob();
