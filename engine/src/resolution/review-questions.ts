import type { Edges } from './edges.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import {
  byStrength,
  type Group,
  type JudgedLink,
  linkablePair,
  otherOf,
  type Question,
  type Row,
} from './judged-link.ts';
import type { Judgement } from './judgement.ts';
import type { PairTable } from './pair-table.ts';
import type { RaisedLink, ReviewQueue } from './review-queue.ts';
import type { Verdict } from './verdict.ts';
import { ROWS_COMPARED } from './witnesses.ts';

/** Keeps the cases that nobody has made by hand what a judgement finds doubtful. */
export class ReviewQuestions {
  readonly #parts;

  constructor(parts: {
    graph: EntityGraph;
    queue: ReviewQueue;
    edges: Edges;
    verdicts: PairTable<Verdict>;
  }) {
    this.#parts = parts;
  }

  /** Those that reviewers are asked about for some records, and perhaps for others. */
  raisedLinks(members: readonly Member[]): RaisedLink[] {
    return this.#parts.queue.raisedLinks(members);
  }

  /**
   * `members` are those that were judged, and their entities are what the judgement says, but for locked ones and those that
   * are `left`. Within a transaction.
   */
  ask(judgement: Judgement, members: readonly Member[], left: ReadonlySet<Member> = new Set()): void {
    const { queue } = this.#parts;
    const isAsJudged = (member: Member) => member.entity!.lockedBy === null && !left.has(member);
    const questions = withNewInFront(this.#questionsOf(judgement, isAsJudged), judgement);
    const wanted = new Map(questions.flatMap((question) => question.links.map((link) => [keyOf(link), question])));
    const asked = new Map<string, RaisedLink>();
    for (const raised of queue.raisedLinks(members)) {
      const [a, b] = [raised.a, raised.b].map((id) => judgement.memberOf(id));
      if (!a || !b || !isAsJudged(a) || !isAsJudged(b)) continue;
      const [row, other] = [judgement.rowOf(a), judgement.rowOf(b)];
      const key = row && other ? keyOf({ a: row, b: other }) : '';
      const question = wanted.get(key);
      // Among more than two, the same records are to have the same cases in the end, whoever was asked about before.
      const isSubject = question && (question.row === row || question.isOfTwo || !judgement.areAll);
      // Two entities that were asked about may be one by now.
      if (isSubject && isApart({ a: row!, b: other! }) === (raised.deferred === 1) && !asked.has(key))
        asked.set(key, raised);
      else queue.withdraw(raised);
    }
    for (const ofGroup of Map.groupBy(questions, ({ row }) => row.group).values()) {
      const known = ofGroup.flatMap(({ links }) => links.map((link) => asked.get(keyOf(link))));
      if (!known.includes(undefined)) continue;
      // Each is about whom those before it leave in the entity: with another one, all follow anew.
      for (const raised of known) if (raised) queue.withdraw(raised);
      let points = Number.NEGATIVE_INFINITY;
      for (const question of ofGroup) points = this.#raise(question, asked, points);
    }
  }

  #raise({ row, links }: Question, asked: ReadonlyMap<string, RaisedLink>, least: number): number {
    /** Of several who say the same, the one who was asked about before: the others don't hold the row. */
    const partnerIn = (link: JudgedLink) => {
      const { members } = otherOf(row, link);
      const known = asked.get(keyOf(link));
      return members.find(({ id }) => id === known?.a || id === known?.b) ?? members[0]!;
    };
    const candidates = Map.groupBy(links, (link) => otherOf(row, link).group).values();
    const joins = Array.from(candidates, (ofCandidate) => ({
      links: ofCandidate.map((link) => ({ partner: partnerIn(link), evidence: link.evidence })),
      isDeferred: isApart(ofCandidate[0]!),
    }));
    return this.#parts.queue.raise(row.members[0]!, joins, least);
  }

