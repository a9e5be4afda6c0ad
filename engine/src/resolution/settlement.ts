import { setTimeout as sleep } from 'node:timers/promises';
import { getOrMake } from '../get-or-make.ts';
import { rulesIn } from '../matching/evidence.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import type { Changes } from './changes.ts';
import { CustomerDoubts } from './customer-doubts.ts';
import type { Edges } from './edges.ts';
import type { Entity, EntityGraph, Member } from './entity-graph.ts';
import { linkablePair, type Party, type Row } from './judged-link.ts';
import { Judgement } from './judgement.ts';
import type { PairTable } from './pair-table.ts';
import type { RecordStore } from './record-store.ts';
import type { ReviewQuestions } from './review-questions.ts';
import type { ToldApart } from './told-apart.ts';
import { MANY, type Unjudged } from './unjudged.ts';
import type { Verdict } from './verdict.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Callers wait so long for their answers meanwhile. */
const SLICE_MS = 20;
/** Between two records of an import is less. */
const PAUSE_MS = 10;
/** So many are judged at once, with those around them. */
const FEW_RECORDS = 32;
const MOST_AT_ONCE = 500;
/** Those that hold a party together come on top. */
const EDGES_PER_ROW = 8;

interface Judged {
  members: readonly Member[];
  areAll: boolean;
  /** Records that a lock has kept as they are, or from an entity, each with a locked one. */
  behindLocks: Map<Member, Member>;
}

/**
 * Makes the entities what their records say, once no more come: what was joined too early falls apart again. Whatever the
 * order and the pace in which they came, the same records then have the same entities.
 */
export class Settlement {
  readonly #parts;
  #isRunning = false;
  #isUnending = false;
  /** How many wait until it is over. */
  #heldBack = 0;
  /** What reviewers have decided about since it has begun. */
  readonly #decided = new Set<Member>();

  constructor(parts: {
    rules: RuleBook;
    graph: EntityGraph;
    records: RecordStore;
    edges: Edges;
    verdicts: PairTable<Verdict>;
    toldApart: ToldApart;
    questions: ReviewQuestions;
    waiting: WaitingRecords;
    unjudged: Unjudged;
    changes: Changes;
  }) {
    this.#parts = parts;
  }

  get isRunning(): boolean {
    return this.#isRunning;
  }

  /**
   * A few that come meanwhile wait until it is over. For many it begins anew, or each pause of an import would cost all;
   * unless they never stop coming.
   */
  holdsBack(waiting: number): boolean {
    return this.#isRunning && (this.#isUnending || waiting <= MANY * this.#parts.graph.recordCount);
  }

  /**
   * False when a record has come, changed or gone meanwhile: it has to begin anew. What reviewers have decided about meanwhile
   * stays as they have left it, and is judged again with those around it.
   */
  async run({ signal, isUnending }: { signal: AbortSignal; isUnending: boolean }): Promise<boolean> {
    const { graph, changes } = this.#parts;
    this.#isRunning = true;
    this.#isUnending = isUnending;
    this.#heldBack = 0;
    this.#decided.clear();
    try {
      const judged = this.#membersToJudge();
      const judgement = this.#judgementOf(judged);
      const { recordVersion } = graph;
      const isDisturbed = async () => {
        await this.#letOthersCome();
        return signal.aborted || graph.recordVersion !== recordVersion;
      };
      while (!judgement.proceed(SLICE_MS)) if (await isDisturbed()) return false;
      let clusters = this.#changedClusters(judgement);
      while (clusters.sure.length > 0) {
        changes.run(() => {
          const end = performance.now() + SLICE_MS;
          while (clusters.sure.length > 0 && performance.now() < end) this.#rearrange(clusters.sure.pop()!, judged);
        });
        const { version } = graph;
        const decidedCount = this.#decided.size;
        if (await isDisturbed()) return false;
        if (graph.version !== version || this.#decided.size > decidedCount) clusters = this.#changedClusters(judgement);
      }
      changes.run(() => {
        // Without its questions, an entity would look undoubted.
        for (const cluster of clusters.unsure) this.#rearrange(cluster, judged);
        this.#finish(
          judgement,
          judged,
          this.#partiesOf([...membersOf(clusters.left.flat()), ...this.#decided], judgement),
        );
      });
      return true;
    } finally {
      this.#isRunning = false;
    }
  }

  noteDecided(members: readonly Member[]): void {
    for (const member of members) this.#decided.add(member);
  }

  /**
   * Judges those who wait for it at once if they are few, as when somebody enters a record or deletes one: nobody sees
   * what it would be without that. Called within a transaction.
   */
  judgeFew(): void {
    const { unjudged } = this.#parts;
    if (this.#isRunning || unjudged.isNone || unjudged.count > FEW_RECORDS) return;
    const judged = this.#membersToJudge();
    if (judged.members.length <= MOST_AT_ONCE) this.#finish(this.#judgeAtOnce(judged), judged);
  }

  /** For an answer that shows where these records belong. Called within a transaction. */
  judgeNow(members: readonly Member[]): void {
    this.#judgeBefore(this.#surroundingsOf(members));
  }

  /** They are judged once more with all that wait for it, and that tells who is behind a lock. */
  #judgeBefore(judged: Judged): void {
    this.#parts.questions.ask(this.#judgeAtOnce(judged), judged.members);
  }

