import { randomUUID } from 'node:crypto';
import {
  EngineError,
  type ReviewActor,
  type ReviewCandidate,
  type ReviewCase,
  type ReviewCasePage,
} from '../engine.ts';
import { getOrMake } from '../get-or-make.ts';
import { BETWEEN_RULES } from './edges.ts';
import { type Entity, type EntityGraph, inOrder, type Link, type Member } from './entity-graph.ts';
import { contradictionBetween } from './obstacles.ts';
import type { Store } from './store.ts';

/** `raised` by a weak join, or made by hand for one `entity` or for a `pair` of them. */
type CaseKind = 'raised' | 'entity' | 'pair';

export interface CaseRow {
  number: number;
  id: string;
  kind: CaseKind;
  status: 'OPEN' | 'CLAIMED' | 'CLOSED';
  created_at: string;
  /** The record that the case was raised for, or the first of those that it was made for. */
  subject: string;
  actor: string | null;
  claimed_at: string | null;
  lock: string | null;
  /** Of the weakest link: those with the fewest are asked about first. */
  points: number;
}

export interface CaseLink {
  a: string;
  b: string;
  candidate: number;
  deferred: 0 | 1;
  ruleIDs: string[];
}

/** A link that waits for a reviewer, and the number of its case. */
export type RaisedLink = Pick<CaseLink, 'a' | 'b' | 'deferred'> & { number: number };

const CASE_RECORDS = 1000;
/** For more records, all links are read at once. */
const FEW_RECORDS = 1000;
/** Whoever makes a case by hand wants to decide it next. */
const BEFORE_ALL = -9;

interface Claimant {
  entity: Entity;
  points: number;
}

/** The cases that wait for a reviewer. They name records, since entities come and go while a case waits. */
export class ReviewQueue {
  readonly #graph: EntityGraph;
  readonly #statements;

