import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Client } from 'graphql-ws';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { EntityEvent } from '../../shared/ipc-contracts/entity-events.ts';
import { Turns } from '../../shared/turns.ts';
import { ENTITY_EVENTS_SUBSCRIPTION } from '../../shared/vandrel-documents.ts';
import { broadcast } from '../broadcast.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { hasRecords, readReconciledMap, readRecordIds, setRecordsAside } from './datasets/batch-files.ts';
import { DirectSubmissions } from './datasets/direct-submissions.ts';
import { Projections } from './datasets/projection.ts';
import { addCleanedValues, liveRecordIds, restoreRecords } from './datasets/restore-records.ts';
import { EntityIndex } from './entity-index.ts';
import { EventForwarding } from './event-forwarding.ts';
import { createEntityStreamClient } from './http-query.ts';
import { type HeldRecords, heldRecords } from './reconcile.ts';
import { tsMillis } from './record-index-file.ts';
import { gathered, TRY_AGAIN_MS } from './shared-run.ts';

const FLUSH_DEBOUNCE_MS = 1_000;
/** Each write takes all records, and the engine knows them better: an import may not be slowed down by it. */
const FLUSH_SHARE = 0.02;
const RECONNECT_MS = 1_000;

/**
 * Follows the engine of one profile from its start to its end. All that is known of it lives here, so that nothing of
 * one profile can reach the next.
 */
export class FollowedProfile {
  readonly profileId: string;
  readonly endpointUrl: string;
  readonly index: EntityIndex;
  readonly projections: Projections;
  /** When the index is complete enough to register datasets. */
  readonly opened: Promise<void>;
  readonly #ending = new AbortController();
  readonly #direct: DirectSubmissions;
  readonly #forwarding = new EventForwarding();
  readonly #flushSoon = gathered(FLUSH_DEBOUNCE_MS, () => void this.#flush('record-index flush failed'));
  readonly #client: Client;
  #flushAfterMs = FLUSH_DEBOUNCE_MS;
  #isConnected = false;
  /** False until the index has been filled once, from its file or by the engine. */
  #isComplete = false;
  /** Else its records would look like ones that came without an import. */
  #knowsAllDatasets = true;
  /** Datasets whose records are lost or damaged, although their ids are known. */
  readonly #unreadable = new Set<string>();
  /** Damaged datasets of which nobody knows what they held: their records are filed like ones without an import. */
  readonly #lost = new Set<string>();
  readonly #restoreAgain = gathered(TRY_AGAIN_MS, () => void this.#restoreUnreadable());
  /** Whether the datasets have been brought in line with the index since the start. */
  #hasProjectedAll = false;