  /** Whoever has left an entity may be of another one: reviewers are asked now. Called within a transaction. */
  judgeDecided(members: readonly Member[], parted: readonly Member[]): void {
    const { unjudged } = this.#parts;
    const decided = new Set(members);
    const judged = this.#surroundingsOf(members, parted);
    const areOthersWaiting = unjudged.areMany || [...unjudged.members].some((member) => !decided.has(member));
    if (this.#isRunning || areOthersWaiting) this.#judgeBefore(judged);
    else this.#finish(this.#judgeAtOnce(judged), judged);
  }

  #judgeAtOnce(judged: Judged): Judgement {
    const judgement = this.#judgementOf(judged);
    judgement.proceed(Number.POSITIVE_INFINITY);
    for (const cluster of clustersOf(this.#changedParties(judgement))) this.#rearrange(cluster, judged);
    return judgement;
  }

  #membersToJudge(): Judged {
    const { unjudged, graph } = this.#parts;
    return unjudged.areMany
      ? { members: [...graph.records].filter(({ entity }) => entity), areAll: true, behindLocks: new Map() }
      : this.#surroundingsOf(unjudged.members);
  }

  /** What was taken for the end of an import may have been a pause of it: whatever still comes needs the thread more. */
  async #letOthersCome(): Promise<void> {
    const { waiting } = this.#parts;
    await new Promise(setImmediate);
    while (waiting.count > this.#heldBack && !this.#isUnending) {
      this.#heldBack = waiting.count;
      await sleep(PAUSE_MS);
    }
  }

