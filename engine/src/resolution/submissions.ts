import { EngineError, type RecordView } from '../engine.ts';
import type { RuleBook, Values } from '../matching/rule-book.ts';
import type { RecordContent } from '../record.ts';
import type { Chains } from './chains.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import { isSameContent, type RecordStore, type RecordTexts } from './record-store.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Over all profiles of the workbench. */
const CAPACITY = 100_000;

/** A record with all that can be computed before the store is touched. */
export interface PreparedRecord {
  view: RecordView;
  texts: RecordTexts;
  values: Values;
}

export interface Stored {
  added: number;
  members: Member[];
}

/** Takes records in. Linking them follows in the background. */
export class Submissions {
  readonly #parts;

  constructor(parts: {
    rules: RuleBook;
    otherRecords: number;
    graph: EntityGraph;
    chains: Chains;
    records: RecordStore;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  prepare(content: RecordContent): PreparedRecord {
    const normalized = this.#parts.rules.normalized(content);
    return {
      view: { ...content, normalized },
      texts: { content: JSON.stringify(content), normalized: JSON.stringify(normalized) },
      values: this.#parts.rules.values(content),
    };
  }

  /** Called within a transaction. A refusal comes before anything is written, so that others may share it. */
  store(submitted: readonly PreparedRecord[]): Stored {
    const { graph, otherRecords, chains } = this.#parts;
    const added = submitted.filter(({ view }) => !graph.record(view.id)).length;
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

  #storeOne({ view, texts, values }: PreparedRecord): Member {
    const { graph, waiting, records } = this.#parts;
    const known = graph.record(view.id);
    if (!known) {
      const arrival = waiting.nextNumber();
      records.insert(arrival, texts);
      const member = graph.register(arrival, view.id);
      waiting.addArrival(member, values);
      return member;
    }
    const latest = (known.entity && waiting.revisionOf(known)) ?? records.texts(known.arrival);
    if (isSameContent(latest.content, texts.content)) return known;
    if (known.entity) {
      waiting.addRevision(known, texts);
    } else {
      records.revise(known.arrival, texts);
      waiting.addArrival(known, values);
    }
    return known;
  }
}
