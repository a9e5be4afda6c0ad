import type { RuleBook, Values } from '../matching/rule-book.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, firstArrival, type Link, type Member } from './entity-graph.ts';
import { getOrMake } from './get-or-make.ts';
import { rejectedPair } from './obstacles.ts';
import type { PairTable } from './pair-table.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { WaitingRecords } from './waiting-records.ts';

/**
 * `keep` and `reject` say whether two records are one party. With `unlink` the link was rejected while others held the
 * two together: no rule makes it again, but it keeps nobody apart.
 */
export type Verdict = 'keep' | 'reject' | 'unlink';

export function isLinkRejected(verdict: Verdict | undefined): boolean {
  return verdict === 'reject' || verdict === 'unlink';
}

/** Complete in small entities, bearable in one of thousands of records. */
const EDGES_PER_ENTITY = 8;
/** Partners of a record that went are linked again at once up to here, the others when their turn comes. */
const RELINKED_AT_ONCE = 32;
/** A rule that links a record with more parties that it can't be says nothing about the others either. */
const MANY_STRANGERS = 8;

/** All links between a record and one entity, strongest first. */
interface LinkedEntity {
  entity: Entity;
  links: Link[];
  ruleIDs: Set<string>;
}

/** Decides which entities a record belongs to. */
export class Linker {
  readonly #parts;

  constructor(parts: {
    rules: RuleBook;
    graph: EntityGraph;
    edges: Edges;
    verdicts: PairTable<Verdict>;
    review: ReviewQueue;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  /** A new record becomes an entity of its own, then joins those that it is linked with. */
  arrive(member: Member, values: Values): void {
    this.#parts.graph.enter(member, values);
    const excluded = this.link(member);
    if (excluded.length > 0) this.#reconsider(this.#claimedBy(member, excluded));
  }

  /** A new version is a removal and an arrival in one. */
  revise(member: Member, values: Values): void {
    this.#parts.graph.markRevised(member);
    this.#parts.review.forgetLinksOf(member.id);
    this.release([member]);
    this.arrive(member, values);
  }

  /** Takes records out of their entities and finds the links that they stood in the way of. */
  release(members: readonly Member[]): void {
    const { edges, graph, waiting } = this.#parts;
    const entities = new Set<Entity>();
    const partners = new Set<Member>();
    for (const member of members) {
      if (!member.entity) continue;
      entities.add(member.entity);
      for (const partner of edges.withdraw(member)) partners.add(partner);
    }
    const byEntity = Map.groupBy(partners, ({ entity }) => entity);
    for (const entity of entities) graph.separate(entity, byEntity.get(entity) ?? []);
    let count = 0;
    for (const partner of partners) {
      if (!partner.entity) continue;
      if (count++ < RELINKED_AT_ONCE) this.link(partner);
      else waiting.linkAgain(partner);
    }
  }

  /**
   * Records that a newcomer could share an entity with, were it not for the others there. They say so little that they
   * went to the first whom they fitted.
   */
  #claimedBy(member: Member, excluded: readonly LinkedEntity[]): Member[] {
    const { graph, edges, verdicts } = this.#parts;
    const { fits, marksOf } = graph.index.consistency;
    const own = graph.marksOf(member.entity!);
    // Each costs as much as a new record, and where many are claimed nobody can tell whose they are.
    return excluded.slice(0, EDGES_PER_ENTITY).flatMap(({ links }) => {
      const claimed = links.filter(
        ({ partner }) =>
          partner.entity!.members.length > 1 &&
          partner.entity!.lockedBy === null &&
          verdicts.of(partner.id).size === 0 &&
          edges.bonds.of(partner.id).size === 0 &&
          fits(own, marksOf(graph.valuesOf(partner))),
      );
      return claimed.length > EDGES_PER_ENTITY ? [] : claimed.map(({ partner }) => partner);
    });
  }

  /** Links records as if they had come last, so that the order in which they came doesn't decide where they belong. */
  #reconsider(members: readonly Member[]): void {
    if (members.length === 0) return;
    const { graph, review } = this.#parts;
    const values = members.map((member) => graph.valuesOf(member));
    for (const { id } of members) review.forgetLinksOf(id);
    this.release(members);
    for (const [at, member] of members.entries()) {
      graph.enter(member, values[at]!);
      this.link(member);
    }
  }