  /** Begins after `previous`, which may still write the files of the same profile. */
  constructor({ profileId, endpointUrl }: { profileId: string; endpointUrl: string }, previous: Promise<unknown>) {
    this.profileId = profileId;
    this.endpointUrl = endpointUrl;
    this.index = new EntityIndex(profileId);
    this.projections = new Projections(this.index);
    const { index, projections } = this;
    this.#direct = new DirectSubmissions({ index, projections, endpointUrl, signal: this.#ending.signal });
    this.#client = createEntityStreamClient(endpointUrl);
    this.#client.on('connected', () => this.#tellConnected(true));
    this.#client.on('closed', () => this.#tellConnected(false));
    this.opened = previous.then(() => this.#open());
  }

  get hasEnded(): boolean {
    return this.#ending.signal.aborted;
  }

  /**
   * Registers what a dataset has got. Other records that were reserved for it may be in the engine all the same: they are
   * filed as if they had come without an import.
   */
  async settleReserved(batchId: string, recordIds: readonly string[]): Promise<void> {
    const reserved = this.index.recordIdsForBatch(batchId);
    const held = new Set<string>();
    const turns = new Turns();
    for (const recordId of recordIds) {
      if (turns.isOver) await turns.next();
      held.add(recordId);
    }
    if (held.size > 0) this.index.registerBatchRecords(batchId, held);
    else this.index.unregisterBatch(batchId);
    for (const recordId of reserved) {
      if (turns.isOver) await turns.next();
      if (this.hasEnded) return;
      if (!held.has(recordId)) this.#direct.add(recordId);
    }
  }

  /** For when nobody is left who would save the datasets that records were reserved for. */
  async giveUpReserved(saved: Promise<unknown>): Promise<void> {
    const reserved = this.index.batchIds();
    await saved;
    const listed = persistence.listBatches(this.profileId);
    const listedIds = new Set(listed.map(({ id }) => id));
    for (const batchId of reserved) if (!listedIds.has(batchId)) await this.settleReserved(batchId, []);
    // One that was saved a moment ago still waits for its entities, which the page would have asked for.
    await this.projections.project(reserved);
    broadcast('entityStream.onEvent', { batchesChanged: true });
    await this.#completeCutOff(listed);
  }

  /** Null while the index is being filled. */
  entityCount(): number | null {
    return this.#isComplete ? this.index.entityCount() : null;
  }

  /** In the engine's order; null while the index is being filled. */
  recordIds(): Iterable<string> | null {
    return this.#isComplete ? this.index.recordIds() : null;
  }

  #tellConnected(connected: boolean): void {
    if (connected === this.#isConnected) return;
    this.#isConnected = connected;
    broadcast('entityStream.onEvent', { connected });
  }

  async #open(): Promise<void> {
    this.#isComplete = await this.index.load().catch((error) => {
      log.warn(`[entity-stream] failed to load record-index for ${this.profileId}`, error);
      return false;
    });
    for (const { id } of persistence.listBatches(this.profileId)) {
      if (this.hasEnded) return;
      const recordIds = await this.#recordIdsOf(id);
      if (recordIds.length > 0) this.index.registerBatchRecords(id, recordIds);
    }
    void this.#follow();
  }

  async #recordIdsOf(batchId: string): Promise<string[]> {
    let failure: unknown;
    try {
      if (hasRecords(this.profileId, batchId)) return await readRecordIds(this.profileId, batchId);
    } catch (error) {
      failure = error;
      log.warn(`[entity-stream] failed to read records.json for batch ${batchId}`, error);
    }
    const recordIds = [...((await readReconciledMap(this.profileId, batchId))?.keys() ?? [])];
    if (recordIds.length > 0) this.#unreadable.add(batchId);
    // What the system refuses to read today may be whole.
    else if ((failure as NodeJS.ErrnoException)?.code) this.#knowsAllDatasets = false;
    else if (failure) this.#lost.add(batchId);
    return recordIds;
  }

  /**
   * Takes over what the engine holds, then applies its events, until the connection is lost: then from the beginning,
   * since nobody knows what was missed.
   */
  async #follow(): Promise<void> {
    const { signal } = this.#ending;
    let heard = this.index.lastEvent();
    let isCutOff = false;
    while (!this.hasEnded) {
      try {
        const since = await this.#takeStock();
        isCutOff = false;
        // Events that are known already do no harm, and older ones tell pages and lists where their entities have gone.
        const after = heard !== null && tsMillis(heard) < tsMillis(since) ? heard : since;
        const query = { query: ENTITY_EVENTS_SUBSCRIPTION, variables: { after } };
        for await (const { data } of this.#client.iterate<{ entityEvents: EntityEvent }>(query)) {
          if (this.hasEnded) return;
          if (!data?.entityEvents) continue;
          this.#apply(data.entityEvents);
          heard = data.entityEvents.timestamp;
        }
      } catch (error) {
        if (this.hasEnded) return;
        // Refused, and not only cut off: the engine has forgotten some of the events since then.
        if (Array.isArray(error)) heard = null;
        // It is tried every second, also while the engine is away for hours.
        if (!isCutOff) log.warn('[entity-stream] subscription error', error);
        isCutOff = true;
      }
      await wait(RECONNECT_MS, undefined, { signal }).catch(() => {});
    }
  }

  /** Makes the index equal what the engine holds, and gives the time from which on events matter. */
  async #takeStock(): Promise<string> {
    let since = '';
    async function* noted(held: AsyncIterable<HeldRecords>) {
      for await (const part of held) {
        since ||= part.timestamp;
        yield part;
      }
    }
    const touched = await this.index.seed(noted(heldRecords(this.endpointUrl, this.#ending.signal)));
    this.#isComplete = true;
    if (touched.size > 0) log.info(`[entity-stream] reconciled ${touched.size} records`);
    void this.#catchUp(touched);
    return since;
  }

  /** What follows from records that came, went or moved unseen. */
  async #catchUp(touched: ReadonlySet<string>): Promise<void> {
    if (this.hasEnded) return;
    const isFirst = !this.#hasProjectedAll;
    this.#hasProjectedAll = true;
    this.#flushSoon.ask();
    await this.#restoreUnreadable();
    await this.#setLostAside();
    if (this.#knowsAllDatasets) await this.#fileStrays();
    // A program that was killed may have saved the index without the datasets that follow from it.
    const listed = persistence.listBatches(this.profileId);
    await this.projections.project(isFirst ? listed.map(({ id }) => id) : [...this.index.batchesForRecords(touched)]);
    // Pages have read the datasets by now, perhaps before anybody knew their entities.
    const isNews = !isFirst || touched.size > 0 || !isDeepStrictEqual(persistence.listBatches(this.profileId), listed);
    if (isNews && !this.hasEnded) broadcast('entityStream.onEvent', { stale: true });
    if (isFirst) await this.#completeCutOff(listed);
  }

  async #restoreUnreadable(): Promise<void> {
    for (const batchId of this.#unreadable) {
      if (liveRecordIds(this.index, batchId).length === 0) continue;
      try {
        await restoreRecords(this.index, batchId, { endpointUrl: this.endpointUrl, signal: this.#ending.signal });
        this.#unreadable.delete(batchId);
        log.info(`[entity-stream] restored the records of batch ${batchId}`);
        await this.projections.project([batchId]);
        broadcast('entityStream.onEvent', { batchesChanged: true });
      } catch (error) {
        if (this.hasEnded) return;
        log.warn(`[entity-stream] could not restore the records of batch ${batchId}`, error);
        this.#restoreAgain.ask();
      }
    }
  }

  async #setLostAside(): Promise<void> {
    for (const batchId of this.#lost) {
      try {
        await setRecordsAside(this.profileId, batchId);
        this.#lost.delete(batchId);
      } catch (error) {
        this.#knowsAllDatasets = false;
        log.warn(`[entity-stream] could not set the damaged records of batch ${batchId} aside`, error);
      }
    }
  }

  /** Of the datasets as they were before they were counted: one that has all of its records isn't called cut off any more. */
  async #completeCutOff(listed: readonly BatchHistoryEntry[]): Promise<void> {
    for (const { id, importState } of listed) {
      if (importState !== 'cut-off' || this.hasEnded) continue;
      await addCleanedValues(this.index, id, { endpointUrl: this.endpointUrl, signal: this.#ending.signal }).catch(
        (error) => log.warn(`[entity-stream] could not complete the records of batch ${id}`, error),
      );
    }
  }

  /** Records that no dataset lists, as an import that was cut off leaves them: nobody could see or delete them. */
  async #fileStrays(): Promise<void> {
    const turns = new Turns();
    for (const recordId of this.index.recordIds()) {
      if (turns.isOver) await turns.next();
      if (this.hasEnded) return;
      if (!this.index.isRegistered(recordId)) this.#direct.add(recordId);
    }
  }

  #apply(event: EntityEvent): void {
    const { touched, rewrites } = this.index.applyEvent(event);
    try {
      persistence.applyEntityRewrites(this.profileId, rewrites);
    } catch (error) {
      log.warn('[entity-stream] applyEntityRewrites failed', error);
    }
    void this.#forwarding.add(event, this.projections.project([...this.index.batchesForRecords(touched)]));
    for (const { recordIDs } of event.data.entities) {
      for (const recordId of recordIDs) {
        if (recordId !== '' && !this.index.isRegistered(recordId)) this.#direct.add(recordId);
      }
    }
    this.#flushSoon.ask(this.#flushAfterMs);
  }

  async #flush(failure: string): Promise<void> {
    const start = performance.now();
    try {
      await this.index.flushIfDirty();
      this.#flushAfterMs = Math.max(FLUSH_DEBOUNCE_MS, (performance.now() - start) / FLUSH_SHARE);
    } catch (error) {
      log.warn(`[entity-stream] ${failure}`, error);
      if (!this.hasEnded) this.#flushSoon.ask(TRY_AGAIN_MS);
    }
  }

  /** The pages get what is left of the events at once; resolves when all that follows from them is written. */
  async end(): Promise<void> {
    this.#ending.abort();
    this.#forwarding.end();
    this.#flushSoon.cancel();
    this.#restoreAgain.cancel();
    this.#tellConnected(false);
    // Rejects when the engine has gone first.
    void Promise.resolve(this.#client.dispose()).catch(() => {});
    await this.opened;
    await this.#direct.end();
    await this.projections.end();
    await this.#flush('final flush failed');
  }
}
