import { getOrMake } from '../get-or-make.ts';
import { areEqual } from '../matching/content-order.ts';
import { rulesIn } from '../matching/evidence.ts';
import type { Evidence } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';
import type { Handle } from '../matching/value-index.ts';
import type { Edges } from './edges.ts';
import { type Entity, type EntityGraph, firstArrival, type Link, type Member } from './entity-graph.ts';
import { obstacleBetween, rejectedPair } from './obstacles.ts';
import type { PairTable } from './pair-table.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { ToldApart } from './told-apart.ts';
import type { Unjudged } from './unjudged.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Complete in small entities, bearable in one of thousands of records. */
const EDGES_PER_ENTITY = 8;
/** Partners of a record that went are linked again at once up to here, the others when their turn comes. */
const RELINKED_AT_ONCE = 32;

const NOBODY: ReadonlySet<Member> = new Set();

/** All links between a record and one entity, strongest first. */
interface LinkedEntity {
  entity: Entity;
  links: Link[];
  /** A reviewer has kept one of them. */
  isKept: boolean;
}

/**
 * Links each record as soon as its turn comes, so that users see entities while others still come. Nobody can tell by then
 * how rare its values are: it joins only those to whom it surely belongs. `settlement.ts` judges it with all others.
 */
export class Linker {
  readonly #parts;

  constructor(parts: {
    graph: EntityGraph;
    edges: Edges;
    verdicts: PairTable<Verdict>;
    review: ReviewQueue;
    waiting: WaitingRecords;
    unjudged: Unjudged;
    toldApart: ToldApart;
  }) {
    this.#parts = parts;
  }

  /** A new record becomes an entity of its own, then joins those that it is linked with. */
  arrive(member: Member, values: Values): void {
    this.#enter(member, values);
    this.link(member);
  }

  /**
   * A new version is a removal and an arrival in one. It arrives before its partners are linked again: they could go to
   * others whom it doesn't fit, and most versions differ in little.
   */
  revise(member: Member, values: Values): void {
    const { graph, review, unjudged } = this.#parts;
    graph.markRevised(member);
    if (areEqual(graph.valuesOf(member), values)) {
      graph.rewrite(member, values);
      this.#followBonds(member);
      // Its date has changed, a number that the file has given it, or how it is written: it is who it was.
      unjudged.addAgain(member);
      return;
    }
    review.forgetLinksOf(member.id);
    this.#judgeNamesakesOf(member);
    const partners = this.#takeOut([member]);
    this.#enter(member, values);
    this.link(member, partners);
    this.#linkAgain(partners);
  }

