import { randomUUID } from 'node:crypto';
import { EngineError, type LinkVerdict, type Resolution, type ReviewDecisionPage } from '../engine.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, inOrder, type Member } from './entity-graph.ts';
import { type Obstacle, obstacleBetween } from './obstacles.ts';
import type { PairTable } from './pair-table.ts';
import type { RecordStore } from './record-store.ts';
import type { ReviewClaims } from './review-claims.ts';
import { type RaisedLink, type ReviewQueue, rowNumberOf } from './review-queue.ts';
import type { Store } from './store.ts';
import { undoubtedParts } from './undoubted-parts.ts';
import type { Verdict } from './verdict.ts';

interface PairVerdict {
  a: Member;
  b: Member;
  keep: boolean;
}

interface AskedLink {
  first: Member;
  second: Member;
  raised: RaisedLink;
}

interface DecisionRow {
  number: number;
  id: string;
  decided_at: string;
  reason: string | null;
  actor: string;
  verdicts: string;
}

interface Decided {
  triggered: boolean;
  /** The records that were decided about. */
  members: Member[];
  /** Those who have left others, with a record that was rejected: nobody has said to whom they belong. */
  parted: Member[];
}

/** What reviewers have decided: applied to the entities, and remembered for good. */
export class ReviewDecisions {
  readonly #parts;
  readonly #statements;

