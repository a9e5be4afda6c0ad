import { rulesIn } from '../matching/evidence.ts';
import type { Evidence, Marks, RecordIndex, RuleBook } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';
import type { Handle } from '../matching/value-index.ts';

/** A stored record in memory. Its content stays in the file. */
export interface Member {
  /** Its place in the order in which records first arrived, for good. */
  readonly arrival: number;
  readonly id: string;
  /** Its place in the index, a new one for each version; -1 while it waits to be linked. */
  handle: Handle;
  /** Null while it waits to be linked. */
  entity: Entity | null;
  /** The records that edges connect it with. */
  links: Member[];
}

export interface Link {
  partner: Member;
  evidence: Evidence;
}

export interface Entity {
  /**
   * Tells the index how many entities hold a value. The parts of one that fell apart count as one: a value that they
   * share is no less telling for it, and is what brings them together again.
   */
  readonly number: number;
  /** Empty until the change that made it is settled, since most entities of a new record never see its end. */
  id: string;
  members: Member[];
  /** What keeps it apart from others; null when it has to be gathered again. */
  marks: Marks | null;
  /** The number of the review case that holds it. */
  lockedBy: number | null;
  /** The search that counted it last: tens of thousands are told apart faster than with a set. */
  lastSearch: number;
}

/** What has happened to the graph since the last settled change: enough to report its net effect, or to take it back. */
export interface GraphChange {
  /** Where each record was before that has left an entity or come to one. */
  moved: Map<Member, Entity | null>;
  revised: Set<Member>;
  /** Each connection that was made or cut, in order. */
  links: { a: Member; b: Member; isNew: boolean }[];
  /** Each time that a record came to the index or left it, with its place there and what it was found under before. */
  values: { member: Member; before: { handle: Handle; values: Values } | null }[];
  registered: Member[];
  forgotten: Member[];
  made: Entity[];
}

/** Who is linked with whom, and so who is in which entity. */
export class EntityGraph {
  readonly index: RecordIndex;
  readonly #records = new Map<string, Member>();
  readonly #entities = new Map<string, Entity>();
  readonly #byHandle: (Member | undefined)[] = [];
  #entityCount = 0;
  #change: GraphChange = emptyChange();
  #version = 0;
  #recordVersion = 0;

  constructor(rules: RuleBook) {
    const entityOf = (handle: Handle) => this.#byHandle[handle]?.entity;
    this.index = rules.createIndex({
      entityOf: (handle) => entityOf(handle)?.number ?? -1,
      sizeOf: (handle) => entityOf(handle)?.members.length ?? 1,
    });
  }

  get recordCount(): number {
    return this.#records.size;
  }

  get records(): Iterable<Member> {
    return this.#records.values();
  }

  /** Another number means that something else is linked, or says something else. */
  get version(): number {
    return this.#version;
  }

  /** Another number means that a record has come, gone, or says something else. */
  get recordVersion(): number {
    return this.#recordVersion;
  }

  record(id: string): Member | undefined {
    return this.#records.get(id);
  }

  recordAt(handle: Handle): Member {
    return this.#byHandle[handle]!;
  }

  entity(id: string): Entity | undefined {
    return this.#entities.get(id);
  }