  /** Gives those that the record is linked with and yet can't join. */
  link(member: Member): readonly LinkedEntity[] {
    const { waiting, rules, graph, edges, review } = this.#parts;
    this.#followBonds(member);
    const weakJoins: { links: Link[]; isDeferred: boolean }[] = [];
    const byStrength = this.#telling(member, this.#linkedEntities(member));
    const rivals = this.#rivals(member, byStrength);
    const linkedEntities = rivals.length > 0 ? [...new Set([...rivals, ...byStrength])] : byStrength;
    const excluded: LinkedEntity[] = [];
    for (const linked of linkedEntities) {
      const { links, ruleIDs } = linked;
      const strongest = links.slice(0, EDGES_PER_ENTITY);
      const own = member.entity!;
      const entity = links[0]!.partner.entity!; // the joins before this one may have ended the one it was in
      if (entity !== own) {
        if (entity.lockedBy !== null || own.lockedBy !== null) {
          waiting.linkAfterLock(member);
          continue;
        }
        const isRival = rivals.includes(linked);
        if (!this.fitTogether(own, entity)) {
          excluded.push(linked);
          if (isRival) weakJoins.push({ links: strongest, isDeferred: true });
          continue;
        }
        // A guess may add a record to others, but not bring groups together that are each sure of themselves.
        const isGuess = this.#isGuess(ruleIDs);
        if (isGuess && own.members.length > 1 && entity.members.length > 1) continue;
        const isWeak = isRival || this.#isWeak(member, links, ruleIDs);
        const isDeferred = isWeak && rules.review?.joinStrategy === 'defer';
        if (isWeak) weakJoins.push({ links: strongest, isDeferred });
        if (isDeferred) continue;
        graph.join(own, entity);
      }
      for (const { partner, ruleIDs } of strongest) edges.make(member, partner, ruleIDs);
    }
    if (weakJoins.length) review.raise(member, weakJoins);
    return excluded;
  }

  /** Neither `consistency` nor a reviewer keeps the two apart. */
  fitTogether(a: Entity, b: Entity): boolean {
    const { graph } = this.#parts;
    return graph.index.consistency.fits(graph.marksOf(a), graph.marksOf(b)) && !rejectedPair(this.#parts, a, b);
  }

  #followBonds(member: Member): void {
    const { edges, graph, waiting } = this.#parts;
    for (const [id] of edges.bonds.of(member.id)) {
      const partner = graph.record(id);
      if (!partner?.entity) continue; // it follows the bond when its own turn comes
      const own = member.entity!;
      if (partner.entity !== own) {
        if (partner.entity.lockedBy !== null || own.lockedBy !== null) {
          waiting.linkAfterLock(member);
          continue;
        }
        graph.join(own, partner.entity);
      }
      graph.connect(member, partner);
    }
  }

  #linkedEntities(member: Member): LinkedEntity[] {
    const { graph, verdicts } = this.#parts;
    const found = new Map<Entity, LinkedEntity>();
    for (const [handle, ruleIDs] of graph.index.partnersOf(member.handle)) {
      const partner = graph.recordAt(handle);
      if (isLinkRejected(verdicts.get(member.id, partner.id))) continue;
      const entity = partner.entity!;
      const linked = getOrMake(found, entity, () => ({ entity, links: [], ruleIDs: new Set<string>() }));
      linked.links.push({ partner, ruleIDs });
      for (const rule of ruleIDs) linked.ruleIDs.add(rule);
    }
    const entities = [...found.values()];
    for (const { links } of entities) {
      links.sort((a, b) => this.#strengthOf(b) - this.#strengthOf(a) || a.partner.arrival - b.partner.arrival);
    }
    return entities.sort(
      (a, b) =>
        this.#strengthOf(b.links[0]!) - this.#strengthOf(a.links[0]!) ||
        b.ruleIDs.size - a.ruleIDs.size ||
        firstArrival(a.entity) - firstArrival(b.entity),
    );
  }

