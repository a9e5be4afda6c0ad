import { eventToRewrites } from '../../shared/entity-events.ts';
import type { EntityEvent, EntityRewrite } from '../../shared/ipc-contracts/entity-events.ts';
import { serialQueue } from '../serial-queue.ts';
import type { HeldRecords } from './reconcile.ts';
import { type RecordIndexEntry, readRecordIndex, tsMillis, writeRecordIndex } from './record-index-file.ts';

/**
 * Which entity each record of a profile belongs to, and which records each dataset holds. Only what is strictly newer
 * replaces or removes an entry, so an event that comes late, or twice, undoes nothing.
 */
export class EntityIndex {
  readonly profileId: string;
  #entries = new Map<string, RecordIndexEntry>();
  readonly #batches = new Map<string, Set<string>>();
  #isDirty = false;
  readonly #writeInTurn = serialQueue();

  constructor(profileId: string) {
    this.profileId = profileId;
  }

  /** False without a file. */
  async load(): Promise<boolean> {
    try {
      this.#entries = await readRecordIndex(this.profileId);
      return true;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return false;
      throw error;
    }
  }

  /** Replaces what was registered for the dataset before. A set belongs to the index from then on. */
  registerBatchRecords(batchId: string, recordIds: Iterable<string>): void {
    const ids = recordIds instanceof Set ? recordIds : new Set(recordIds);
    ids.delete('');
    this.#batches.set(batchId, ids);
  }

  /** For a dataset that grows. */
  addBatchRecords(batchId: string, recordIds: Iterable<string>): void {
    const ids = this.#batches.get(batchId);
    if (ids) for (const id of recordIds) ids.add(id);
    else this.registerBatchRecords(batchId, recordIds);
  }

  unregisterBatch(batchId: string): void {
    this.#batches.delete(batchId);
  }

  recordIdsForBatch(batchId: string): ReadonlySet<string> {
    return this.#batches.get(batchId) ?? new Set();
  }

  /** How many records of a dataset the engine holds. */
  assignedCount(batchId: string): number {
    let count = 0;
    for (const id of this.recordIdsForBatch(batchId)) if (this.#entries.has(id)) count++;
    return count;
  }

  batchIds(): string[] {
    return [...this.#batches.keys()];
  }

  /** Those of an entity stand in the engine's order, as do those of its latest event. */
  recordIds(): Iterable<string> {
    return this.#entries.keys();
  }

  lookup(recordId: string): string | undefined {
    return this.#entries.get(recordId)?.entityId;
  }

  /** When the record came to its entity. */
  tsFor(recordId: string): string | undefined {
    return this.#entries.get(recordId)?.ts;
  }

  /** A record that no dataset holds was submitted outside any import. */
  isRegistered(recordId: string): boolean {
    return this.#batches.values().some((ids) => ids.has(recordId));
  }

  /** A file imported twice gives two datasets with the same records: both are named. */
  batchesForRecords(recordIds: Iterable<string>): Set<string> {
    const batchIds = new Set<string>();
    for (const recordId of recordIds) {
      for (const [batchId, ids] of this.#batches) if (ids.has(recordId)) batchIds.add(batchId);
    }
    return batchIds;
  }

  /** Tells which records have come to another entity or are gone. */
  applyEvent(event: EntityEvent): { touched: Set<string>; rewrites: EntityRewrite[] } {
    const { timestamp: ts, data } = event;
    const time = tsMillis(ts);
    const touched = new Set<string>();
    for (const { id: entityId, recordIDs, obsoleteRecordIDs } of data.entities) {
      const entry = { entityId, ts, time };
      for (const recordId of recordIDs) {
        const before = this.lookup(recordId);
        if (this.#set(recordId, entry) && before !== entityId) touched.add(recordId);
      }
      this.#remove(obsoleteRecordIDs, entry, touched);
    }
    for (const { id: entityId, obsoleteRecordIDs } of data.obsoleteEntities) {
      this.#remove(obsoleteRecordIDs, { entityId, ts, time }, touched);
    }
    return { touched, rewrites: eventToRewrites(event) };
  }

  /**
   * Replaces all that is known by what the engine holds, whatever was missed and whenever that was. Tells which records
   * were not known so.
   */
  async seed(held: AsyncIterable<HeldRecords> | Iterable<HeldRecords>): Promise<Set<string>> {
    const entries = new Map<string, RecordIndexEntry>();
    const touched = new Set<string>();
    for await (const { timestamp: ts, records } of held) {
      const time = tsMillis(ts);
      for (const { id, entityID: entityId } of records) {
        const known = this.#entries.get(id);
        // One from the future, as a clock that was ahead made them, would stand in the way of later events.
        const isKnown = known?.entityId === entityId && known.time <= time;
        entries.set(id, isKnown ? known : { entityId, ts, time });
        if (!isKnown) touched.add(id);
      }
    }
    for (const id of this.#entries.keys()) if (!entries.has(id)) touched.add(id);
    this.#entries = entries;
    this.#isDirty ||= touched.size > 0;
    return touched;
  }

  /** The time of the newest event that is known; null when none is. */
  lastEvent(): string | null {
    let last: RecordIndexEntry | null = null;
    for (const entry of this.#entries.values()) if (!last || entry.time > last.time) last = entry;
    return last?.ts ?? null;
  }

  #set(recordId: string, entry: RecordIndexEntry): boolean {
    const known = this.#entries.get(recordId);
    if (known && known.time >= entry.time) return false;
    // It goes to the end, behind those that the event names before it.
    this.#entries.delete(recordId);
    this.#entries.set(recordId, entry);
    this.#isDirty = true;
    return true;
  }

  /** A record that an event before has brought to another entity has left this one, but isn't gone. */
  #remove(recordIds: Iterable<string>, { entityId, time }: RecordIndexEntry, removed: Set<string>): void {
    for (const recordId of recordIds) {
      const known = this.#entries.get(recordId);
      if (known?.entityId !== entityId || known.time >= time) continue;
      this.#entries.delete(recordId);
      this.#isDirty = true;
      removed.add(recordId);
    }
  }

  entityCount(): number {
    const entityIds = new Set<string>();
    for (const { entityId } of this.#entries.values()) entityIds.add(entityId);
    return entityIds.size;
  }

  /** Events that come while the file is written make another write necessary. */
  flushIfDirty(): Promise<void> {
    return this.#writeInTurn(async () => {
      if (!this.#isDirty) return;
      this.#isDirty = false;
      try {
        await writeRecordIndex(this.profileId, this.#entries);
      } catch (error) {
        this.#isDirty = true;
        throw error;
      }
    });
  }
}