  /** The records with the entities that they are in, in the order of their handles: those that change move to the end. */
  placedRecords(from: Handle, limit: number): { records: { id: string; entityID: string }[]; next: Handle | null } {
    const records: { id: string; entityID: string }[] = [];
    let next = from;
    for (; next < this.#byHandle.length && records.length < limit; next++) {
      const member = this.#byHandle[next];
      if (member?.entity) records.push({ id: member.id, entityID: member.entity.id });
    }
    return { records, next: next < this.#byHandle.length ? next : null };
  }

  /** What the two records say themselves: the evidence may come from others of their entities, whom nobody sees there. */
  rulesBetween(member: Member, { partner, evidence }: Link): string[] {
    const rules = rulesIn(this.index.evidenceBetween(member.handle, partner.handle).findings);
    return rules.length > 0 ? rules : rulesIn(evidence.findings);
  }

  valuesOf(member: Member): Values {
    return this.index.valuesOf(member.handle);
  }

  /** Makes a stored record known, before it is in any entity. */
  register(arrival: number, id: string): Member {
    const member: Member = { arrival, id, handle: -1, entity: null, links: [] };
    this.#records.set(id, member);
    this.#change.registered.push(member);
    return member;
  }

  forget(member: Member): void {
    this.#records.delete(member.id);
    this.#change.forgotten.push(member);
  }

  /** The record becomes an entity of its own. */
  enter(member: Member, values: Values): void {
    this.#change.values.push({ member, before: null });
    this.#addToIndex(member, values);
    const entity = this.#newEntity([]);
    this.#move(member, entity);
    entity.marks = [values];
  }

  /** Takes a record out of its entity, which may fall apart: see `separate`. Gives the records it was linked with. */
  withdraw(member: Member): Member[] {
    const { entity, links, handle } = member;
    this.#change.values.push({ member, before: { handle, values: this.valuesOf(member) } });
    for (const partner of links) {
      partner.links.splice(partner.links.indexOf(member), 1);
      this.#change.links.push({ a: member, b: partner, isNew: false });
    }
    member.links = [];
    if (entity) {
      entity.members.splice(entity.members.indexOf(member), 1);
      entity.marks = null;
      this.#move(member, null, { isListed: false });
    }
    this.#removeFromIndex(member);
    return links;
  }

  /** Says something else of a record that nothing is compared by: it stays where it is. */
  rewrite(member: Member, values: Values): void {
    const before = { handle: member.handle, values: this.valuesOf(member) };
    this.#removeFromIndex(member);
    this.#addToIndex(member, values);
    this.#change.values.push({ member, before }, { member, before: null });
  }

  /** Its content differs from the one that readers saw before. */
  markRevised(member: Member): void {
    this.#change.revised.add(member);
  }

  connect(a: Member, b: Member): void {
    const [fewer, other] = a.links.length < b.links.length ? [a, b] : [b, a];
    if (fewer.links.includes(other)) return;
    this.loadLink(a, b);
    this.#change.links.push({ a, b, isNew: true });
  }

  disconnect(a: Member, b: Member): void {
    cutLink(a, b);
    this.#change.links.push({ a, b, isNew: false });
  }

  /** The entity with more records survives, then the older. */
  join(a: Entity, b: Entity): void {
    const isSurvivor = a.members.length > b.members.length || (a.members.length === b.members.length && isOlder(a, b));
    const [to, from] = isSurvivor ? [a, b] : [b, a];
    const marks = this.index.merge(this.marksOf(to), this.marksOf(from));
    const members = from.members;
    from.members = [];
    from.marks = null;
    for (const member of members) this.#move(member, to);
    to.marks = marks;
  }

  marksOf(entity: Entity): Marks {
    if (entity.marks) return entity.marks;
    let marks: Marks = [];
    for (const member of entity.members) marks = this.index.merge(marks, [this.valuesOf(member)]);
    entity.marks = marks;
    return marks;
  }

  /**
   * An entity is what its edges connect: the parts that nothing connects any more become entities of their own.
   * `loosened` are its records that have lost a link: each part holds one of them.
   */
  separate(entity: Entity, loosened: readonly Member[]): void {
    if (areConnected(loosened)) return;
    const parts = connectedParts(entity.members);
    if (parts.length < 2) return;
    entity.members = [];
    entity.marks = null;
    for (const part of parts) this.#newEntity(part, entity.number);
  }

  /** What has changed since the last `settle`. */
  get change(): GraphChange {
    return this.#change;
  }

  /** Makes the change final; its new entities have their ids by now. */
  settle(): void {
    const { moved, links, values } = this.#change;
    if (moved.size + links.length + values.length > 0) this.#version++;
    if (values.length > 0) this.#recordVersion++;
    for (const entity of moved.values()) {
      if (entity && !entity.members.length && this.#entities.get(entity.id) === entity)
        this.#entities.delete(entity.id);
    }
    for (const entity of this.#change.made) if (entity.members.length) this.#entities.set(entity.id, entity);
    this.#change = emptyChange();
  }

  /** Takes back all that happened since the last `settle`. */
  undo(): void {
    const { moved, links, values, registered, forgotten } = this.#change;
    for (const { a, b, isNew } of links.reverse()) {
      if (isNew) cutLink(a, b);
      else this.loadLink(a, b);
    }
    const touched = new Set<Entity>();
    for (const [member, before] of moved) {
      if (member.entity) touched.add(member.entity);
      if (before) touched.add(before);
      member.entity = before;
    }
    for (const entity of touched) {
      entity.members = entity.members.filter((member) => !moved.has(member));
      entity.marks = null;
    }
    for (const [member, before] of moved) before?.members.push(member);
    for (const { member, before } of values.reverse()) {
      if (before) this.#returnToIndex(member, before);
      else this.#removeFromIndex(member);
    }
    for (const member of forgotten) this.#records.set(member.id, member);
    for (const member of registered) this.#records.delete(member.id);
    this.#change = emptyChange();
  }

  /** Puts a record where the file says it is; the start's way to fill the graph. Its values follow in the index. */
  load(member: Member, entityID: string): void {
    let entity = this.#entities.get(entityID);
    if (!entity) {
      entity = this.#emptyEntity(entityID);
      this.#entities.set(entityID, entity);
    }
    entity.members.push(member);
    member.entity = entity;
    this.#giveHandle(member);
  }

  loadLink(a: Member, b: Member): void {
    a.links.push(b);
    b.links.push(a);
  }

  #newEntity(members: Member[], number?: number): Entity {
    const entity = this.#emptyEntity('', number);
    this.#change.made.push(entity);
    for (const member of members) this.#move(member, entity);
    return entity;
  }

  #emptyEntity(id: string, number = this.#entityCount++): Entity {
    return { number, id, members: [], marks: null, lockedBy: null, lastSearch: 0 };
  }

  #move(member: Member, to: Entity | null, { isListed = true } = {}): void {
    const { moved } = this.#change;
    if (!moved.has(member)) moved.set(member, member.entity);
    member.entity = to;
    if (isListed) to?.members.push(member);
  }