  constructor(store: Store, graph: EntityGraph) {
    this.#graph = graph;
    this.#statements = {
      byID: store.prepare<CaseRow>('SELECT * FROM cases WHERE id = ?'),
      byNumber: store.prepare<CaseRow>('SELECT * FROM cases WHERE number = ?'),
      page: store.prepare<CaseRow>(`SELECT * FROM cases WHERE status = ? AND (points, number) >
        (SELECT coalesce(max(points), -9e999), coalesce(max(number), 0) FROM cases WHERE number = ?)
        ORDER BY points, number LIMIT ?`),
      openCount: store.prepare<{ count: number }>(`SELECT count(*) AS count FROM cases WHERE status = 'OPEN'`),
      raisedFor: store.prepare<{ number: number }>(
        `SELECT number FROM cases WHERE subject = ? AND kind = 'raised' AND status = 'OPEN'`,
      ),
      insert: store.prepare(
        `INSERT INTO cases (id, kind, status, created_at, subject, points) VALUES (?, ?, 'OPEN', ?, ?, ?)`,
      ),
      lower: store.prepare('UPDATE cases SET points = min(points, ?) WHERE number = ?'),
      byHand: store.prepare<CaseRow>(`SELECT DISTINCT cases.* FROM case_records JOIN cases USING (number)
        WHERE record = ? AND kind <> 'raised'`),
      close: store.prepare(
        `UPDATE cases SET status = 'CLOSED', actor = NULL, claimed_at = NULL, lock = NULL WHERE number = ?`,
      ),
      insertRecord: store.prepare('INSERT INTO case_records VALUES (?, ?, ?)'),
      records: store.prepare<{ record: string }>('SELECT record FROM case_records WHERE number = ? AND side = ?'),
      deleteRecords: store.prepare('DELETE FROM case_records WHERE number = ?'),
      deleteRecord: store.prepare<{ number: number }>('DELETE FROM case_records WHERE record = ? RETURNING number'),
      hasLink: store.prepare('SELECT 1 FROM case_links WHERE (a = ?1 AND b = ?2) OR (a = ?2 AND b = ?1)'),
      partnersOf: store.prepare<{ id: string }>(
        'SELECT b AS id FROM case_links WHERE a = ?1 UNION SELECT a FROM case_links WHERE b = ?1',
      ),
      insertLink: store.prepare('INSERT OR REPLACE INTO case_links VALUES (?, ?, ?, ?, ?, ?)'),
      links: store.prepare<Omit<CaseLink, 'ruleIDs'> & { rules: string }>(
        'SELECT a, b, candidate, deferred, rules FROM case_links WHERE number = ? ORDER BY candidate',
      ),
      raisedLinks: store.prepare<RaisedLink>(`SELECT number, a, b, deferred FROM case_links JOIN cases USING (number)
        WHERE kind = 'raised' AND status = 'OPEN'`),
      raisedLinksOf: store.prepare<RaisedLink>(`SELECT number, a, b, deferred FROM case_links JOIN cases USING (number)
        WHERE a = ? AND kind = 'raised' AND status = 'OPEN'`),
      deleteLinks: store.prepare('DELETE FROM case_links WHERE number = ?'),
      deleteLink: store.prepare('DELETE FROM case_links WHERE number = ? AND a = ? AND b = ?'),
      deleteLinkOfAny: store.prepare<{ number: number }>(
        'DELETE FROM case_links WHERE (a = ?1 AND b = ?2) OR (a = ?2 AND b = ?1) RETURNING number',
      ),
      deleteLinksOf: store.prepare<{ number: number }>('DELETE FROM case_links WHERE a = ? OR b = ? RETURNING number'),
    };
  }

  page(status: 'OPEN' | 'CLAIMED', cursor: string | null, limit: number): ReviewCasePage {
    const rows = this.#statements.page.all(status, cursor === null ? 0 : rowNumberOf(cursor), limit + 1);
    const shown = rows.slice(0, limit);
    return {
      openCount: this.#statements.openCount.get()!.count,
      nextCursor: rows.length > limit ? String(shown.at(-1)!.number) : null,
      cases: this.#views(shown),
    };
  }

  find(id: string): CaseRow | undefined {
    return this.#statements.byID.get(id);
  }

  at(number: number): CaseRow {
    return this.#statements.byNumber.get(number)!;
  }

  /** A record that is linked again meets those about whom a case asks already, its own or theirs. */
  isAsked(member: Member, partner: Member): boolean {
    return this.#statements.hasLink.get(member.id, partner.id) !== undefined;
  }

  /** Whoever decides about one record of each decides about the others: nobody is asked once for each. */
  isAskedAbout(a: Entity, b: Entity): boolean {
    const [fewer, other] = a.members.length < b.members.length ? [a, b] : [b, a];
    const isOfOther = ({ id }: { id: string }) => this.#graph.record(id)?.entity === other;
    return fewer.members.some(({ id }) => this.#statements.partnersOf.all(id).some(isOfOther));
  }

  /**
   * One case a record. One that still waits is of the same version, since a new version closes it, and is added to. Those
   * with fewer points than `least` aren't asked about before it. Gives the points of this one.
   */
  raise(member: Member, joins: readonly { links: readonly Link[]; isDeferred: boolean }[], least: number): number {
    const weakJoins = joins.filter(({ links }) => !links.every(({ partner }) => this.isAsked(member, partner)));
    if (!weakJoins.length) return least;
    const waiting = this.#statements.raisedFor.get(member.id)?.number;
    const claimants = weakJoins.map(({ links: [link] }) => ({
      entity: link!.partner.entity!,
      points: link!.evidence.points,
    }));
    const pointsOfJoins = claimants.map((claimant) => claimant.points - this.#doubtOf(claimant, claimants));
    const points = Math.max(least, Math.min(...pointsOfJoins));
    const number = waiting ?? this.#insert({ kind: 'raised', points }, [member]);
    if (waiting !== undefined) this.#statements.lower.run(points, waiting);
    const firstCandidate = waiting === undefined ? 0 : this.links(number).at(-1)!.candidate + 1;
    for (const [index, { links, isDeferred }] of weakJoins.entries()) {
      for (const link of links) {
        const rules = this.#graph.rulesBetween(member, link).join(BETWEEN_RULES);
        this.#statements.insertLink.run(
          number,
          member.id,
          link.partner.id,
          firstCandidate + index,
          isDeferred ? 1 : 0,
          rules,
        );
      }
    }
    return points;
  }

  create(entity: Entity, other: Entity | null): { created: boolean; case: ReviewCase } {
    const waiting = this.#waitingByHand(entity, other);
    const row =
      waiting ??
      this.at(this.#insert({ kind: other ? 'pair' : 'entity', points: BEFORE_ALL }, entity.members, other?.members));
    return { created: !waiting, case: this.view(row) };
  }

  /** The case's records, by the side that they were put on: 0 the submitted or first entity's, 1 the other entity's. */
  records(number: number, side: 0 | 1): Member[] {
    const rows = this.#statements.records.all(number, side);
    return inOrder(rows.flatMap((row) => this.#graph.record(row.record) ?? []));
  }

  /** Every entity that the case's records are in now, that of its first record in front. */
  entitiesOf(number: number): Entity[] {
    const links = this.links(number).flatMap(({ a, b }) => [a, b]);
    const members: (Member | undefined)[] = [
      ...this.records(number, 0),
      ...links.map((id) => this.#graph.record(id)),
      ...this.records(number, 1),
    ];
    const entities = new Set(members.map((member) => member?.entity));
    return [...entities].filter((entity) => !!entity);
  }

  links(number: number): CaseLink[] {
    return this.#statements.links.all(number).map(({ rules, ...link }) => ({
      ...link,
      ruleIDs: rules.split(BETWEEN_RULES),
    }));
  }

  dropLink(number: number, { a, b }: CaseLink): void {
    this.#statements.deleteLink.run(number, a, b);
  }

  /** Those that were raised for some records, and perhaps for others, and that nobody has claimed. */
  raisedLinks(members: readonly Member[]): RaisedLink[] {
    const { raisedLinks, raisedLinksOf } = this.#statements;
    return members.length > FEW_RECORDS ? raisedLinks.all() : members.flatMap(({ id }) => raisedLinksOf.all(id));
  }

  /** Nothing is doubtful about the link any more. */
  withdraw({ number, a, b }: RaisedLink): void {
    this.#statements.deleteLink.run(number, a, b);
    this.#closeEmptied([{ number }]);
  }

  /** A reviewer has decided it: nobody is to be asked again, in whatever case. */
  forgetLink(a: string, b: string): void {
    this.#closeEmptied(this.#statements.deleteLinkOfAny.all(a, b));
  }

  /** The record has a new version: no verdict could be given on its links any more. */
  forgetLinksOf(recordID: string): void {
    this.#closeEmptied(this.#statements.deleteLinksOf.all(recordID, recordID));
  }

  forgetRecord(recordID: string): void {
    this.forgetLinksOf(recordID);
    for (const { number } of this.#statements.deleteRecord.all(recordID)) {
      const isPair = this.at(number).kind === 'pair';
      // Nobody can compare two entities when one of them has gone.
      if (!this.records(number, 0).length || (isPair && !this.records(number, 1).length)) this.close(number);
    }
  }

  /** The case leaves the queue; its row stays, to tell those who still have it on their screen. */
  close(number: number): void {
    this.#statements.close.run(number);
    this.#statements.deleteRecords.run(number);
    this.#statements.deleteLinks.run(number);
  }

  view(row: CaseRow): ReviewCase {
    return this.#views([row])[0]!;
  }

  /** Many cases may be about one entity. */
  #views(rows: readonly CaseRow[]): ReviewCase[] {
    const raisedIn = new Map<Entity, RaisedLink[]>();
    return rows.map((row) => {
      const links = this.entitiesOf(row.number).flatMap((entity) =>
        getOrMake(raisedIn, entity, () =>
          this.raisedLinks(entity.members).filter((link) => this.#isWithin(entity, link)),
        ),
      );
      const openLinks = links.filter(({ number }) => number !== row.number).map(({ a, b }) => ({ a, b }));
      return { ...this.#viewOf(row), openLinks };
    });
  }

  #isWithin(entity: Entity, { a, b }: RaisedLink): boolean {
    return [a, b].every((id) => this.#graph.record(id)?.entity === entity);
  }

  #viewOf(row: CaseRow): Omit<ReviewCase, 'openLinks'> {
    const records = this.records(row.number, 0);
    const entityID = records[0]?.entity?.id ?? '';
    return {
      id: row.id,
      status: row.status === 'CLAIMED' ? 'CLAIMED' : 'OPEN',
      createdAt: row.created_at,
      recordIDs: records.map(({ id }) => id),
      entityID,
      candidates: row.kind === 'raised' ? this.#raisedCandidates(row.number) : [this.#otherSide(row.number, entityID)],
      exclusions: this.#exclusions(row.number),
      claimedBy: row.actor === null ? null : (JSON.parse(row.actor) as ReviewActor),
      claimedAt: row.claimed_at,
    };
  }

  #closeEmptied(cases: readonly { number: number }[]): void {
    for (const { number } of cases) if (!this.links(number).length) this.close(number);
  }

  #exclusions(number: number): ReviewCase['exclusions'] {
    const entities = this.entitiesOf(number);
    return entities.flatMap((entity, at) =>
      entities.slice(at + 1).flatMap((other) => {
        const contradiction = contradictionBetween(this.#graph, entity, other);
        return contradiction ? { a: contradiction.a.id, b: contradiction.b.id } : [];
      }),
    );
  }

  #raisedCandidates(number: number): ReviewCandidate[] {
    const byCandidate = Map.groupBy(this.links(number), ({ candidate }) => candidate);
    const candidates = Array.from(byCandidate.values(), (links) => {
      const points = links.map(({ a, b }) => this.#pointsBetween(a, b));
      return {
        links,
        pointsOfLinks: points,
        points: Math.max(...points),
        entity: this.#graph.record(links[0]!.b)!.entity!,
      };
    });
    return candidates.map((candidate) => {
      const { links, pointsOfLinks, entity } = candidate;
      const doubt = this.#doubtOf(candidate, candidates);
      return {
        entityID: entity.id,
        deferred: links[0]!.deferred === 1,
        recordIDs: [],
        links: links.map(({ a, b, ruleIDs }, at) => {
          // How likely it is that the two are one.
          const score = 1 / (1 + 10 ** (doubt - pointsOfLinks[at]!));
          return { a, b, rules: ruleIDs.map((id) => ({ id, score })) };
        }),
      };
    });
  }

  /** As far as the records tell now. */
  #pointsBetween(a: string, b: string): number {
    const [handle = -1, other = -1] = [a, b].map((id) => this.#graph.record(id)?.handle);
    return handle < 0 || other < 0 ? Number.NEGATIVE_INFINITY : this.#graph.index.evidenceBetween(handle, other).points;
  }

  /** A record that may be of a mother or her daughter is of one of them: what speaks for the one speaks against the other. */
  #doubtOf({ entity }: Claimant, claimants: readonly Claimant[]): number {
    const { fits } = this.#graph.index;
    const marks = this.#graph.marksOf(entity);
    const rivals = claimants.filter(
      (other) => other.entity !== entity && !fits(marks, this.#graph.marksOf(other.entity)),
    );
    return Math.log10(rivals.reduce((odds, { points }) => odds + 10 ** points, 1));
  }

  #otherSide(number: number, ownEntityID: string): ReviewCandidate {
    const records = this.records(number, 1);
    const entityID = records[0]?.entity?.id ?? ownEntityID;
    return { entityID, deferred: false, recordIDs: records.map(({ id }) => id), links: [] };
  }

  #insert(
    { kind, points }: Pick<CaseRow, 'kind' | 'points'>,
    records: readonly Member[],
    others: readonly Member[] = [],
  ): number {
    const held = inOrder(records).slice(0, CASE_RECORDS);
    const { insert, insertRecord } = this.#statements;
    const number = Number(
      insert.run(randomUUID(), kind, new Date().toISOString(), held[0]!.id, points).lastInsertRowid,
    );
    for (const { id } of held) insertRecord.run(number, 0, id);
    for (const { id } of inOrder(others).slice(0, CASE_RECORDS)) insertRecord.run(number, 1, id);
    return number;
  }

  #waitingByHand(entity: Entity, other: Entity | null): CaseRow | undefined {
    const wanted = new Set([entity, other ?? entity]);
    const rows = new Map<number, CaseRow>();
    for (const { id } of entity.members) {
      for (const row of this.#statements.byHand.all(id)) rows.set(row.number, row);
    }
    return [...rows.values()].find((row) => {
      const held = new Set([0, 1].map((side) => this.records(row.number, side as 0 | 1)[0]?.entity ?? entity));
      return (
        (row.kind === 'pair') === (other !== null) &&
        held.size === wanted.size &&
        [...held].every((side) => wanted.has(side))
      );
    });
  }
}

/** Lists go on behind the row that ended the page before. */
export function rowNumberOf(cursor: string): number {
  if (!/^\d{1,15}$/.test(cursor)) throw new EngineError(`input.cursor: "${cursor}" is no cursor of this list`);
  return Number(cursor);
}