  #questionsOf(judgement: Judgement, isAsJudged: (member: Member) => boolean): Question[] {
    const { torn, doubted, bare, links } = judgement;
    const questions: Question[] = [];
    const asked = new Set<string>();
    const areAsJudged = ({ a, b }: JudgedLink) => [a, b].every(({ members }) => isAsJudged(members[0]!));
    const add = (question: Question) => {
      if (question.links.some((link) => asked.has(keyOf(link)) || !areAsJudged(link) || this.#isDecided(link)))
        return false;
      // What has joined either of them meanwhile may keep them apart.
      if (!question.links.some((link) => judgement.mayBeOne(link))) return false;
      questions.push(question);
      for (const link of question.links) asked.add(keyOf(link));
      return true;
    };
    const dropped = torn.filter((question) => question.links.some(isApart) && !add(question));
    const tornCount = questions.length;
    // Reviewers are asked about the others by now, but not yet about those with whom it is.
    const joined = dropped.map(({ row, links }) => ({ row, links: links.filter((link) => !isApart(link)) }));
    for (const question of [...joined, ...doubted])
      if (question.links.some(({ evidence }) => evidence.isDoubtful)) add(question);
    // Whoever has joined an entity is held by those who have joined it after him: about these, reviewers are asked first.
    questions.push(...questions.splice(tornCount).reverse());
    this.#holdByAsked(questions, judgement);
    for (const question of bare) add(question);
    const waiting = links.filter((link) => isApart(link) && judgement.isWaiting(link)).sort(byStrength);
    for (const ofTwo of Map.groupBy(waiting, keyOf).values()) {
      for (const link of judgement.likestFirst(ofTwo.slice(0, ROWS_COMPARED))) {
        const { a, b } = link;
        if (add({ row: judgement.isAskedAbout(a, b) ? a : b, links: [link] })) break;
      }
    }
    return questions;
  }

  /** Nothing else holds what a reviewer is asked about, so that he parts it by a rejection, in whatever order he decides. */
  #holdByAsked(questions: readonly Question[], judgement: Judgement): void {
    const { edges, queue, verdicts } = this.#parts;
    for (const [group, ofGroup] of Map.groupBy(questions, ({ row }) => row.group)) {
      const joins = new Map(
        ofGroup.flatMap((question) => question.links.filter(hasJoined).map((link) => [link, question])),
      );
      if (joins.size === 0) continue;
      const partOf = partsOf(group, joins, judgement);
      const held = new Set<string>();
      for (const [join, { row, links }] of joins) {
        const [member] = row.members as [Member];
        const part = partOf.get(otherOf(row, join));
        for (const link of links) {
          const other = otherOf(row, link);
          if (partOf.get(other) !== part) continue;
          const partner = other.members.find((equal) => queue.isAsked(member, equal)) ?? other.members[0]!;
          this.#hold(member, partner, link);
          held.add(`${member.id}:${partner.id}`).add(`${partner.id}:${member.id}`);
        }
      }
      for (const row of group.rows) {
        // Perhaps only what goes now has linked them since they came.
        for (const link of row.links) {
          if (link.a !== row || !hasJoined(link) || joins.has(link)) continue;
          const pair = linkablePair(verdicts, link.a, link.b);
          if (pair) this.#hold(...pair, link);
        }
        if (row.members.every(({ entity }) => entity === row.members[0]!.entity)) edges.linkEquals(row.members);
        for (const member of row.members) {
          for (const other of [...member.links]) {
            const otherRow = judgement.rowOf(other);
            if (otherRow?.group !== group || partOf.get(otherRow) === partOf.get(row)) continue;
            const isDecided = edges.bonds.get(member.id, other.id) ?? verdicts.get(member.id, other.id);
            if (!held.has(`${member.id}:${other.id}`) && !isDecided) edges.remove(member, other);
          }
        }
      }
    }
  }

  /** Unless a lock has kept them as they were. */
  #hold(member: Member, partner: Member, { evidence }: JudgedLink): void {
    const { graph, edges } = this.#parts;
    if (member.entity !== partner.entity || edges.areLinked(member, partner)) return;
    edges.make(member, partner, graph.rulesBetween(member, { partner, evidence }));
  }

  #isDecided({ a, b }: JudgedLink): boolean {
    const { verdicts } = this.#parts;
    if (verdicts.isEmpty) return false;
    return a.members.some(({ id }) => b.members.some((partner) => verdicts.get(id, partner.id) !== undefined));
  }
}

/** About two rows and nobody else, reviewers are asked about the new one. */
function withNewInFront(questions: readonly Question[], judgement: Judgement): (Question & { isOfTwo: boolean })[] {
  const timesAsked = new Map<Row, number>();
  for (const { a, b } of questions.flatMap(({ links }) => links))
    for (const row of [a, b]) timesAsked.set(row, (timesAsked.get(row) ?? 0) + 1);
  return questions.map((question) => {
    const { row, links, isOfName = false } = question;
    const other = otherOf(row, links[0]!);
    const isOfTwo = !isOfName && links.length === 1 && timesAsked.get(row) === 1 && timesAsked.get(other) === 1;
    const isOtherNew = isOfTwo && judgement.isNew(other) && !judgement.isNew(row);
    return { ...question, row: isOtherNew ? other : row, isOfTwo };
  });
}

/** What is left of a group without the joins that reviewers are asked about. */
function partsOf(group: Group, joins: ReadonlyMap<JudgedLink, Question>, judgement: Judgement): Map<Row, object> {
  const partOf = new Map<Row, object>();
  for (const first of group.rows) {
    if (partOf.has(first)) continue;
    const part = new Set([first]);
    for (const row of part) {
      partOf.set(row, part);
      for (const link of row.links) if (hasJoined(link) && !joins.has(link)) part.add(otherOf(row, link));
      for (const [, partner] of row.ties) part.add(judgement.rowOf(partner)!);
    }
  }
  return partOf;
}

const isApart = ({ a, b }: Pick<JudgedLink, 'a' | 'b'>) => a.group !== b.group;
const hasJoined = (link: JudgedLink) => link.hasJoined && !isApart(link);
const numberOf = (group: Group) => group.rows[0]!.number;

/** Whoever decides about one record of each of two entities decides about the others: nobody is asked once for each. */
function keyOf({ a, b }: Pick<JudgedLink, 'a' | 'b'>): string {
  const numbers = isApart({ a, b }) ? [numberOf(a.group), numberOf(b.group)] : [a.number, b.number];
  return `${isApart({ a, b })} ${Math.min(...numbers)} ${Math.max(...numbers)}`;
}