  #judgementOf({ members, areAll }: Judged): Judgement {
    const { graph, records, verdicts, edges, rules, unjudged, toldApart, questions } = this.#parts;
    const isNew = (member: Member) => unjudged.isNew(member);
    const partBefore = (member: Member) => unjudged.partBefore(member);
    // Whoever is only linked again has been here before.
    const hasCome = (member: Member) => isNew(member) && !partBefore(member);
    const doubts = new CustomerDoubts({ toldApart, verdicts, questions, isNew: hasCome, partBefore });
    const { isDeferring } = rules;
    return new Judgement({ graph, records, verdicts, bonds: edges.bonds, doubts, isNew, areAll, isDeferring }, members);
  }

  /** `left` are those whose entities aren't what the judgement says. */
  #finish(judgement: Judgement, { members, areAll, behindLocks }: Judged, left: ReadonlySet<Member> = new Set()): void {
    const { questions, waiting, unjudged, graph } = this.#parts;
    questions.ask(judgement, members, left);
    // Whoever isn't judged was locked when it began.
    for (const member of areAll ? graph.records : unjudged.members)
      if (member.entity && !left.has(member) && !(isFree(member) && judgement.isJudged(member)))
        behindLocks.set(member, member);
    for (const [member, locked] of behindLocks) {
      if (isFree(locked)) waiting.linkAgain(member);
      else waiting.linkAfterLock(member);
    }
    unjudged.judged({ areAll, left });
  }

  /**
   * The records of all entities that these are in or near to, and of those that `parted` are in. Locked ones stay as they
   * are, but whoever may be of one of them isn't surely another one's.
   */
  #surroundingsOf(members: Iterable<Member>, parted: readonly Member[] = []): Judged {
    const { graph, toldApart } = this.#parts;
    const { index } = graph;
    const entities = new Set(parted.filter(isFree).map(({ entity }) => entity!));
    const centres = new Set(members);
    const behindLocks = new Map<Member, Member>();
    /** Thousands may say the same, and are near to the same others. */
    const seen = new Set<Member>();
    for (const centre of centres) {
      if (!isFree(centre) || seen.has(centre)) continue;
      // Too many may share what a record says for it to find its own like by that.
      const alike = [centre, ...Array.from(index.equalsOf(centre.handle), (handle) => graph.recordAt(handle))];
      const near = Array.from(index.partnersOf(centre.handle).keys(), (handle) => graph.recordAt(handle));
      let locked: Member | undefined;
      for (const partner of [...alike, ...near, ...toldApart.knownWith(centre)]) {
        // Whose a mere name is depends on all who have it.
        if (index.isBare(partner.handle)) centres.add(partner);
        entities.add(partner.entity!);
        if (!isFree(partner)) locked = partner;
      }
      for (const member of alike) {
        seen.add(member);
        if (locked && centres.has(member) && isFree(member)) behindLocks.set(member, locked);
      }
    }
    this.#addRivals(entities, behindLocks);
    return { members: [...entities].flatMap((entity) => entity.members), areAll: false, behindLocks };
  }

  /** Whoever may be of either of two others belongs to the one that is left when only that one is judged with him. */
  #addRivals(entities: Set<Entity>, behindLocks: Map<Member, Member>): void {
    const { graph, questions } = this.#parts;
    let known = 0;
    while (entities.size > known) {
      const added = [...entities].slice(known).flatMap((entity) => entity.members);
      known = entities.size;
      for (const raised of questions.raisedLinks(added)) {
        const [member, rival] = [raised.a, raised.b].map((id) => graph.record(id));
        if (!member?.entity || !rival?.entity || !entities.has(member.entity)) continue;
        entities.add(rival.entity);
        if (!isFree(rival)) behindLocks.set(member, rival);
      }
    }
  }

  /** The changed parties that have to be changed together, except for those that are left as they are. */
  #changedClusters(judgement: Judgement): Record<'sure' | 'unsure' | 'left', Party[][]> {
    const isLeft = (member: Member) => this.#decided.has(member) || !judgement.isJudged(member);
    const kindOf = (cluster: readonly Party[]) => {
      const entities = new Set(membersOf(cluster).map(({ entity }) => entity!));
      if ([...entities].some(({ members }) => members.some(isLeft))) return 'left';
      return cluster.some((party) => judgement.isUnsure(party)) ? 'unsure' : 'sure';
    };
    const clusters = Object.groupBy(clustersOf(this.#changedParties(judgement)), kindOf);
    return { sure: [], unsure: [], left: [], ...clusters };
  }

  /** These, with all others of their parties. */
  #partiesOf(members: readonly Member[], judgement: Judgement): Set<Member> {
    const groups = new Set(members.flatMap((member) => judgement.rowOf(member)?.group ?? []));
    return new Set([...members, ...[...groups].flatMap(({ rows }) => membersOf(rows))]);
  }

  /** Those that are no entity, or not the whole of it. */
  #changedParties(judgement: Judgement): Party[] {
    const changed: Party[] = [];
    for (const party of judgement.parties()) {
      const { members } = party;
      const { entity } = members[0]!;
      if (entity!.members.length !== members.length || members.some((member) => member.entity !== entity))
        changed.push(party);
    }
    return changed;
  }

  /** Cuts what links these with each other, and links each in itself. */
  #rearrange(parties: readonly Party[], { behindLocks }: Judged): void {
    const { graph, edges } = this.#parts;
    const members = membersOf(parties);
    const locked = members.find((member) => !isFree(member));
    if (locked) {
      for (const member of members) behindLocks.set(member, locked);
      return;
    }
    const partyOf = new Map(parties.flatMap((party) => party.members.map((member) => [member, party] as const)));
    const loosened = new Set<Member>();
    for (const [member, party] of partyOf) {
      for (const partner of [...member.links]) {
        if (partyOf.get(partner) === party) continue;
        edges.remove(member, partner);
        loosened.add(member).add(partner);
      }
    }
    for (const [entity, members] of Map.groupBy(loosened, ({ entity }) => entity!)) graph.separate(entity, members);
    for (const { rows } of parties) for (const row of rows) this.#linkRow(row);
  }

  #linkRow(row: Row): void {
    const { edges, verdicts } = this.#parts;
    edges.linkEquals(row.members);
    let count = 0;
    for (const link of row.links) {
      if (link.a !== row || link.b.group !== row.group) continue;
      // Beside surer links a guess adds nothing, and would hold together what a reviewer takes apart.
      if (!link.hasJoined && (link.evidence.isGuess || count++ >= EDGES_PER_ROW)) continue;
      const [a, b] = linkablePair(verdicts, link.a, link.b)!;
      edges.link(a, b, rulesIn(link.evidence.findings));
    }
    for (const [a, b] of row.ties) {
      if (edges.areLinked(a, b)) continue;
      if (a.entity !== b.entity) this.#parts.graph.join(a.entity!, b.entity!);
      edges.makeBond(a, b, 'MANUAL');
    }
  }
}

const membersOf = (those: readonly { members: readonly Member[] }[]) => those.flatMap(({ members }) => members);
const isFree = ({ entity }: Member) => entity?.lockedBy === null;

/** Parties that share an entity as it is now have to be changed together. */
function clustersOf(parties: readonly Party[]): Party[][] {
  const partiesOf = new Map<Entity, Party[]>();
  const entitiesOf = ({ members }: Party) => new Set(members.map(({ entity }) => entity!));
  for (const party of parties)
    for (const entity of entitiesOf(party)) getOrMake(partiesOf, entity, () => []).push(party);
  const left = new Set(parties);
  const clusters: Party[][] = [];
  for (const first of parties) {
    if (!left.delete(first)) continue;
    const cluster = [first];
    for (const party of cluster)
      for (const entity of entitiesOf(party))
        for (const other of partiesOf.get(entity)!) if (left.delete(other)) cluster.push(other);
    clusters.push(cluster);
  }
  return clusters;
}