  #enter(member: Member, values: Values): void {
    this.#parts.graph.enter(member, values);
    this.#parts.toldApart.noteChange(member);
  }

  /** Takes records out of their entities and finds the links that they stood in the way of. */
  release(members: readonly Member[]): void {
    for (const member of members) this.#judgeNamesakesOf(member);
    for (const member of members) {
      this.#parts.unjudged.forget(member);
      this.#parts.toldApart.noteChange(member);
    }
    this.#linkAgain(this.#takeOut(members));
  }

  /**
   * With `companions` it was judged to be before it changed. It stays there unless that speaks against it: whoever looks at
   * the entity would see it end until all are judged again.
   */
  link(member: Member, companions: ReadonlySet<Member> = NOBODY): void {
    const { waiting, graph, edges, unjudged } = this.#parts;
    unjudged.add(member);
    this.#followBonds(member);
    for (const linked of this.#linkedEntities(member, companions)) {
      const { links } = linked;
      const own = member.entity!;
      const entity = links[0]!.partner.entity!; // the joins before this one may have ended the one it was in
      if (entity !== own) {
        if (entity.lockedBy !== null || own.lockedBy !== null) {
          waiting.linkAfterLock(member);
          continue;
        }
        if (!this.#fitTogether(own, entity, linked)) continue;
        graph.join(own, entity);
      }
      for (const { partner, evidence } of links.slice(0, EDGES_PER_ENTITY)) {
        // Whenever another one of thousands comes again, the strongest are others.
        const isHeld = entity === own && member.links.length >= EDGES_PER_ENTITY;
        if (!isHeld || edges.areLinked(member, partner)) edges.make(member, partner, rulesIn(evidence.findings));
      }
    }
  }

  /** Reviewers are asked whose a mere name is while few have it, and this one has it no more. */
  #judgeNamesakesOf({ entity, handle }: Member): void {
    const { graph, unjudged } = this.#parts;
    if (entity) for (const namesake of graph.index.bareNamesakesOf(handle)) unjudged.add(graph.recordAt(namesake));
  }

  /** Gives the records that they were linked with. */
  #takeOut(members: readonly Member[]): ReadonlySet<Member> {
    const { edges, graph, unjudged, verdicts } = this.#parts;
    const entities = new Set<Entity>();
    const partners = new Set<Member>();
    for (const member of members) {
      if (!member.entity) continue;
      if (!verdicts.isEmpty) unjudged.noteParts(member);
      entities.add(member.entity);
      for (const partner of edges.withdraw(member)) partners.add(partner);
    }
    const byEntity = Map.groupBy(partners, ({ entity }) => entity);
    for (const entity of entities) graph.separate(entity, byEntity.get(entity) ?? []);
    return partners;
  }

  #linkAgain(partners: ReadonlySet<Member>): void {
    const { waiting } = this.#parts;
    let count = 0;
    for (const partner of partners) {
      if (!partner.entity) continue;
      if (count++ < RELINKED_AT_ONCE) this.link(partner);
      else waiting.linkAgain(partner);
    }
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
        if (rejectedPair(this.#parts, own, partner.entity)) continue;
        graph.join(own, partner.entity);
      }
      graph.connect(member, partner);
    }
  }

  /** Hardly anything may speak for what a reviewer has kept, or for staying with its companions. */
  *#others(
    partners: ReadonlyMap<Handle, Evidence>,
    member: Member,
    companions: ReadonlySet<Member>,
  ): Iterable<[Handle, Evidence]> {
    const { graph, verdicts } = this.#parts;
    if (verdicts.isEmpty && companions.size === 0) return;
    const kept = [...verdicts.of(member.id)].flatMap(([id, verdict]) =>
      verdict === 'keep' ? (graph.record(id) ?? []) : [],
    );
    for (const partner of new Set([...kept, ...[...companions].slice(0, RELINKED_AT_ONCE)])) {
      if (!partner.entity || partners.has(partner.handle)) continue;
      const evidence = graph.index.evidenceBetween(member.handle, partner.handle);
      if (rulesIn(evidence.findings).length > 0) yield [partner.handle, evidence];
    }
  }

  /** Those to whom the record surely belongs, strongest first. */
  #linkedEntities(member: Member, companions: ReadonlySet<Member>): LinkedEntity[] {
    const { graph, verdicts, toldApart } = this.#parts;
    const found = new Map<Entity, LinkedEntity>();
    const partners = graph.index.partnersOf(member.handle, { areSureEnough: true });
    for (const [handle, evidence] of [...partners, ...this.#others(partners, member, companions)]) {
      const partner = graph.recordAt(handle);
      const verdict = verdicts.get(member.id, partner.id);
      if (isLinkRejected(verdict)) continue;
      const isKept = verdict === 'keep';
      const isSure = evidence.isEnough && (companions.has(partner) || !(evidence.isGuess || evidence.isDoubtful));
      if (!isKept && (!isSure || toldApart.areUnsure(member, partner))) continue;
      const entity = partner.entity!;
      const linked = getOrMake(found, entity, () => ({ entity, links: [], isKept: false }));
      linked.links.push({ partner, evidence });
      linked.isKept ||= isKept;
    }
    const entities = [...found.values()];
    for (const { links } of entities)
      links.sort((a, b) => b.evidence.points - a.evidence.points || a.partner.arrival - b.partner.arrival);
    // Behind stronger ones, what a reviewer has kept could be left out for their sake.
    return entities.sort(
      (a, b) =>
        Number(b.isKept) - Number(a.isKept) ||
        b.links[0]!.evidence.points - a.links[0]!.evidence.points ||
        firstArrival(a.entity) - firstArrival(b.entity),
    );
  }
}