  constructor(
    store: Store,
    parts: {
      graph: EntityGraph;
      records: RecordStore;
      edges: Edges;
      verdicts: PairTable<Verdict>;
      queue: ReviewQueue;
      claims: ReviewClaims;
    },
  ) {
    this.#parts = parts;
    this.#statements = {
      insert: store.prepare('INSERT INTO decisions (id, decided_at, reason, actor, verdicts) VALUES (?, ?, ?, ?, ?)'),
      insertRecord: store.prepare('INSERT OR IGNORE INTO decision_records VALUES (?, ?)'),
      find: store.prepare<DecisionRow>(`SELECT * FROM decisions WHERE number < ? AND number IN
        (SELECT decision FROM decision_records WHERE record IN (SELECT value FROM json_each(?)))
        ORDER BY number DESC LIMIT ?`),
    };
  }

  /** The decisions on any of the records, newest first. */
  page(recordIDs: readonly string[], cursor: string | null, limit: number): ReviewDecisionPage {
    const before = cursor === null ? Number.MAX_SAFE_INTEGER : rowNumberOf(cursor);
    const rows = this.#statements.find.all(before, JSON.stringify(recordIDs.map(bareID)), limit + 1);
    const shown = rows.slice(0, limit);
    return {
      nextCursor: rows.length > limit ? String(shown.at(-1)!.number) : null,
      decisions: shown.map((row) => ({
        id: row.id,
        decidedAt: row.decided_at,
        reason: row.reason,
        actor: JSON.parse(row.actor),
        verdicts: JSON.parse(row.verdicts),
      })),
    };
  }

  /** Called within a transaction that a refusal takes back as a whole. */
  resolve({ id, lock, verdicts, actor, reason }: Resolution): Decided {
    const { graph, queue, claims } = this.#parts;
    const row = queue.find(id);
    if (!row) throw new EngineError(`input.id: there is no review case "${id}"`);
    if (row.status !== 'CLAIMED' || row.lock !== lock) {
      throw new EngineError(`input.lock: the review case "${id}" isn't held under this lock`);
    }
    const bare = verdicts.map(({ a, b, keep }) => ({ a: bareID(a), b: bareID(b), keep }));
    const pairs = this.#checkedPairs(row.number, bare);
    const rulesOfLinks = new Map(queue.links(row.number).map((link) => [pairKey(link), link.ruleIDs]));
    const held = claims.entitiesHeldBy(row.number).map((entity) => [...entity.members]);
    const asked = held.flatMap((members) => this.#askedWithin(members));
    // The answer about a record is about all who are undoubtedly with it.
    const subject = row.kind === 'raised' ? graph.record(row.subject) : undefined;
    const answered = subject?.entity ? undoubtedParts(queue)(subject) : [];
    const [kept, rejected] = [pairs.filter(({ keep }) => keep), pairs.filter(({ keep }) => !keep)];
    const rulesOf = ({ a, b }: PairVerdict) => rulesOfLinks.get(pairKey({ a: a.id, b: b.id }));
    // With whom a record stays mustn't depend on those from whom it is told.
    this.#linkWithin(kept, rulesOf);
    const hasParted = this.#reject(rejected);
    /** Those that a question has linked with others until now. */
    const freed = new Set<Member>();
    const hasJoined = this.#keep(kept, rulesOf, freed);
    this.#partDoubted(rejected, freed);
    const members = [...new Set([...pairs.flatMap(({ a, b }) => [a, b]), ...freed])];
    if (hasParted || freed.size > 0) {
      this.partRejected(members);
      this.#stayTogether(asked);
    }
    // A case that is closed without a verdict was about all of its records.
    const about = bare.length
      ? bare.flatMap(({ a, b }) => [a, b])
      : ([0, 1] as const).flatMap((side) => queue.records(row.number, side).map((member) => member.id));
    this.#remember(bare, about, { actor, reason });
    claims.unlock(row.number);
    queue.close(row.number);
    for (const { a, b } of pairs) queue.forgetLink(a.id, b.id);
    const decided = new Set([...members, ...answered]);
    const parted = held.flatMap(leavingPartsOf).filter((member) => !decided.has(member));
    return { triggered: hasParted || hasJoined || freed.size > 0, members, parted };
  }

  #checkedPairs(caseNumber: number, verdicts: readonly LinkVerdict[]): PairVerdict[] {
    const { graph, claims, queue } = this.#parts;
    const held = new Set<Entity | null>(claims.entitiesHeldBy(caseNumber));
    const memberAt = (index: number, side: 'a' | 'b') => {
      const recordID = verdicts[index]![side];
      const member = graph.record(recordID);
      if (member && held.has(member.entity)) return member;
      throw new EngineError(`input.verdicts[${index}].${side}: the record "${recordID}" isn't part of this review`);
    };
    const seen = new Set<string>();
    const pairs = verdicts.map((verdict, index) => {
      const [a, b] = [memberAt(index, 'a'), memberAt(index, 'b')];
      if (a === b) throw new EngineError(`input.verdicts[${index}]: "${a.id}" is paired with itself`);
      if (seen.has(pairKey(verdict))) {
        throw new EngineError(`input.verdicts[${index}]: "${a.id}" and "${b.id}" have a verdict already`);
      }
      seen.add(pairKey(verdict));
      return { a, b, keep: verdict.keep };
    });
    for (const link of queue.links(caseNumber)) {
      if (!seen.has(pairKey(link))) {
        throw new EngineError(`input.verdicts: the link of "${link.a}" and "${link.b}" has no verdict`);
      }
    }
    return pairs;
  }

  /** Not all links that a reviewer is asked about are edges. */
  #linkWithin(kept: readonly PairVerdict[], rulesOf: (pair: PairVerdict) => string[] | undefined): void {
    const { edges } = this.#parts;
    for (const pair of kept) {
      const { a, b } = pair;
      const ruleIDs = rulesOf(pair);
      if (ruleIDs && a.entity === b.entity && !edges.areLinked(a, b)) edges.make(a, b, ruleIDs);
    }
  }

  /** Whether an edge went. */
  #reject(pairs: readonly PairVerdict[]): boolean {
    const { graph, edges, verdicts } = this.#parts;
    const parted = pairs.flatMap((pair) => this.#pairsOfTwins(pair, pairs));
    const loosened = parted.flatMap(([a, b]) => (edges.remove(a, b) ? [a, b] : []));
    for (const [entity, members] of Map.groupBy(loosened, (member) => member.entity!)) graph.separate(entity, members);
    // Whoever was told that the records stay together must not find them parted by some later import.
    for (const { a, b } of pairs) verdicts.put(a.id, b.id, a.entity === b.entity ? 'unlink' : 'reject');
    return loosened.length > 0;
  }

  /**
   * What is said of a record holds for all that are written the same, as when a file came twice, but not what is said of one
   * that is told from these.
   */
  #pairsOfTwins({ a, b }: PairVerdict, rejected: readonly PairVerdict[]): [Member, Member][] {
    const { graph, records } = this.#parts;
    const wordsOf = ({ arrival }: Member) => records.wordsOf(arrival);
    const twinsOf = (member: Member) => {
      const words = wordsOf(member);
      const equals = Array.from(graph.index.equalsOf(member.handle), (handle) => graph.recordAt(handle));
      const twins = [member, ...equals.filter((equal) => equal.entity === member.entity && wordsOf(equal) === words)];
      const isTold = rejected.some((pair) => twins.includes(pair.a) && twins.includes(pair.b));
      return isTold ? [member] : twins;
    };
    const others = twinsOf(b);
    return twinsOf(a).flatMap((one) => others.map((other): [Member, Member] => [one, other]));
  }

  /**
   * What was rejected while others still held its records together keeps them apart, too, once a decision has parted them.
   * `members` are those that it was about.
   */
  partRejected(members: readonly Member[]): void {
    const { graph, verdicts } = this.#parts;
    const parts = new Set(members.flatMap(({ entity }) => entity ?? []));
    for (const part of parts) {
      for (const member of part.members) {
        for (const [id, verdict] of verdicts.of(member.id)) {
          const other = graph.record(id)?.entity;
          if (verdict === 'unlink' && other && other !== part && parts.has(other))
            verdicts.put(member.id, id, 'reject');
        }
      }
    }
  }

  /** Others may hold together what was rejected, but not those about whom nobody has decided yet. */
  #partDoubted(rejected: readonly PairVerdict[], freed: Set<Member>): void {
    let partOf = undoubtedParts(this.#parts.queue);
    for (const { a, b } of rejected) {
      if (a.entity !== b.entity || partOf(a) === partOf(b)) continue;
      for (const part of [partOf(a), partOf(b)]) this.#free(part, freed);
      partOf = undoubtedParts(this.#parts.queue);
    }
  }

  /** Takes away what only questions link with a part of an entity. */
  #free(part: ReadonlySet<Member>, freed: Set<Member>): void {
    const { graph, edges } = this.#parts;
    const loosened = new Set<Member>();
    for (const member of part) {
      for (const next of [...member.links]) {
        if (part.has(next)) continue;
        edges.remove(member, next);
        loosened.add(member).add(next);
      }
    }
    const [member] = loosened;
    if (member) graph.separate(member.entity!, [...loosened]);
    for (const one of loosened) freed.add(one);
  }

  /** What reviewers are asked about within an entity: who is linked comes first, in the order in which the window has it. */
  #askedWithin(members: readonly Member[]): AskedLink[] {
    const { graph, edges, queue } = this.#parts;
    const within = new Set(members);
    const asked = queue.raisedLinks(members).flatMap((raised): AskedLink[] => {
      const [first, second] = inOrder([graph.record(raised.a)!, graph.record(raised.b)!]) as [Member, Member];
      return !raised.deferred && within.has(first) && within.has(second) ? [{ first, second, raised }] : [];
    });
    const [linked, others] = [true, false].map((areLinked) =>
      asked.filter(({ first, second }) => edges.areLinked(first, second) === areLinked),
    ) as [AskedLink[], AskedLink[]];
    const byArrival = (one: AskedLink, other: AskedLink) =>
      one.first.arrival - other.first.arrival || one.second.arrival - other.second.arrival;
    return [...linked.sort(byArrival), ...others];
  }

  /** Whoever was together, and may be by what reviewers are still asked about, stays so: nobody has told them apart. */
  #stayTogether(asked: readonly AskedLink[]): void {
    const { edges, queue } = this.#parts;
    for (const { first, second, raised } of asked) {
      if (first.entity === second.entity || obstacleBetween(this.#parts, first.entity!, second.entity!)) continue;
      const link = queue.links(raised.number).find(({ a, b }) => a === raised.a && b === raised.b)!;
      edges.link(first, second, link.ruleIDs);
    }
  }

  /** Whether two entities were joined, or linked by something new. */
  #keep(
    pairs: readonly PairVerdict[],
    rulesOf: (pair: PairVerdict) => string[] | undefined,
    freed: Set<Member>,
  ): boolean {
    const { graph, edges, verdicts } = this.#parts;
    for (const { a, b } of pairs) verdicts.put(a.id, b.id, 'keep');
    const areLinked = ({ a, b }: PairVerdict) => edges.areLinked(a, b);
    let isChanged = false;
    // Who is linked already may be taken along by another link.
    for (const pair of pairs.toSorted((one, other) => Number(areLinked(one)) - Number(areLinked(other)))) {
      const { a, b } = pair;
      if (areLinked(pair)) continue;
      const ruleIDs = rulesOf(pair);
      isChanged ||= a.entity !== b.entity || !ruleIDs;
      if (a.entity !== b.entity) {
        if (obstacleBetween(this.#parts, a.entity!, b.entity!)?.reason === 'rejection') {
          // Who was told from one of them may be with the other one by a mere question.
          const partOf = undoubtedParts(this.#parts.queue);
          for (const member of [a, b]) this.#free(partOf(member), freed);
        }
        const obstacle = obstacleBetween(this.#parts, a.entity!, b.entity!);
        if (obstacle) throw refusalOf(obstacle);
        graph.join(a.entity!, b.entity!);
      }
      if (ruleIDs) edges.make(a, b, ruleIDs);
      else edges.makeBond(a, b, 'MANUAL');
    }
    return isChanged;
  }

  #remember(
    verdicts: readonly LinkVerdict[],
    recordIDs: readonly string[],
    { actor, reason }: Pick<Resolution, 'actor' | 'reason'>,
  ): void {
    const { insert, insertRecord } = this.#statements;
    const decidedAt = new Date().toISOString();
    const result = insert.run(randomUUID(), decidedAt, reason, JSON.stringify(actor), JSON.stringify(verdicts));
    for (const id of recordIDs) insertRecord.run(id, result.lastInsertRowid);
  }
}

/** Where most are, they have stayed. */
function leavingPartsOf(members: readonly Member[]): Member[] {
  const parts = [...Map.groupBy(members, ({ entity }) => entity).values()].sort((a, b) => b.length - a.length);
  return parts.slice(1).flat();
}

/** Callers look for the code in front and for the two records. */
function refusalOf({ reason, a, b }: Obstacle): EngineError {
  const why = {
    contradiction: 'their values contradict each other',
    rejection: 'a reviewer has rejected the link between them',
  };
  const wayOut = {
    contradiction: 'Reject the link that still joins them, too.',
    rejection: 'Reject the link that still joins them, too, or keep the rejected one.',
  };
  return new EngineError(
    `vandrel.${reason}: "${a.id}" and "${b.id}" can't be joined: ${why[reason]}. ${wayOut[reason]}`,
  );
}

/** Callers may send the id of a record with the version that they saw. */
function bareID(id: string): string {
  const colon = id.indexOf(':');
  return colon < 0 ? id : id.slice(0, colon);
}

// No record id holds a colon.
function pairKey({ a, b }: { a: string; b: string }): string {
  return a < b ? `${a}:${b}` : `${b}:${a}`;
}
