import type { Client } from 'graphql-ws';
import type { EntityEvent } from '../../shared/ipc-contracts/entity-events.ts';
import { Turns } from '../../shared/turns.ts';
import { ENTITY_EVENTS_SUBSCRIPTION } from '../../shared/vandrel-documents.ts';
import { broadcast } from '../broadcast.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { readRecordIds } from './batch-files.ts';
import { dropIndexOfFormerFolder } from './data-folder.ts';
import { DirectSubmissions } from './direct-submissions.ts';
import { EntityIndex } from './entity-index.ts';
import { EventForwarding } from './event-forwarding.ts';
import { createEntityStreamClient } from './http-query.ts';
import { Projections } from './projection.ts';
import { entityIdsByRecord } from './reconcile.ts';
import { gathered } from './shared-run.ts';

const FLUSH_DEBOUNCE_MS = 1_000;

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
  #client: Client | null = null;
  /** Events that arrive while the engine is asked about every record. */
  #held: EntityEvent[] | null = null;
  /** False until the index has been filled once; before that it isn't written, so that the next start fills it. */
  #isFilled = false;

  /** Begins after `previous`, which may still write the files of the same profile. */
  constructor({ profileId, endpointUrl }: { profileId: string; endpointUrl: string }, previous: Promise<unknown>) {
    this.profileId = profileId;
    this.endpointUrl = endpointUrl;
    this.index = new EntityIndex(profileId);
    this.projections = new Projections(this.index);
    const { index, projections } = this;
    this.#direct = new DirectSubmissions({ index, projections, endpointUrl, signal: this.#ending.signal });
    this.opened = previous.then(() => this.#open());
  }

  get hasEnded(): boolean {
    return this.#ending.signal.aborted;
  }

  /** Null while the index is being filled. */
  entityCount(): number | null {
    return this.#client && !this.#held ? this.index.entityCount() : null;
  }

  async #open(): Promise<void> {
    this.#isFilled = await dropIndexOfFormerFolder(this.profileId)
      .then(() => this.index.load())
      .catch((error) => {
        log.warn(`[entity-stream] failed to load record-index for ${this.profileId}`, error);
        return false;
      });
    let knowsAllDatasets = true;
    for (const { id } of persistence.listBatches(this.profileId)) {
      if (this.hasEnded) return;
      try {
        const recordIds = await readRecordIds(this.profileId, id);
        if (recordIds.length > 0) this.index.registerBatchRecords(id, recordIds);
      } catch (error) {
        knowsAllDatasets = false;
        log.warn(`[entity-stream] failed to read records.json for batch ${id}`, error);
      }
    }
    if (this.hasEnded) return;
    this.#subscribe();
    // A program that was killed may have saved the index without the datasets that follow from it.
    if (this.#isFilled) void this.projections.project(this.index.batchIds());
    else void this.#sweep('initial');
    if (knowsAllDatasets) void this.#fileStrays();
  }

  /** An import that was cut off leaves records that no dataset lists: nobody could see or delete them. */
  async #fileStrays(): Promise<void> {
    const turns = new Turns();
    for (const recordId of this.index.recordIds()) {
      if (turns.isOver) await turns.next();
      if (this.hasEnded) return;
      if (!this.index.isRegistered(recordId)) this.#direct.add(recordId);
    }
  }

  #subscribe(): void {
    const client = createEntityStreamClient(this.endpointUrl);
    this.#client = client;
    let hasConnected = false;
    const tell = (connected: boolean) => {
      if (!this.hasEnded) broadcast('entityStream.onEvent', { connected });
    };
    client.on('connected', () => {
      tell(true);
      if (hasConnected) void this.#sweep('reconnect');
      hasConnected = true;
    });
    client.on('closed', () => tell(false));
    client.subscribe<{ entityEvents: EntityEvent }>(
      { query: ENTITY_EVENTS_SUBSCRIPTION },
      {
        next: ({ data }) => {
          if (!data?.entityEvents || this.hasEnded) return;
          if (this.#held) this.#held.push(data.entityEvents);
          else this.#apply(data.entityEvents);
        },
        error: (error) => {
          if (!this.hasEnded) log.warn('[entity-stream] subscription error', error);
        },
        complete: () => {},
      },
    );
  }

  #apply(event: EntityEvent): void {
    const { touched, rewrites } = this.index.applyEvent(event);
    try {
      persistence.applyEntityRewrites(this.profileId, rewrites);
    } catch (error) {
      log.warn('[entity-stream] applyEntityRewrites failed', error);
    }
    // An index with gaps would make records of the datasets look removed.
    const changed = this.#isFilled ? [...this.index.batchesForRecords(touched)] : [];
    void this.#forwarding.add(event, this.projections.project(changed));
    for (const { recordIDs } of event.data.entities) {
      for (const recordId of recordIDs) {
        if (recordId !== '' && !this.index.isRegistered(recordId)) this.#direct.add(recordId);
      }
    }
    this.#flushSoon.ask();
  }

  /** Asks the engine about every record of the datasets: the index is missing, or events may have been missed. */
  async #sweep(reason: 'initial' | 'reconnect'): Promise<void> {
    const recordIds = [...this.index.allBatchRecordIds()];
    if (recordIds.length === 0) this.#isFilled = true;
    if (this.#held || recordIds.length === 0) return;
    const held: EntityEvent[] = [];
    this.#held = held;
    const startedAt = new Date().toISOString();
    log.info(`[entity-stream] reconcile sweep (${reason}) over ${recordIds.length} records`);
    const { signal } = this.#ending;
    let failures = 0;
    const found = await entityIdsByRecord(this.endpointUrl, recordIds, { signal, onFailure: () => failures++ });
    if (this.hasEnded) return;
    const isAborted = found.size === 0;
    if (isAborted) log.warn('[entity-stream] sweep aborted — every entityByRecord query errored');
    this.index.seed(found, startedAt);
    this.#isFilled ||= failures === 0;

    const turns = new Turns();
    for (const event of held) {
      if (turns.isOver) await turns.next();
      if (this.hasEnded) return;
      this.#apply(event);
    }
    this.#held = null;
    if (isAborted || !this.#isFilled) return;
    await this.projections.project(this.index.batchIds());
    this.#flushSoon.ask();
    if (reason === 'reconnect' && !this.hasEnded) broadcast('entityStream.onEvent', { stale: true });
  }

  async #flush(failure: string): Promise<void> {
    if (!this.#isFilled) return;
    await this.index.flushIfDirty().catch((error) => log.warn(`[entity-stream] ${failure}`, error));
  }

  /** The pages get what is left of the events at once; resolves when all that follows from them is written. */
  async end(): Promise<void> {
    this.#ending.abort();
    this.#forwarding.end();
    this.#flushSoon.cancel();
    const isConnected = this.#client !== null;
    // Rejects when the engine has gone first.
    void Promise.resolve(this.#client?.dispose()).catch(() => {});
    if (isConnected) broadcast('entityStream.onEvent', { connected: false });
    await this.opened;
    await this.#direct.end();
    await this.projections.idle();
    await this.#flush('final flush failed');
  }
}
