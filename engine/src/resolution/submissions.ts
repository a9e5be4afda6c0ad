import { EngineError } from '../engine.ts';
import type { PreparedRecord } from '../prepared-record.ts';
import type { Chains } from './chains.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import { isSameContent, type RecordStore } from './record-store.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Over all profiles of the workbench. */
const CAPACITY = 100_000;

export interface Stored {
  added: number;
  members: Member[];
}

/** Takes records in. Linking them follows in the background. */
export class Submissions {
  readonly #parts;

  constructor(parts: {
    otherRecords: number;
    graph: EntityGraph;
    chains: Chains;
    records: RecordStore;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  /** Called within a transaction. A refusal comes before anything is written, so that others may share it. */
  store(submitted: readonly PreparedRecord[]): Stored {
    const { graph, otherRecords, chains } = this.#parts;
    const added = submitted.filter(({ id }) => !graph.record(id)).length;
    const { recordCount } = graph;
    if (added && recordCount + otherRecords + added > CAPACITY) {
      throw new EngineError(
        `capacity reached: this profile holds ${recordCount} records and the others hold ${otherRecords}, of ${CAPACITY} that they can hold together`,
      );
    }
    const members = submitted.map((record) => this.#storeOne(record));
    chains.bind(members);
    return { added, members };
  }

  #storeOne(record: PreparedRecord): Member {
    const { graph, waiting, records } = this.#parts;
    const known = graph.record(record.id);
    if (!known) {
      const arrival = waiting.nextNumber();
      records.insert(arrival, record);
      const member = graph.register(arrival, record.id);
      waiting.addArrival(member, record.content);
      return member;
    }
    const latest = (known.entity && waiting.revisionOf(known)) ?? records.texts(known.arrival);
    const isNew = !isSameContent(latest.content, record.content);
    if (known.entity) {
      if (isNew) waiting.addRevision(known, record);
    } else {
      if (isNew) records.revise(known.arrival, record);
      // Also what is known already: a preview shows it linked, though its turn is still to come.
      waiting.addArrival(known, record.content);
    }
    return known;
  }
}
