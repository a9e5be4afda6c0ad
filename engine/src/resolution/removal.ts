import type { Chains } from './chains.ts';
import type { EntityGraph } from './entity-graph.ts';
import type { Linker } from './linking.ts';
import type { RecordStore } from './record-store.ts';
import type { ReviewClaims } from './review-claims.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { Store } from './store.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Takes records out for good. Called within a transaction. */
export class Removal {
  readonly #parts;
  readonly #insert;
  readonly #mentioned;

  constructor(
    store: Store,
    parts: {
      graph: EntityGraph;
      chains: Chains;
      linker: Linker;
      records: RecordStore;
      queue: ReviewQueue;
      claims: ReviewClaims;
      waiting: WaitingRecords;
    },
  ) {
    this.#parts = parts;
    this.#insert = store.prepare('INSERT INTO removals (record, removed_at, user, reason) VALUES (?, ?, ?, ?)');
    this.#mentioned = store.prepare<{
      record: string;
    }>(`SELECT record FROM waiting UNION SELECT record FROM case_records
      UNION SELECT a FROM case_links UNION SELECT b FROM case_links UNION SELECT a FROM bonds UNION SELECT b FROM bonds`);
  }

  remove(recordIDs: readonly string[], { user, reason }: { user?: string; reason?: string }): { triggered: boolean } {
    const { graph, chains, linker, records, queue, claims, waiting } = this.#parts;
    const members = [...new Set(recordIDs)].map((id) => graph.record(id)).filter((member) => member !== undefined);
    for (const { entity } of members) if (entity) claims.refuseLocked(entity);
    const removedAt = new Date().toISOString();
    for (const member of members) {
      this.#insert.run(member.id, removedAt, user ?? null, reason ?? null);
      chains.mend(member);
      records.delete(member.arrival);
      waiting.forget(member);
      queue.forgetRecord(member.id);
    }
    linker.release(members);
    for (const member of members) graph.forget(member);
    return { triggered: members.length > 0 };
  }

  /** Their rows stay in the file, but nothing that was to be done with them can be. */
  forgetUnreadable(): void {
    const { graph, chains, queue, waiting } = this.#parts;
    for (const { record: id } of this.#mentioned.all()) {
      if (graph.record(id)) continue;
      chains.mend({ id });
      waiting.forget({ id });
      queue.forgetRecord(id);
    }
  }
}
