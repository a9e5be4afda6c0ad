import { getOrMake } from '../get-or-make.ts';
import { rulesIn } from '../matching/evidence.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, firstArrival, type Link, type Member } from './entity-graph.ts';
import { FollowingSet } from './following-set.ts';
import { obstacleBetween, rejectedPair } from './obstacles.ts';
import type { PairTable } from './pair-table.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { Undecided } from './undecided.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Complete in small entities, bearable in one of thousands of records. */
const EDGES_PER_ENTITY = 8;
/** Partners of a record that went are linked again at once up to here, the others when their turn comes. */
const RELINKED_AT_ONCE = 32;

/** All links between a record and one entity, strongest first. */
interface LinkedEntity {
  entity: Entity;
  links: Link[];
  /** A reviewer has kept one of them. */
  isKept: boolean;
}

/** Decides which entities a record belongs to. */
export class Linker {
  readonly #parts;
  /** Those who found nobody near in their first turn. */
  readonly #lonely = new FollowingSet<Member>();
  /** Who has come since all had had their turns. */
  readonly #newcomers = new FollowingSet<Member>();

  constructor(parts: {
    rules: RuleBook;
    graph: EntityGraph;
    edges: Edges;
    verdicts: PairTable<Verdict>;
    review: ReviewQueue;
    undecided: Undecided;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  /** Only the run before knew who had found nobody near: all who are alone may have a second turn once more. */
  load(members: Iterable<Member>): void {
    for (const member of members) if (member.entity?.members.length === 1) this.#lonely.add(member);
    this.#lonely.settle();
  }

  settle(): void {
    this.#lonely.settle();
    this.#newcomers.settle();
  }

  undo(): void {
    this.#lonely.undo();
    this.#newcomers.undo();
  }

  /** A new record becomes an entity of its own, then joins those that it is linked with. */
  arrive(member: Member, values: Values): void {
    this.#parts.graph.enter(member, values);
    this.#newcomers.add(member);
    this.#enter(member, { isFirstTurn: true });
  }

  /**
   * A new version is a removal and an arrival in one. It arrives before its partners are linked again: they could go to
   * others whom it doesn't fit, and most versions differ in little.
   */
  revise(member: Member, values: Values): void {
    this.#parts.graph.markRevised(member);
    this.#parts.review.forgetLinksOf(member.id);
    const partners = this.#takeOut([member]);
    this.#parts.graph.enter(member, values);
    this.#enter(member, { isFirstTurn: false });
    this.#linkAgain(partners);
  }

  /** All others have come, too. Only newcomers claim records: they would never come to rest if each did that was moved. */
  giveSecondTurn(member: Member): void {
    if (this.#newcomers.delete(member)) this.#enter(member, { isFirstTurn: false });
    else this.link(member);
  }

  #enter(member: Member, turn: { isFirstTurn: boolean }): void {
    const excluded = this.link(member, turn);
    if (excluded.length > 0) this.#reconsider(this.#claimedBy(member, excluded), turn);
  }

  /** Takes records out of their entities and finds the links that they stood in the way of. */
  release(members: readonly Member[], turn = { isFirstTurn: false }): void {
    this.#linkAgain(this.#takeOut(members), turn);
  }

  /** Gives the records that they were linked with. */
  #takeOut(members: readonly Member[]): ReadonlySet<Member> {
    const { edges, graph } = this.#parts;
    const entities = new Set<Entity>();
    const partners = new Set<Member>();
    for (const member of members) {
      if (!member.entity) continue;
      entities.add(member.entity);
      for (const partner of edges.withdraw(member)) partners.add(partner);
    }
    const byEntity = Map.groupBy(partners, ({ entity }) => entity);
    for (const entity of entities) graph.separate(entity, byEntity.get(entity) ?? []);
    return partners;
  }

  #linkAgain(partners: ReadonlySet<Member>, turn = { isFirstTurn: false }): void {
    const { waiting } = this.#parts;
    let count = 0;
    for (const partner of partners) {
      if (!partner.entity) continue;
      if (count++ < RELINKED_AT_ONCE) this.link(partner, turn);
      else waiting.linkAgain(partner);
    }
  }

