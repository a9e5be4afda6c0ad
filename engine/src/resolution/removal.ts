/*
 * Deletes records for good and lets go of whatever else still refers to them. A removal works on
 * members of the graph: it refuses locked entities first, passes verdicts on to equal records that
 * stay, then deletes rows, and takes the members out of the linker and the graph last. The
 * verdicts have to go first because finding an heir needs the entity, index, values and edges of a
 * record that is about to leave. A second path works by id alone, for records that the file
 * mentions but the graph doesn't hold.
 */
import { areEqual } from '../matching/content-order.ts';
import type { Chains } from './chains.ts';
import type { Edges } from './edges.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { Linker } from './linking.ts';
import type { PairTable } from './pair-table.ts';
import type { RecordStore } from './record-store.ts';
import type { ReviewClaims } from './review-claims.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { Store } from './store.ts';
import type { Verdict } from './verdict.ts';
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
      edges: Edges;
      verdicts: PairTable<Verdict>;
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
    // UNION drops duplicates, so an id that stands in several of these tables comes once.
    this.#mentioned = store.prepare<{
      record: string;
    }>(`SELECT record FROM waiting UNION SELECT record FROM case_records
      UNION SELECT a FROM case_links UNION SELECT b FROM case_links UNION SELECT a FROM bonds UNION SELECT b FROM bonds`);
  }

  remove(recordIDs: readonly string[], { user, reason }: { user?: string; reason?: string }): { triggered: boolean } {
    const { graph, chains, linker, records, queue, claims, waiting } = this.#parts;
    // Repeated ids count once and unknown ones drop out: ['a', 'a', 'x'] without a record x
    // removes a. If nothing remains, nothing is written and `triggered` is false.
    const members = [...new Set(recordIDs)].map((id) => graph.record(id)).filter((member) => member !== undefined);
    // Throws before the first write. No case number is passed, so even the holder of the lock is
    // refused.
    for (const { entity } of members) if (entity) claims.refuseLocked(entity);
    const removedAt = new Date().toISOString();
    const leaving = new Set(members);
    // A loop of its own, so that verdicts are passed on while the chains and rows of all leaving
    // records still stand.
    for (const member of members) this.#handOnVerdicts(member, leaving);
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

  /** Nobody decides a list again because its older copy is deleted: a record that says the same takes the decisions on. */
  #handOnVerdicts(member: Member, leaving: ReadonlySet<Member>): void {
    const { graph, edges, verdicts } = this.#parts;
    // Copied, because the loop below puts verdicts into the same table.
    const decided = [...verdicts.of(member.id)];
    const heir = decided.length > 0 ? this.#heirOf(member, leaving) : undefined;
    if (!heir) return;
    for (const [id, verdict] of decided) {
      const partner = graph.record(id);
      // A verdict that the heir already has with this partner wins over the inherited one.
      if (!partner || partner === heir || verdicts.get(heir.id, id)) continue;
      // Where the partner says the same too, only the two records were told apart, and not what they say.
      if (verdict === 'unlink' && partner.entity === heir.entity && this.#areEqual(partner, heir)) continue;
      verdicts.put(heir.id, id, verdict);
      // The verdict alone doesn't join the heir with the partner. Where the leaving record had an
      // edge to it, the heir needs one as well.
      if (edges.areLinked(member, partner) && !edges.areLinked(heir, partner)) edges.copy(member, heir, partner);
    }
  }

  /**
   * The heir has to be in the same entity and must not be leaving in the same call. The first such
   * record is taken; a member without an entity has none.
   */
  #heirOf({ handle, entity }: Member, leaving: ReadonlySet<Member>): Member | undefined {
    if (!entity) return undefined;
    const { graph } = this.#parts;
    for (const equal of graph.index.equalsOf(handle)) {
      const heir = graph.recordAt(equal);
      if (heir.entity === entity && !leaving.has(heir)) return heir;
    }
    return undefined;
  }

  #areEqual(a: Member, b: Member): boolean {
    const { graph } = this.#parts;
    return areEqual(graph.valuesOf(a), graph.valuesOf(b));
  }

  /** Their rows stay in the file, but nothing that was to be done with them can be. */
  forgetUnreadable(): void {
    const { graph, chains, queue, waiting } = this.#parts;
    // `all` has read the ids before the loop starts, so the calls below may change the tables they
    // came from.
    for (const { record: id } of this.#mentioned.all()) {
      if (graph.record(id)) continue;
      chains.mend({ id });
      waiting.forget({ id });
      queue.forgetRecord(id);
    }
  }
}
