import type { RecordTexts } from '../engine.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { Store } from './store.ts';

export interface Turn {
  member: Member;
  content: string | null;
}

/**
 * The records that are still to be linked, in the order in which they were submitted: new ones, new versions, and linked
 * ones that have to be looked at again. The file's table holds the latter two; a new record waits as long as it is in no
 * entity. A row that a review lock stands in the way of stays in the table, and outside the queue, until the lock ends.
 */
export class WaitingRecords {
  readonly #graph: EntityGraph;
  readonly #statements;
  readonly #arrivals = new Map<Member, string>();
  #queue: Member[] = [];
  /** How much of the queue has had its turn, and how many were cut off in front of it. */
  #done = 0;
  #cutOff = 0;
  /** What the transaction under way adds. */
  #added: { member: Member; content: string | null }[] = [];
  /** The turns that the transaction under way has given. */
  #given: Turn[] = [];
  #nextNumber: number;

  constructor(store: Store, graph: EntityGraph) {
    this.#graph = graph;
    this.#statements = {
      revision: store.prepare<RecordTexts>(
        'SELECT content, normalized FROM waiting WHERE record = ? AND content IS NOT NULL',
      ),
      putRevision: store.prepare('INSERT OR REPLACE INTO waiting VALUES (?, ?, ?, ?)'),
      mark: store.prepare('INSERT OR IGNORE INTO waiting (number, record) VALUES (?, ?)'),
      take: store.prepare<RecordTexts | { content: null }>(
        'DELETE FROM waiting WHERE record = ? RETURNING content, normalized',
      ),
      forgetUnreadable: store.prepare(
        'UPDATE waiting SET content = NULL, normalized = NULL WHERE content IS NOT NULL AND NOT json_valid(content)',
      ),
      all: store.prepare<{ number: number; record: string }>('SELECT number, record FROM waiting ORDER BY number'),
    };
    const last = store
      .prepare<{ n: number }>(
        'SELECT max(ifnull((SELECT max(arrival) FROM records), 0), ifnull((SELECT max(number) FROM waiting), 0)) AS n',
      )
      .get();
    this.#nextNumber = last!.n + 1;
  }

  /** The work that the run before left, in the order in which it was submitted. */
  load(arrivals: readonly { member: Member; content: string }[]): void {
    const marked = this.#statements.all.all().flatMap(({ number, record }) => {
      const member = this.#graph.record(record);
      return member ? [{ number, member, content: null }] : [];
    });
    const left = [...arrivals.map((arrival) => ({ number: arrival.member.arrival, ...arrival })), ...marked];
    this.#added.push(...left.sort((a, b) => a.number - b.number));
  }

  /** New versions that were damaged on the disk: their records keep the one before. Gives how many there were. */
  forgetUnreadable(): number {
    return Number(this.#statements.forgetUnreadable.run().changes);
  }

  get count(): number {
    return this.#queue.length - this.#done;
  }

  /** Together they tell when a record that waits now has had its turn. */
  get turnsGiven(): number {
    return this.#cutOff + this.#done;
  }

  get turnsDue(): number {
    return this.#cutOff + this.#queue.length;
  }

  /** Of the new records whose turns lie between two that `turnsDue` counts. */
  contentsOf(from: number, to: number): string[] {
    const members = this.#queue.slice(from - this.#cutOff, to - this.#cutOff);
    return members.flatMap((member) => this.#arrivals.get(member) ?? []);
  }

  /** The next place in the order of submission. */
  nextNumber(): number {
    return this.#nextNumber++;
  }

  addArrival(member: Member, content: string): void {
    this.#added.push({ member, content });
  }

  /** The version that is to replace the one that readers see. */
  revisionOf(member: Member): RecordTexts | undefined {
    return this.#statements.revision.get(member.id);
  }

  addRevision(member: Member, { content, normalized }: RecordTexts): void {
    this.#statements.putRevision.run(this.nextNumber(), member.id, content, normalized);
    this.#added.push({ member, content: null });
  }

  linkAgain(member: Member): void {
    this.linkAfterLock(member);
    this.#added.push({ member, content: null });
  }

  linkAfterLock(member: Member): void {
    this.#statements.mark.run(this.nextNumber(), member.id);
  }

  /** A lock has ended: what it held back takes its turn. */
  resume(): void {
    for (const row of this.#statements.all.all()) {
      const member = this.#graph.record(row.record);
      if (member?.entity) this.#added.push({ member, content: null });
    }
  }

  /** The record whose turn it is, and the content of one that is in no entity yet. */
  next(): Turn | undefined {
    const member = this.#queue[this.#done];
    if (!member) return undefined;
    this.#done++;
    const turn = { member, content: this.#arrivals.get(member) ?? null };
    this.#arrivals.delete(member);
    this.#given.push(turn);
    return turn;
  }

  /** What the transaction under way has added, to be linked within it. */
  takeAdded(): { member: Member; content: string | null }[] {
    const added = this.#added;
    this.#added = [];
    return added;
  }

  /** What a linked record waits for: a new version, or with null texts only to be linked again. */
  take(member: Member): RecordTexts | { content: null } | undefined {
    return this.#statements.take.get(member.id);
  }

  /** The record went. Its place in the queue stays, for nothing. */
  forget({ id }: Pick<Member, 'id'>): void {
    this.#statements.take.get(id);
  }

  settle(): void {
    for (const { member, content } of this.#added) {
      // A new record that is sent again before it was linked keeps its place.
      if (content === null || !this.#arrivals.has(member)) this.#queue.push(member);
      if (content !== null) this.#arrivals.set(member, content);
    }
    if (this.#done > 10_000 && this.#done * 2 > this.#queue.length) {
      this.#queue = this.#queue.slice(this.#done);
      this.#cutOff += this.#done;
      this.#done = 0;
    }
    this.#forgetTransaction();
  }

  /** Those whose turn has failed, as on a full disk, are the next ones again. */
  undo(): void {
    for (const { member, content } of this.#given.reverse()) {
      this.#done--;
      if (content !== null) this.#arrivals.set(member, content);
    }
    this.#forgetTransaction();
  }

  #forgetTransaction(): void {
    this.#added = [];
    this.#given = [];
  }
}
