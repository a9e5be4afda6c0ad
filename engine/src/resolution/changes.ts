import type { EntityGraph } from './entity-graph.ts';
import type { EventLog } from './event-log.ts';
import { netEffect } from './net-effect.ts';
import type { Statement, Store } from './store.ts';

/** Something in memory that has to go the way of the transaction that it changed in. */
interface Follower {
  settle(): void;
  undo(): void;
}

/** Changes memory and file together: either both hold a change afterwards, or neither does. */
export class Changes {
  readonly #store: Store;
  readonly #graph: EntityGraph;
  readonly #events: EventLog;
  readonly #followers: readonly Follower[];
  readonly #putMember: Statement<unknown>;
  readonly #deleteMember: Statement<unknown>;

  constructor(store: Store, graph: EntityGraph, events: EventLog, followers: readonly Follower[]) {
    this.#store = store;
    this.#graph = graph;
    this.#events = events;
    this.#followers = [graph, ...followers];
    this.#putMember = store.prepare('INSERT OR REPLACE INTO members VALUES (?, ?)');
    this.#deleteMember = store.prepare('DELETE FROM members WHERE record = ?');
  }

  run<T>(work: () => T): T {
    const result = this.#transaction(() => {
      const done = work();
      const events = netEffect(this.#graph.change);
      this.#writeMembers();
      this.#events.append(events);
      this.#store.commit();
      return done;
    });
    for (const follower of this.#followers) follower.settle();
    this.#events.publish();
    return result;
  }

  /** Does the work, lets `look` see what has come of it, and takes all of it back. */
  tryOut<T>(work: () => void, look: () => T): T {
    return this.#transaction(() => {
      work();
      netEffect(this.#graph.change);
      const seen = look();
      this.#undo();
      return seen;
    });
  }

  #transaction<T>(work: () => T): T {
    this.#store.begin();
    try {
      return work();
    } catch (error) {
      this.#undo();
      throw error;
    }
  }

  #undo(): void {
    this.#store.rollBack();
    this.#events.drop();
    for (const follower of this.#followers) follower.undo();
  }

  #writeMembers(): void {
    for (const [member, before] of this.#graph.change.moved) {
      if (!member.entity) this.#deleteMember.run(member.arrival);
      else if (member.entity.id !== before?.id) this.#putMember.run(member.arrival, member.entity.id);
    }
  }
}
