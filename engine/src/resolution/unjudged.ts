import { connectedParts, type EntityGraph, type Member } from './entity-graph.ts';
import { FollowingSet } from './following-set.ts';
import type { Store } from './store.ts';

/** When so large a share of the records is new, changed or gone, values are rare or common that weren't before. */
export const MANY = 0.01;
/** Many, however many records there are. */
const COUNTLESS = 1e9;

/** The linked records that are still to be judged with those around them, or with all others. */
export class Unjudged {
  readonly #graph: EntityGraph;
  readonly #members = new FollowingSet<Member>();
  /** They aren't new, but a reviewer has decided about them, or they have come again. */
  readonly #decided = new FollowingSet<Member>();
  /** Of entities that have lost a record since the last judgement, who was together when it was over. */
  readonly #partBefore = new Map<Member, ReadonlySet<Member>>();
  readonly #statements;
  /** How many have come, changed or gone since all were judged. */
  #changes = 0;
  #newChanges = 0;
  /** Of the newest record that has been linked. */
  #lastArrival = 0;
  /** The file says that a run which finds it so has to judge all. */
  #isMarked = false;

  constructor(store: Store, graph: EntityGraph) {
    this.#graph = graph;
    this.#statements = {
      read: store.prepare<{ arrival: number; changes: number }>(
        `SELECT value ->> 0 AS arrival, value ->> 1 AS changes FROM meta WHERE key = 'judged'`,
      ),
      write: store.prepare(`UPDATE meta SET value = json_array(?, ?) WHERE key = 'judged'`),
      add: store.prepare(`UPDATE meta SET value = json_array(value ->> 0, value ->> 1 + ?) WHERE key = 'judged'`),
    };
  }

  /** The run before may have ended before it judged those who came last. */
  load(members: Iterable<Member>): void {
    const { arrival, changes } = this.#statements.read.get()!;
    this.#changes = changes;
    this.#lastArrival = arrival;
    for (const member of members) if (member.arrival > arrival && member.entity) this.add(member);
    this.settle();
  }

  get members(): Iterable<Member> {
    return this.#decided.size === 0 ? this.#members : new Set([...this.#members, ...this.#decided]);
  }

  /** Whether it has come, or says something else, since the last judgement. */
  isNew(member: Member): boolean {
    return this.#members.has(member);
  }

  /** Called before a record leaves its entity: it may have held the others together, who are linked again without it. */
  noteParts(leaving: Member): void {
    const { members } = leaving.entity!;
    if (!members.some((member) => this.#partBefore.has(member))) {
      for (const [member, part] of partsWithout((one) => this.isNew(one), members)) this.#partBefore.set(member, part);
    }
    this.#partBefore.delete(leaving);
  }

  /** Undefined where its entity has lost nobody. */
  partBefore(member: Member): ReadonlySet<Member> | undefined {
    return this.#partBefore.get(member);
  }

  get count(): number {
    return this.#members.size + this.#decided.size;
  }

  get isNone(): boolean {
    return this.count === 0 && !this.areMany;
  }

  /** Whether all records have to be judged anew. */
  get areMany(): boolean {
    return this.#changes > MANY * this.#graph.recordCount;
  }

  add(member: Member): void {
    if (this.#members.has(member)) return;
    this.#members.add(member);
    if (member.arrival <= this.#lastArrival) this.#mark();
    this.#lastArrival = Math.max(this.#lastArrival, member.arrival);
    this.#newChanges++;
  }

  /** It says the same as before, but something else may have waited for its turn. */
  addAgain(member: Member): void {
    if (this.#members.has(member) || this.#decided.has(member)) return;
    this.#decided.add(member);
    this.#mark();
    this.#newChanges++;
  }

  /** `parted` have left their entities with some of these. Who was together before a decision was about him no longer counts. */
  addDecided(members: Iterable<Member>, parted: Iterable<Member> = []): void {
    for (const member of members) this.#decided.add(member);
    const entities = new Set([...members, ...parted].map(({ entity }) => entity));
    for (const entity of entities) for (const member of entity?.members ?? []) this.#partBefore.delete(member);
    this.#mark();
  }

  /** The record goes. */
  forget(member: Member): void {
    this.#members.delete(member);
    this.#decided.delete(member);
    this.#newChanges++;
    this.#statements.add.run(1);
  }

  /** Called within the transaction that has applied what was found, except of those that are `left`. */
  judged({ areAll, left }: { areAll: boolean; left: ReadonlySet<Member> }): void {
    for (const member of this.#members) if (!left.has(member)) this.#members.delete(member);
    this.#decided.clear();
    this.#partBefore.clear();
    if (areAll) this.#newChanges = -this.#changes;
    this.#statements.write.run(this.#lastArrival, this.#changes + this.#newChanges);
    this.#isMarked = false;
    if (left.size > 0) this.addDecided(left);
  }

  settle(): void {
    this.#members.settle();
    this.#decided.settle();
    this.#changes += this.#newChanges;
    this.#newChanges = 0;
  }

  undo(): void {
    this.#members.undo();
    this.#decided.undo();
    this.#partBefore.clear();
    this.#newChanges = 0;
    this.#isMarked = false;
  }

  /** After this run, only their arrival would tell who is still to be judged, and that of a changed record is old. */
  #mark(): void {
    if (this.#isMarked) return;
    this.#statements.add.run(COUNTLESS);
    this.#isMarked = true;
  }
}

/** With each record of an entity, those with whom it is there not only by whom has come since. */
export function partsWithout(
  isNew: (member: Member) => boolean,
  members: Iterable<Member>,
): Map<Member, ReadonlySet<Member>> {
  const parts = connectedParts(members, (one, partner) => !isNew(one) && !isNew(partner));
  return new Map(
    parts.map((part) => new Set(part)).flatMap((part) => Array.from(part, (member) => [member, part] as const)),
  );
}
