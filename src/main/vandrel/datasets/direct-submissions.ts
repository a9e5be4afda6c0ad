import { Turns } from '../../../shared/turns.ts';
import { broadcast } from '../../broadcast.ts';
import { log } from '../../logger.ts';
import { persistence } from '../../persistence/index.ts';
import type { EntityIndex } from '../entity-index.ts';
import { recordsOfEntities } from '../reconcile.ts';
import { tsMillis } from '../record-index-file.ts';
import { gathered, sharedRun, TRY_AGAIN_MS } from '../shared-run.ts';
import { type DirectGroup, localDay, upsertDirectRecords } from './direct-batches.ts';
import type { Projections } from './projection.ts';

const DIRECT_DEBOUNCE_MS = 2_000;
/** A folder of records that no dataset knows may hold a hundred thousand. */
const MOST_AT_ONCE = 10_000;

interface Options {
  index: EntityIndex;
  projections: Projections;
  endpointUrl: string;
  /** Aborted when the engine stops. */
  signal: AbortSignal;
}

/** Collects records that reached the engine without an import, and files them in the datasets of their days. */
export class DirectSubmissions {
  readonly #options: Options;
  readonly #pending = new Set<string>();
  readonly #passes = sharedRun(() => this.#filePending());
  readonly #soon = gathered(DIRECT_DEBOUNCE_MS, () => void this.#passes.ask());

  constructor(options: Options) {
    this.#options = options;
  }

  add(recordId: string): void {
    this.#pending.add(recordId);
    this.#soon.ask();
  }

  /** What is not filed yet is found when the engine next starts. */
  async end(): Promise<void> {
    this.#soon.cancel();
    this.#pending.clear();
    await this.#passes.idle();
  }

  async #filePending(): Promise<void> {
    const { index, signal } = this.#options;
    const recordIds: string[] = [];
    for (const recordId of this.#pending) {
      if (recordIds.length === MOST_AT_ONCE) break;
      this.#pending.delete(recordId);
      // An import may have claimed it meanwhile, or it is gone again.
      if (!index.isRegistered(recordId) && index.lookup(recordId) !== undefined) recordIds.push(recordId);
    }
    if (recordIds.length === 0) return;
    const isFiled = await this.#file(recordIds).catch((error) => {
      if (!signal.aborted) log.warn('[entity-stream] direct-record upsert failed', error);
      return false;
    });
    if (signal.aborted) return;
    if (!isFiled) for (const recordId of recordIds) if (!index.isRegistered(recordId)) this.#pending.add(recordId);
    if (this.#pending.size > 0) this.#soon.ask(isFiled ? DIRECT_DEBOUNCE_MS : TRY_AGAIN_MS);
  }

  /** False when the engine couldn't tell about all of them. */
  async #file(recordIds: readonly string[]): Promise<boolean> {
    const { index, projections, endpointUrl, signal } = this.#options;
    const useCaseId = persistence.getProfile(index.profileId)?.useCaseId ?? 'person';
    const entityIds = new Set(recordIds.map((id) => index.lookup(id)!));
    let isComplete = true;
    const records = await recordsOfEntities(endpointUrl, [...entityIds], useCaseId, {
      signal,
      onFailure(error, ids) {
        isComplete = false;
        // An engine that has ended is no news.
        if (!signal.aborted)
          log.warn(`[entity-stream] direct-record fetch failed for ${ids.length} entities: ${error}`);
      },
    });
    const byId = new Map(records.map((record) => [record.id, record]));
    const groups = new Map<string, DirectGroup>();
    const turns = new Turns();
    for (const recordId of recordIds) {
      if (turns.isOver) await turns.next();
      const record = byId.get(recordId);
      if (!record || index.isRegistered(recordId)) continue;
      // The engine's times go on from the latest, so after a clock that was ahead they lie in the future.
      const ms = Math.min(tsMillis(index.tsFor(recordId) ?? '') || Infinity, Date.now());
      const day = localDay(ms);
      const group = groups.get(day) ?? { day, ms, records: [] };
      groups.set(day, group);
      group.records.push(record);
    }
    const changed = await upsertDirectRecords(useCaseId, index, [...groups.values()]);
    if (changed.length > 0) {
      // Brings the counts of entities and live records.
      await projections.project(changed);
      broadcast('entityStream.onEvent', { batchesChanged: true });
    }
    return isComplete;
  }
}