  /**
   * Records that a newcomer could share an entity with, were it not for the others there. They say so little that they
   * went to the first whom they fitted.
   */
  #claimedBy(member: Member, excluded: readonly LinkedEntity[]): Member[] {
    const { graph, edges, verdicts } = this.#parts;
    const own = graph.marksOf(member.entity!);
    // Each costs as much as a new record, and where many are claimed nobody can tell whose they are.
    return excluded.slice(0, EDGES_PER_ENTITY).flatMap(({ links }) => {
      const claimed = links.filter(
        ({ partner }) =>
          partner.entity!.members.length > 1 &&
          partner.entity!.lockedBy === null &&
          verdicts.of(partner.id).size === 0 &&
          edges.bonds.of(partner.id).size === 0 &&
          graph.index.fits(own, [graph.valuesOf(partner)]),
      );
      return claimed.length > EDGES_PER_ENTITY ? [] : claimed.map(({ partner }) => partner);
    });
  }

  /** Links records as if they had come last, so that the order in which they came doesn't decide where they belong. */
  #reconsider(members: readonly Member[], turn: { isFirstTurn: boolean }): void {
    if (members.length === 0) return;
    const { graph, review } = this.#parts;
    const values = members.map((member) => graph.valuesOf(member));
    for (const { id } of members) review.forgetLinksOf(id);
    this.release(members, turn);
    for (const [at, member] of members.entries()) {
      graph.enter(member, values[at]!);
      this.link(member, turn);
    }
  }

  /** Records that were nearly linked, once there are enough others to judge them anew. Called when all had their turns. */
  takeUndecided(): Member[] {
    this.#newcomers.clear();
    return this.#parts.undecided.takeDue();
  }

  /**
   * Gives those that the record is linked with and yet can't join. While others still come, nobody can tell how rare its
   * values are: in its first turn, it joins only those to whom it surely belongs.
   */
  link(member: Member, { isFirstTurn } = { isFirstTurn: false }): readonly LinkedEntity[] {
    const { waiting, rules, graph, edges, review } = this.#parts;
    this.#followBonds(member);
    const weakJoins: { links: Link[]; isDeferred: boolean }[] = [];
    const near = this.#near(member);
    const byStrength = this.#linkedEntities(member, near);
    const rivals = this.#rivals(member, byStrength);
    const linkedEntities = rivals.length > 0 ? [...new Set([...rivals, ...byStrength])] : byStrength;
    const excluded: LinkedEntity[] = [];
    let pointsLeft = 0;
    for (const linked of linkedEntities) {
      const { links, isKept } = linked;
      const { evidence } = links[0]!;
      const strongest = links.slice(0, EDGES_PER_ENTITY);
      const own = member.entity!;
      let mayGuess = isKept;
      const entity = links[0]!.partner.entity!; // the joins before this one may have ended the one it was in
      if (entity !== own) {
        if (entity.lockedBy !== null || own.lockedBy !== null) {
          waiting.linkAfterLock(member);
          continue;
        }
        const isRival = rivals.includes(linked);
        if (isFirstTurn && !isKept && (isRival || evidence.isGuess || evidence.isDoubtful)) {
          pointsLeft = Math.max(pointsLeft, evidence.points);
          continue;
        }
        if (!this.#fitTogether(own, entity, linked)) {
          excluded.push(linked);
          if (isRival && !review.isAskedAbout(own, entity)) weakJoins.push({ links: strongest, isDeferred: true });
          continue;
        }
        // A guess may add a record to others, but not bring groups together that are each sure of themselves.
        const isGuess = evidence.isGuess && !isKept;
        if (isGuess && own.members.length > 1 && entity.members.length > links.length) continue;
        const isWeak = isRival || (evidence.isDoubtful && !isKept);
        const isDeferred =
          rules.isDeferring && (isWeak || links.some(({ partner }) => review.isAsked(member, partner)));
        if (isWeak && !(isDeferred && review.isAskedAbout(own, entity)))
          weakJoins.push({ links: strongest, isDeferred });
        if (isDeferred) continue;
        graph.join(own, entity);
        mayGuess ||= isGuess;
      }
      // Beside surer links a guess adds nothing, and would hold together what a reviewer takes apart.
      for (const { partner, evidence } of strongest)
        if (mayGuess || !evidence.isGuess) edges.make(member, partner, rulesIn(evidence.findings));
    }
    if (weakJoins.length) review.raise(member, weakJoins);
    if (isFirstTurn) this.#lookAgainLater(member, near, pointsLeft);
    return excluded;
  }

  /** Who is alone has a second turn too, but only if somebody is near: to compare him with the others again finds nobody. */
  #lookAgainLater(member: Member, near: readonly Link[], pointsLeft: number): void {
    const { waiting } = this.#parts;
    const isAlone = member.entity!.members.length === 1;
    if (pointsLeft > 0 || (isAlone && near.length > 0)) waiting.linkLater(member, pointsLeft);
    else if (isAlone) this.#lonely.add(member);
    for (const { partner } of near) {
      if (partner.entity !== member.entity && this.#lonely.delete(partner)) waiting.linkLater(partner, 0);
    }
  }

  /** The records that it is linked with, or nearly so. */
  #near(member: Member): Link[] {
    const { graph } = this.#parts;
    const partners = graph.index.partnersOf(member.handle);
    return Array.from(partners, ([handle, evidence]) => ({ partner: graph.recordAt(handle), evidence }));
  }

  /** Neither what their records say nor a reviewer keeps the two apart. What one has kept is judged as it was then. */
  #fitTogether(a: Entity, b: Entity, { links, isKept }: LinkedEntity): boolean {
    if (isKept) return obstacleBetween(this.#parts, a, b) === null;
    const { graph } = this.#parts;
    const { evidence } = links[0]!;
    return graph.index.fits(graph.marksOf(a), graph.marksOf(b), evidence) && !rejectedPair(this.#parts, a, b);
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

  #linkedEntities(member: Member, near: readonly Link[]): LinkedEntity[] {
    const { verdicts, undecided } = this.#parts;
    const found = new Map<Entity, LinkedEntity>();
    let isUndecided = false;
    for (const link of near) {
      const { partner, evidence } = link;
      const verdict = verdicts.get(member.id, partner.id);
      if (isLinkRejected(verdict)) continue;
      const isKept = verdict === 'keep';
      if (!evidence.isEnough && !isKept) {
        isUndecided = true;
        continue;
      }
      const entity = partner.entity!;
      const linked = getOrMake(found, entity, () => ({ entity, links: [], isKept: false }));
      linked.links.push(link);
      linked.isKept ||= isKept;
    }
    if (isUndecided) undecided.add(member);
    const entities = [...found.values()];
    for (const { links } of entities) {
      links.sort((a, b) => strengthOf(b) - strengthOf(a) || a.partner.arrival - b.partner.arrival);
    }
    // Behind stronger ones, what a reviewer has kept could be left out for their sake.
    return entities.sort(
      (a, b) =>
        Number(b.isKept) - Number(a.isKept) ||
        strengthOf(b.links[0]!) - strengthOf(a.links[0]!) ||
        firstArrival(a.entity) - firstArrival(b.entity),
    );
  }

  /**
   * A record that says too little may be of either twin: as much speaks for the one as for the other. Which of them is
   * in front has nothing to do with the order in which they came, nor with how many records of each have come so far.
   */
  #rivals(member: Member, linkedEntities: readonly LinkedEntity[]): readonly LinkedEntity[] {
    const [strongest, ...others] = linkedEntities.filter(({ entity }) => entity !== member.entity);
    if (!strongest || others.length === 0) return [];
    const { graph, verdicts } = this.#parts;
    const { fits, leastOf } = graph.index;
    const own = graph.marksOf(member.entity!);
    const isSettled = ({ links }: LinkedEntity) => links.some(({ partner }) => verdicts.get(member.id, partner.id));
    const rivals = others.filter(
      (other) =>
        strengthOf(other.links[0]!) === strengthOf(strongest.links[0]!) &&
        !fits(graph.marksOf(strongest.entity), graph.marksOf(other.entity)) &&
        fits(own, graph.marksOf(strongest.entity)) &&
        fits(own, graph.marksOf(other.entity)),
    );
    if (rivals.length === 0 || [strongest, ...rivals].some(isSettled)) return [];
    const least = new Map([strongest, ...rivals].map((rival) => [rival, leastOf(graph.marksOf(rival.entity))]));
    return [...least.keys()].sort((a, b) => (least.get(a)! < least.get(b)! ? -1 : 1));
  }
}

/** Half a point more decides nothing: it would come and go with the records that arrive meanwhile. */
const strengthOf = ({ evidence }: Link) => Math.round(2 * evidence.points);
