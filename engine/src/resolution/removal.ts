import type { Edges } from './edges.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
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

  constructor(
    store: Store,
    parts: {
      graph: EntityGraph;
      edges: Edges;
      linker: Linker;
      records: RecordStore;
      queue: ReviewQueue;
      claims: ReviewClaims;
      waiting: WaitingRecords;
    },
  ) {
    this.#parts = parts;
    this.#insert = store.prepare('INSERT INTO removals (record, removed_at, user, reason) VALUES (?, ?, ?, ?)');
  }

  remove(recordIDs: readonly string[], { user, reason }: { user?: string; reason?: string }): { triggered: boolean } {
    const { graph, linker, records, queue, claims, waiting } = this.#parts;
    const members = [...new Set(recordIDs)].map((id) => graph.record(id)).filter((member) => member !== undefined);
    for (const { entity } of members) if (entity) claims.refuseLocked(entity);
    const removedAt = new Date().toISOString();
    for (const member of members) {
      this.#insert.run(member.id, removedAt, user ?? null, reason ?? null);
      this.#mendChain(member);
      records.delete(member.arrival);
      waiting.forget(member);
      queue.forgetRecord(member.id);
    }
    linker.release(members);
    for (const member of members) graph.forget(member);
    return { triggered: members.length > 0 };
  }

  /** The neighbours of a record in the chains that it was submitted in hold on to each other. */
  #mendChain({ id }: Member): void {
    const { graph, edges, waiting } = this.#parts;
    const neighbours: Member[] = [];
    for (const [partnerID, bond] of [...edges.bonds.of(id)]) {
      if (bond === 'STATIC') neighbours.push(graph.record(partnerID)!);
      edges.bonds.delete(id, partnerID);
    }
    for (const [index, neighbour] of neighbours.entries()) {
      const previous = neighbours[index - 1];
      if (!previous) continue;
      if (previous.entity && previous.entity === neighbour.entity) {
        edges.makeBond(previous, neighbour, 'STATIC');
      } else {
        edges.bonds.put(previous.id, neighbour.id, 'STATIC');
        if (previous.entity && neighbour.entity) waiting.linkAgain(neighbour);
      }
    }
  }
}