  #addToIndex(member: Member, values: Values): void {
    this.#giveHandle(member);
    this.index.add(member.handle, values);
  }

  /** At its old place: others may still know it by that. */
  #returnToIndex(member: Member, { handle, values }: { handle: Handle; values: Values }): void {
    member.handle = handle;
    this.#byHandle[handle] = member;
    this.index.add(handle, values);
  }

  #giveHandle(member: Member): void {
    member.handle = this.#byHandle.length;
    this.#byHandle.push(member);
  }

  #removeFromIndex(member: Member): void {
    this.index.remove(member.handle);
    this.#byHandle[member.handle] = undefined;
    member.handle = -1;
  }
}

/** The age of an entity is that of its oldest record, so that it is the same after a restart. */
export function firstArrival(entity: Entity): number {
  let first = Number.POSITIVE_INFINITY;
  for (const { arrival } of entity.members) if (arrival < first) first = arrival;
  return first;
}

export function inOrder(members: Iterable<Member>): Member[] {
  return [...members].sort((a, b) => a.arrival - b.arrival);
}

function cutLink(a: Member, b: Member): void {
  a.links.splice(a.links.indexOf(b), 1);
  b.links.splice(b.links.indexOf(a), 1);
}

function isOlder(a: Entity, b: Entity): boolean {
  return firstArrival(a) < firstArrival(b);
}

/** Nearly always they are, by a few steps: thousands of other records needn't be looked at. */
function areConnected([first, ...others]: readonly Member[]): boolean {
  if (!first) return true;
  const left = new Set(others);
  const reached = new Set([first]);
  for (const member of reached) {
    for (const partner of member.links) {
      if (left.size === 0) return true;
      left.delete(partner);
      reached.add(partner);
    }
  }
  return left.size === 0;
}

/** Of some records of an entity, those that such links connect. */
export function connectedParts(
  members: Iterable<Member>,
  isLinked: (member: Member, partner: Member) => boolean = () => true,
): Member[][] {
  const left = new Set(members);
  const parts: Member[][] = [];
  for (const start of members) {
    if (!left.delete(start)) continue;
    const part = [start];
    for (const member of part)
      for (const partner of member.links) if (isLinked(member, partner) && left.delete(partner)) part.push(partner);
    parts.push(part);
  }
  return parts;
}

function emptyChange(): GraphChange {
  return {
    moved: new Map(),
    revised: new Set(),
    links: [],
    values: [],
    registered: [],
    forgotten: [],
    made: [],
  };
}
