import { randomUUID } from 'node:crypto';
import { type Claim, EngineError, type ReviewActor } from '../engine.ts';
import type { Entity, EntityGraph } from './entity-graph.ts';
import { contradictionBetween } from './obstacles.ts';
import type { CaseLink, CaseRow, ReviewQueue } from './review-queue.ts';
import type { Store } from './store.ts';
import type { WaitingRecords } from './waiting-records.ts';

/**
 * Who reviews what. A claim locks the entities that its case is about, so that what the reviewer looks at stays as it is.
 * Each method is called within a transaction, and `settle` follows its commit.
 */
export class ReviewClaims {
  readonly #parts;
  readonly #statements;
  #lockChanges: { entity: Entity; caseNumber: number | null }[] = [];

  constructor(store: Store, parts: { graph: EntityGraph; queue: ReviewQueue; waiting: WaitingRecords }) {
    this.#parts = parts;
    this.#statements = {
      claim: store.prepare(`UPDATE cases SET status = 'CLAIMED', actor = ?, claimed_at = ?, lock = ? WHERE number = ?`),
      reopen: store.prepare(
        `UPDATE cases SET status = 'OPEN', actor = NULL, claimed_at = NULL, lock = NULL WHERE number = ?`,
      ),
      lock: store.prepare('INSERT OR IGNORE INTO locks VALUES (?, ?)'),
      locked: store.prepare<{ entity: string }>('SELECT entity FROM locks WHERE case_number = ?'),
      unlock: store.prepare('DELETE FROM locks WHERE case_number = ?'),
      locks: store.prepare<{ entity: string; case_number: number }>('SELECT entity, case_number FROM locks'),
    };
  }

  /** The locks of the run before hold on. */
  load(): void {
    for (const row of this.#statements.locks.all()) {
      const entity = this.#parts.graph.entity(row.entity);
      if (entity) entity.lockedBy = row.case_number;
    }
  }

  claim(id: string, actor: ReviewActor): Claim {
    const { queue, graph } = this.#parts;
    const row = queue.find(id);
    if (!row) throw new EngineError(`input.id: there is no review case "${id}"`);
    if (row.status === 'CLAIMED' && holderOf(row).id !== actor.id) {
      throw busy(`the review case is held by ${holderOf(row).name}`);
    }
    if (row.status !== 'CLAIMED' && this.#isSettled(row)) {
      queue.close(row.number);
      return {
        entityID: graph.record(row.subject)?.entity?.id ?? '',
        candidateEntityIDs: [],
        lock: '',
        stale: true,
      };
    }
    const entities = queue.entitiesOf(row.number);
    for (const entity of entities) this.refuseLocked(entity, row.number);
    const lock = randomUUID();
    this.#statements.claim.run(JSON.stringify(actor), new Date().toISOString(), lock, row.number);
    for (const entity of entities) {
      this.#statements.lock.run(entity.id, row.number);
      this.#lockChanges.push({ entity, caseNumber: row.number });
    }
    const [entityID, ...candidateEntityIDs] = entities.map((entity) => entity.id);
    return { entityID: entityID!, candidateEntityIDs, lock, stale: false };
  }

  release(id: string, lock: string | null): { released: boolean } {
    const row = this.#parts.queue.find(id);
    if (row?.status !== 'CLAIMED' || (lock !== null && lock !== row.lock)) return { released: false };
    this.#statements.reopen.run(row.number);
    this.unlock(row.number);
    return { released: true };
  }

  /** The entities that a claimed case holds. */
  entitiesHeldBy(number: number): Entity[] {
    return this.#statements.locked.all(number).flatMap((row) => this.#parts.graph.entity(row.entity) ?? []);
  }

  /** What waited for the lock to end takes its turn. */
  unlock(number: number): void {
    for (const entity of this.entitiesHeldBy(number)) this.#lockChanges.push({ entity, caseNumber: null });
    this.#statements.unlock.run(number);
    this.#parts.waiting.resume();
  }

  /** An entity under review changes for nobody but the holder of its lock. */
  refuseLocked(entity: Entity, exceptFor?: number): void {
    if (entity.lockedBy === null || entity.lockedBy === exceptFor) return;
    throw busy(`the entity ${entity.id} is being reviewed by ${holderOf(this.#parts.queue.at(entity.lockedBy)).name}`);
  }

  settle(): void {
    for (const { entity, caseNumber } of this.#lockChanges) entity.lockedBy = caseNumber;
    this.#lockChanges = [];
  }

  undo(): void {
    this.#lockChanges = [];
  }

  /** Whether nothing is left to decide. */
  #isSettled(row: CaseRow): boolean {
    const { queue } = this.#parts;
    if (row.status === 'CLOSED') return true;
    if (row.kind === 'raised') {
      for (const link of queue.links(row.number)) {
        // Other links have joined the two: by now, there is nothing to ask.
        if (link.deferred && this.#entityOf(link.a) === this.#entityOf(link.b)) queue.dropLink(row.number, link);
      }
      // Once a record is joined with the mother, nobody can give it to the daughter any more.
      return queue.links(row.number).every((link) => link.deferred && this.#isImpossible(link));
    }
    const [own, others] = [queue.records(row.number, 0), queue.records(row.number, 1)];
    if (row.kind === 'entity') return !own.length;
    return !own.length || !others.length || new Set([...own, ...others].map(({ entity }) => entity)).size < 2;
  }

  #isImpossible({ a, b }: CaseLink): boolean {
    const [entity, other] = [this.#entityOf(a), this.#entityOf(b)];
    return !!entity && !!other && contradictionBetween(this.#parts.graph, entity, other) !== null;
  }

  #entityOf(recordID: string): Entity | null | undefined {
    return this.#parts.graph.record(recordID)?.entity;
  }
}

function holderOf({ actor }: CaseRow): ReviewActor {
  return JSON.parse(actor!) as ReviewActor;
}

/** Callers look for the code in front, and try again for a while. */
function busy(reason: string): EngineError {
  return new EngineError(`vandrel.entity_busy: ${reason}`);
}