  /**
   * Without those that are linked by nothing but rules which also link the record with many whom it can't be: where
   * hundreds of namesakes have one address, a date of birth nearly like another's is no error.
   */
  #telling(member: Member, linked: LinkedEntity[]): LinkedEntity[] {
    if (linked.length <= MANY_STRANGERS) return linked;
    const { graph } = this.#parts;
    const { fits } = graph.index.consistency;
    const own = graph.marksOf(member.entity!);
    const strangers = new Map<string, number>();
    for (const { entity, ruleIDs } of linked) {
      if (entity === member.entity || fits(own, graph.marksOf(entity))) continue;
      for (const rule of ruleIDs) strangers.set(rule, (strangers.get(rule) ?? 0) + 1);
    }
    return linked.filter(
      ({ entity, ruleIDs }) =>
        entity === member.entity || [...ruleIDs].some((rule) => (strangers.get(rule) ?? 0) <= MANY_STRANGERS),
    );
  }

  /** Rules count, but a last resort less than any other. */
  #strengthOf({ ruleIDs }: Link): number {
    return this.#parts.rules.isLastResort(ruleIDs[0]!) ? 0 : ruleIDs.length;
  }

  /**
   * A record that says too little may be of either twin: as much speaks for the one as for the other. Which of them is
   * in front has nothing to do with the order in which they came, nor with how many records of each have come so far.
   */
  #rivals(member: Member, [strongest, ...others]: readonly LinkedEntity[]): readonly LinkedEntity[] {
    if (!strongest || others.length === 0 || member.entity!.members.length > 1 || !this.#parts.rules.review) return [];
    const { graph, verdicts } = this.#parts;
    const { fits, leastOf } = graph.index.consistency;
    const own = graph.marksOf(member.entity!);
    const isSettled = ({ links }: LinkedEntity) => links.some(({ partner }) => verdicts.get(member.id, partner.id));
    const rivals = others.filter(
      (other) =>
        this.#strengthOf(other.links[0]!) === this.#strengthOf(strongest.links[0]!) &&
        other.ruleIDs.size === strongest.ruleIDs.size &&
        !fits(graph.marksOf(strongest.entity), graph.marksOf(other.entity)) &&
        fits(own, graph.marksOf(strongest.entity)) &&
        fits(own, graph.marksOf(other.entity)),
    );
    if (rivals.length === 0 || [strongest, ...rivals].some(isSettled)) return [];
    const least = new Map([strongest, ...rivals].map((rival) => [rival, leastOf(graph.marksOf(rival.entity))]));
    return [...least.keys()].sort((a, b) => (least.get(a)! < least.get(b)! ? -1 : 1));
  }

  #isGuess(ruleIDs: ReadonlySet<string>): boolean {
    const doubtful = this.#parts.rules.review?.doubtfulRuleIDs;
    return doubtful !== undefined && [...ruleIDs].every((id) => doubtful.has(id));
  }

  /** Little speaks for the join, something speaks against it, and no reviewer has kept one of its links. */
  #isWeak(member: Member, links: readonly Link[], ruleIDs: ReadonlySet<string>): boolean {
    const { rules, graph, verdicts } = this.#parts;
    const { review } = rules;
    if (!review) return false;
    if (!this.#isGuess(ruleIDs)) {
      if (ruleIDs.size >= review.minRules) return false;
      for (const rule of ruleIDs) if (review.sufficientRuleIDs.has(rule)) return false;
      const strongest = links[0]!.partner;
      if (!rules.isDoubtful(graph.valuesOf(member), graph.valuesOf(strongest))) return false;
    }
    return !links.some(({ partner }) => verdicts.get(member.id, partner.id) === 'keep');
  }
}
