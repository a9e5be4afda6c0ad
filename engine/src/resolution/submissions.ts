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
  readonly #rules: RuleBook;
  readonly #otherRecords: number;
  readonly #graph: EntityGraph;
  readonly #chains: Chains;
  readonly #records: RecordStore;
  readonly #waiting: WaitingRecords;

  constructor(parts: {
    rules: RuleBook;
    otherRecords: number;
    graph: EntityGraph;
    chains: Chains;
    records: RecordStore;
    waiting: WaitingRecords;
  }) {
    this.#rules = parts.rules;
    this.#otherRecords = parts.otherRecords;
    this.#graph = parts.graph;
    this.#chains = parts.chains;
    this.#records = parts.records;
    this.#waiting = parts.waiting;
  }

  prepare(content: RecordContent): PreparedRecord {
    const normalized = this.#rules.normalized(content);
    return {
      view: { ...content, normalized },
      texts: { content: JSON.stringify(content), normalized: JSON.stringify(normalized) },
      values: this.#rules.values(content),
    };
  }

  /** Called within a transaction. A refusal comes before anything is written, so that others may share it. */
  store(submitted: readonly PreparedRecord[]): Stored {
    const added = submitted.filter(({ view }) => !this.#graph.record(view.id)).length;
    const { recordCount } = this.#graph;
    if (added && recordCount + this.#otherRecords + added > CAPACITY) {
      throw new EngineError(
        `capacity reached: this profile holds ${recordCount} records and the others hold ${this.#otherRecords}, of ${CAPACITY} that they can hold together`,
      );
    }
    const members = submitted.map((record) => this.#storeOne(record));
    this.#chains.bind(members);
    return { added, members };
  }

  #storeOne({ view, texts, values }: PreparedRecord): Member {
    const known = this.#graph.record(view.id);
    if (!known) {
      const arrival = this.#waiting.nextNumber();
      this.#records.insert(arrival, texts);
      const member = this.#graph.register(arrival, view.id);
      this.#waiting.addArrival(member, values);
      return member;
    }
    const latest = (known.entity && this.#waiting.revisionOf(known)) ?? this.#records.texts(known.arrival);
    if (isSameContent(latest.content, texts.content)) return known;
    if (known.entity) {
      this.#waiting.addRevision(known, texts);
    } else {
      this.#records.revise(known.arrival, texts);
      this.#waiting.addArrival(known, values);
    }
    return known;
  }
}
