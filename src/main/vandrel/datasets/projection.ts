import { summarizeSizes } from '../../../shared/batch-summary.ts';
import { broadcast } from '../../broadcast.ts';
import { log } from '../../logger.ts';
import type { BatchCounts } from '../../persistence/batches.ts';
import { persistence } from '../../persistence/index.ts';
import type { EntityIndex } from '../entity-index.ts';
import { gathered, sharedRun, TRY_AGAIN_MS } from '../shared-run.ts';
import { hasRecords, writeReconciled } from './batch-files.ts';
import { withBatchLock } from './batch-lock.ts';

/** While events pour in, the datasets that they change are written a few times a second: each time all of them. */
const REST_MS = 200;
/** A dataset that is being imported grows with each event, and is written whole: it may not slow down its import. */
const IMPORT_REST_MS = 1_000;
const IMPORT_SHARE = 0.05;

/**
 * Writes down which entities the records of a profile's datasets belong to, and counts them. The registered ids are all
 * that is needed for that: records are never read, so it keeps up with thousands of events a second.
 */
export class Projections {
  readonly #index: EntityIndex;
  readonly #wanted = new Set<string>();
  readonly #rounds = sharedRun(() => this.#projectWanted(), REST_MS);
  readonly #again = gathered(TRY_AGAIN_MS, () => void this.#rounds.ask());
  /** Until when datasets wait that are being imported, by the clock of `performance`. */
  readonly #restsUntil = new Map<string, number>();
  /** Datasets that had to wait, also for room on the disk: pages may have read them as they were before. */
  readonly #outdated = new Set<string>();
  #hasEnded = false;

  constructor(index: EntityIndex) {
    this.#index = index;
  }

  /** Resolves when all that the index knew at the call is written, with the datasets for which that failed. */
  async project(batchIds: readonly string[]): Promise<ReadonlyMap<string, unknown>> {
    if (batchIds.length === 0) return new Map();
    for (const batchId of batchIds) this.#wanted.add(batchId);
    return this.#rounds.ask();
  }

  /** Resolves when all that was asked for has been tried. */
  async end(): Promise<void> {
    this.#hasEnded = true;
    this.#again.cancel();
    if (this.#wanted.size > 0) await this.#rounds.ask();
    await this.#rounds.idle();
  }

  #isResting(batchId: string): boolean {
    if (this.#hasEnded || performance.now() > (this.#restsUntil.get(batchId) ?? 0)) return false;
    const listed = persistence.listBatches(this.#index.profileId).find(({ id }) => id === batchId);
    return listed?.importState === 'running';
  }

  #tryAgain(batchIds: Iterable<string>, afterMs = TRY_AGAIN_MS): void {
    if (this.#hasEnded) return;
    for (const batchId of batchIds) this.#wanted.add(batchId);
    this.#again.ask(afterMs);
  }

  async #projectWanted(): Promise<Map<string, unknown>> {
    const wanted = [...this.#wanted];
    this.#wanted.clear();
    const resting = wanted.filter((batchId) => this.#isResting(batchId));
    if (resting.length > 0) this.#tryAgain(resting, IMPORT_REST_MS);
    for (const batchId of resting) this.#outdated.add(batchId);
    const batchIds = wanted.filter((batchId) => !resting.includes(batchId));
    const counts = new Map<string, BatchCounts>();
    const failures = new Map<string, unknown>();
    let isNews = false;
    for (const batchId of batchIds) {
      try {
        const start = performance.now();
        const counted = await this.#write(batchId);
        const end = performance.now();
        this.#restsUntil.set(batchId, end + Math.max(IMPORT_REST_MS, (end - start) / IMPORT_SHARE));
        if (counted) counts.set(batchId, counted);
        if (this.#outdated.delete(batchId)) isNews = true;
      } catch (error) {
        log.warn(`[entity-stream] projection failed for batch ${batchId}`, error);
        failures.set(batchId, error);
        this.#outdated.add(batchId);
        // On a full disk, too, nobody may be told to delete an import as cut off whose records have all come.
        counts.set(batchId, this.#count(batchId));
      }
    }
    try {
      persistence.patchBatchCounts(this.#index.profileId, counts);
    } catch (error) {
      log.warn('[entity-stream] the counts of datasets could not be saved', error);
      this.#tryAgain(counts.keys());
    }
    if (failures.size > 0) this.#tryAgain(failures.keys());
    if (isNews) broadcast('entityStream.onEvent', { batchesChanged: true });
    return failures;
  }

  /** Null before the dataset has any records, or when they can't be read. */
  #write(batchId: string): Promise<BatchCounts | null> {
    const { profileId } = this.#index;
    return withBatchLock(profileId, batchId, async () => {
      const recordIds = this.#index.recordIdsForBatch(batchId);
      const hasFile = hasRecords(profileId, batchId);
      // Lost: what the engine holds of it counts elsewhere.
      if (recordIds.size === 0 && !hasFile) return { duplicateGroups: 0, singletons: 0, currentRecords: 0 };
      if (recordIds.size === 0 || !hasFile) return null;
      const sizes = new Map<string, number>();
      // Looked up as they are written, in slices. Events that come meanwhile ask for another round.
      await writeReconciled(profileId, batchId, this.#assigned(recordIds, sizes));
      return countsOf(sizes);
    });
  }

  #count(batchId: string): BatchCounts {
    const sizes = new Map<string, number>();
    this.#assigned(this.#index.recordIdsForBatch(batchId), sizes).forEach(() => {});
    return countsOf(sizes);
  }

  *#assigned(
    recordIds: Iterable<string>,
    sizes: Map<string, number>,
  ): Generator<readonly [recordId: string, entityId: string]> {
    for (const recordId of recordIds) {
      const entityId = this.#index.lookup(recordId);
      if (entityId === undefined) continue;
      sizes.set(entityId, (sizes.get(entityId) ?? 0) + 1);
      yield [recordId, entityId];
    }
  }
}

const countsOf = (sizes: ReadonlyMap<string, number>): BatchCounts => ({
  ...summarizeSizes(sizes.values()),
  currentRecords: sizes.values().reduce((sum, size) => sum + size, 0),
});
