import { getOrMake } from '../get-or-make.ts';
import { rulesIn, rulesOfEquals } from '../matching/evidence.ts';
import type { Evidence, JudgedRows, Marks, RowPair } from '../matching/rule-book.ts';
import type { Handle } from '../matching/value-index.ts';
import type { CustomerDoubts } from './customer-doubts.ts';
import { DividedRows } from './divided-rows.ts';
import type { Bond } from './edges.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import {
  byStrength,
  byStrengthOfAll,
  countSame,
  fieldsShared,
  type Group,
  isDoubted,
  isLinkedWithAll,
  type JudgedLink,
  linkablePair,
  otherOf,
  type Party,
  type Question,
  type Row,
  strengthOf,
} from './judged-link.ts';
import type { PairTable } from './pair-table.ts';
import type { RecordStore } from './record-store.ts';
import type { Verdict } from './verdict.ts';
import { ROWS_COMPARED, Witnesses } from './witnesses.ts';

/** To look at the time costs as much as some of them. */
const STEPS_AT_ONCE = 16;
/** Nobody wants to decide about more of them, and they are alike. */
const LINKS_ASKED = 8;
/** Where more have a name, reviewers can't tell either whose it is. */
const BEARERS_ASKED = 3;
/** Larger groups are sure of themselves. */
const FEW_ROWS = 3;
/** More than any two records say. */
const SURE_POINTS = 99;
/** With two points more, a link is right in 99 of 100 cases. */
const NEARLY_AS_STRONG = 4;

interface Parts {
  graph: EntityGraph;
  records: RecordStore;
  verdicts: PairTable<Verdict>;
  bonds: PairTable<Bond>;
  doubts: CustomerDoubts;
  /** Whether it has come since the last judgement. */
  isNew(member: Member): boolean;
  /** Not only a few with those around them. */
  areAll: boolean;
  /** Doubtful joins wait for a reviewer. */
  isDeferring: boolean;
}

/**
 * Says which records belong together, by what they say and what people have decided. When they came, and what was joined
 * before, decides nothing. It has to be over before any record comes, changes or goes, and doesn't know
 * what is decided meanwhile.
 */
export class Judgement {
  readonly #parts: Parts;
  readonly #members: readonly Member[];
  readonly #judged: JudgedRows;
  readonly #divided: DividedRows;
  /** Only those of whom there is something to say. */
  readonly #rows: (Row | undefined)[];
  readonly #work: Iterator<undefined, void>;
  readonly #near: JudgedLink[] = [];
  /** Who was told apart by a reviewer. */
  readonly #rejected = new Map<Row, Set<Row>>();
  /** What people have put together although it doesn't fit. */
  readonly #kept: [Row, Row][] = [];
  #torn: Question[] = [];
  readonly #witnesses: Witnesses;
  /** Rows that wait for a reviewer with others, as each of them may be of a father or his son. */
  readonly #waitingTogether = new Set<Row>();
  #doubted: Question[] = [];

  constructor(parts: Parts, members: readonly Member[]) {
    this.#parts = parts;
    this.#members = members;
    const handles = members.map(({ handle }) => handle);
    this.#divided = new DividedRows(parts);
    this.#judged = parts.graph.index.judge(handles, (equals) => this.#divided.divide(equals));
    this.#witnesses = new Witnesses({
      index: parts.graph.index,
      judged: this.#judged,
      areToldApart: (a, b) => this.#areToldApart(a, b),
    });
    this.#rows = Array(this.#judged.rows.length).fill(undefined);
    this.#work = this.#run();
  }

  /** The rows that may as well be of either of some groups that keep apart: a link to each, that to its own in front. */
  get torn(): readonly Question[] {
    return this.#torn;
  }

  /** The rows that have joined a group by a doubtful link, with all their links to it. */
  get doubted(): readonly Question[] {
    return this.#doubted;
  }

  /** The rows that are nothing but a name, with a link to each of the few who have it. No row joins anybody by that. */
  get bare(): readonly Question[] {
    const { isBare } = this.#parts.graph.index;
    const isOnlyName = ({ group }: Row) => group.rows.every(({ members }) => isBare(members[0]!.handle));
    const links = this.#near.filter(({ a, b, evidence }) => !evidence.isEnough && isOnlyName(a) !== isOnlyName(b));
    const bearers = new Map<Row, Map<Group, JudgedLink>>();
    for (const link of links.toSorted(byStrength)) {
      const row = isOnlyName(link.a) ? link.a : link.b;
      const { group } = otherOf(row, link);
      if (!this.mayBeOne(link)) continue;
      const linkTo = getOrMake(bearers, row, () => new Map<Group, JudgedLink>());
      if (!linkTo.has(group)) linkTo.set(group, link);
    }
    // Of several spellings of a name, the same one is asked about as in the question whether they are one.
    return Array.from(bearers, ([row, linkTo]) => ({ row, links: [...linkTo.values()], isOfName: true }))
      .filter(({ links }) => links.length <= BEARERS_ASKED)
      .sort((one, other) => (this.isAskedAbout(one.row, other.row) ? -1 : 1));
  }

  /** With others, the same questions are to follow, whoever came last. */
  get areAll(): boolean {
    return this.#parts.areAll;
  }

  isNew({ members }: Row): boolean {
    return this.#parts.isNew(members[0]!);
  }

  /** Reviewers are asked about whoever is new, and of those who came together always about the same one. */
  isAskedAbout(row: Row, other: Row): boolean {
    const [isNew, isOtherNew] = [row, other].map((one) => !this.areAll && this.isNew(one));
    return isNew === isOtherNew ? row.number < other.number : isNew!;
  }

  /** Whether reviewers can join the two. */
  mayBeOne({ a, b }: JudgedLink): boolean {
    const { fitsByHand } = this.#parts.graph.index;
    return a.group === b.group || (fitsByHand(a.group.marks, b.group.marks) && !this.#areToldApart(a.group, b.group));
  }

  /** Whether only the questions that are raised for it tell that a reviewer is still to say who belongs to whom. */
  isUnsure({ rows }: Party): boolean {
    const { doubts } = this.#parts;
    return !doubts.areNone && rows.some(({ links }) => links.some(({ evidence }) => doubts.has(evidence)));
  }

  /** Whether a link joins nobody before a reviewer has decided about it. */
  isWaiting(link: JudgedLink): boolean {
    const { isDeferring, doubts } = this.#parts;
    return !link.isRefused && ((isDeferring && link.evidence.isDoubtful) || doubts.areKeptApart(link));
  }

  /** Reviewers see no more than two records: those come first that have most in common by themselves. */
  likestFirst<Pair extends Pick<JudgedLink, 'a' | 'b'>>(pairs: readonly Pair[]): Pair[] {
    if (pairs.length < 2) return [...pairs];
    const { evidenceBetween } = this.#parts.graph.index;
    const likenessOf = ({ a, b }: Pair) => evidenceBetween(a.members[0]!.handle, b.members[0]!.handle).points;
    const likeness = new Map(pairs.map((pair) => [pair, likenessOf(pair)]));
    return [...likeness.keys()].sort((one, other) => likeness.get(other)! - likeness.get(one)!);
  }

  /** All for which enough speaks. */
  get links(): readonly JudgedLink[] {
    return this.#near.filter(({ evidence }) => evidence.isEnough);
  }

  /** Goes on for so long, and tells whether it is over. */
  proceed(forMs: number): boolean {
    const end = performance.now() + forMs;
    return this.#judged.withGroups(() => {
      for (let steps = 1; steps % STEPS_AT_ONCE !== 0 || performance.now() < end; steps++)
        if (this.#work.next().done) return true;
      return false;
    });
  }

  /** Yields whenever somebody else may have the thread. */
  *#run(): Generator<undefined, void> {
    yield* this.#gather(this.#judged.nearPairs());
    yield* this.#gatherDivided();
    this.#followPeople();
    yield* this.#joinAll();
    yield* this.#judgeAnew();
    yield* this.#gather(this.#judged.furtherPairs());
    yield* this.#compareWithGroups();
    yield* this.#compareToldApart();
    yield* this.#joinOthers();
    // Who has joined a group meanwhile may tell it where others belong.
    yield* this.#judgeAnew();
    yield* this.#joinOthers();
    yield* this.#joinSpellings();
    for (const [row, other] of this.#kept) this.#joinKept(row, other);
    for (const row of this.#rows)
      if (row) row.ties = row.ties.filter(([, partner]) => this.rowOf(partner)!.group === row.group);
  }

  /** By now it is known who has many records: he makes his own values no commoner, and they tell more of him than each. */
  *#judgeAnew(): Generator<undefined, void> {
    this.#judged.regroup((number) => this.#rows[number]?.group.rows[0]?.number ?? number);
    this.#witnesses.forget();
    for (const link of this.#near) {
      const { a, b, evidence, isRefused } = link;
      const isAsked = this.#parts.isDeferring && evidence.isEnough && !isRefused;
      const isSettled = evidence.isDoubtful ? isAsked : a.group === b.group;
      if (isSettled) continue;
      yield;
      const known = this.#withDoubt(a, b, this.#judged.evidenceBetween(a.number, b.number));
      // One of a name and a town may be the only one to lead from a customer to his namesake.
      const mayMislead = link.isOfOthers || this.#parts.graph.index.isVague(known);
      const isStillAsked = evidence.isDoubtful && a.group === b.group && mayMislead;
      const found = isStillAsked ? { ...known, isDoubtful: true } : known;
      // What has joined two groups was known of both, and may be more than the two rows say themselves.
      if (found.isEnough || !link.hasJoined) link.evidence = found;
    }
  }

  *#joinOthers(): Generator<undefined, void> {
    // Who is still alone is judged anew.
    const isJoined = ({ links }: Question) => links.some(({ a, b }) => a.group === b.group);
    const waiting = this.#torn.filter((question) => !isJoined(question) && question.row.group.rows.length > 1);
    for (const { row } of waiting) this.#waitingTogether.add(row);
    this.#torn = this.#torn.filter(isJoined);
    yield* this.#joinAll();
    const asked = new Set(this.#torn.map(({ row }) => row.group));
    this.#torn.push(...waiting.filter((question) => !isJoined(question) && !asked.has(question.row.group)));
  }

  /** Whoever is near one record of a group may be nearer to another one, with which he shares no key. */
  *#compareWithGroups(): Generator<undefined, void> {
    const { verdicts } = this.#parts;
    const numberOf = (a: Row, b: Row) => a.number * this.#rows.length + b.number;
    const seen = new Set(this.#near.map(({ a, b }) => numberOf(a, b)));
    const compared = new Set<number>();
    for (const { a, b } of [...this.#near]) {
      if (a.group === b.group) continue;
      for (const [row, { group }] of [
        [a, b],
        [b, a],
      ] as const) {
        const place = numberOf(row, group.rows[0]!);
        if (row.group.rows.length > FEW_ROWS || group.rows.length < 2 || compared.has(place)) continue;
        compared.add(place);
        let nearest: JudgedLink | undefined;
        for (const other of group.rows.slice(0, ROWS_COMPARED)) {
          const [first, second] = row.number < other.number ? [row, other] : [other, row];
          const evidence = this.#withDoubt(first, second, this.#judged.evidenceBetween(first.number, second.number));
          if (evidence.points > (nearest?.evidence.points ?? 0))
            nearest = { a: first, b: second, evidence, hasJoined: false, isRefused: false };
        }
        yield;
        if (!nearest?.evidence.isEnough || seen.has(numberOf(nearest.a, nearest.b))) continue;
        seen.add(numberOf(nearest.a, nearest.b));
        if (verdicts.isEmpty || linkablePair(verdicts, nearest.a, nearest.b)) this.#near.push(nearest);
      }
    }
  }

  /** A customer who has turned out to be several may have so many records that those of one person aren't all near. */
  *#compareToldApart(): Generator<undefined, void> {
    const { doubts, verdicts } = this.#parts;
    for (const known of doubts.customers) {
      const groups = new Set(Array.from(known, (member) => this.rowOf(member)?.group).filter((group) => !!group));
      const rows = Array.from(groups, (group) => group.rows[0]!).sort((a, b) => a.number - b.number);
      for (const [at, a] of rows.entries()) {
        for (const b of rows.slice(at + 1)) {
          yield;
          if (a.links.some((link) => otherOf(a, link) === b) || !linkablePair(verdicts, a, b)) continue;
          const evidence = this.#withDoubt(a, b, this.#judged.evidenceBetween(a.number, b.number));
          this.#near.push({ a, b, evidence, hasJoined: false, isRefused: false });
        }
      }
    }
  }

  /** The rows of each party. Most have one record, of which nothing is to be said. */
  *parties(): Iterable<Party> {
    for (const [number, handles] of this.#judged.rows.entries()) {
      const row = handles.length > 1 ? this.#rowAt(number) : this.#rows[number];
      if (row === undefined) yield { members: this.#membersOf(number), rows: [] };
      else if (row.group.rows[0] !== row) continue;
      else if (row.group.rows.length > 1 || row.members.length === 1)
        yield { members: row.group.rows.flatMap(({ members }) => members), rows: row.group.rows };
      else for (const members of this.#partsOf(row)) yield { members, rows: [{ ...row, members }] };
    }
  }

  isJudged({ handle }: Member): boolean {
    return this.#judged.rowOf(handle) >= 0;
  }

  /** Undefined if the record isn't judged. */
  memberOf(id: string): Member | undefined {
    const member = this.#parts.graph.record(id);
    return member && this.isJudged(member) ? member : undefined;
  }

  /** Undefined where nothing is to be said of a record. */
  rowOf({ handle }: Member): Row | undefined {
    return this.#rows[this.#judged.rowOf(handle)];
  }

  /** Nobody else belongs to this row. Its records say the same, but that may be next to nothing. */
  #partsOf({ number, members, ties }: Row): Iterable<readonly Member[]> {
    if (ties.length > 0) return [members];
    const { isEnough, findings } = this.#judged.withGroups(() => this.#judged.evidenceBetween(number, number));
    // Of whom nothing is known but the country may be anybody.
    if (rulesOfEquals(findings).length === 0) return members.map((member) => [member]);
    if (isEnough || !this.#judged.mayBeOfSeveral(number)) return [members];
    // Jean Martin and JEAN MARTIN may be any two of those who are called so; whoever is written the same is one.
    return Map.groupBy(members, ({ arrival }) => this.#parts.records.wordsOf(arrival)).values();
  }

  /**
   * Who is written the same belongs together, however little that says, as far as reviewers haven't told them apart. What
   * they say doesn't tell who belongs to whom of these: they stay where the reviewer has left them.
   */
  *#gatherDivided(): Generator<undefined, void> {
    for (const { a, b, isWrittenSame, areTogether } of this.#divided.pairs(this.#rowWith)) {
      yield;
      const found = this.#judged.evidenceBetween(a.number, b.number);
      const isOfEquals = isWrittenSame && rulesIn(found.findings).length > 0;
      if (!isOfEquals && !found.isEnough) continue;
      const points = areTogether ? SURE_POINTS : isOfEquals ? SURE_POINTS - 1 : found.points;
      const evidence = isOfEquals
        ? { ...found, points, isEnough: true, isGuess: false, isDoubtful: false }
        : { ...found, points };
      this.#near.push({ a, b, evidence, hasJoined: false, isRefused: false, isOfEquals });
    }
  }

  /** Ottilie Zander and OTTILIE ZANDER are one where hardly anybody else is called so. */
  *#joinSpellings(): Generator<undefined, void> {
    const pairs = [...this.#divided.pairs(this.#rowWith)].sort(
      (one, other) => Number(other.areTogether) - Number(one.areTogether),
    );
    for (const { a, b } of pairs) {
      yield;
      const evidence = this.#judged.evidenceBetween(a.number, b.number);
      const link: JudgedLink = { a, b, evidence, hasJoined: true, isRefused: false };
      if (a.group === b.group || evidence.isEnough || rulesIn(evidence.findings).length === 0) continue;
      if (!this.mayBeOne(link) || this.#judged.mayBeOfSeveral(a.number)) continue;
      for (const row of [a, b]) row.links.push(link);
      this.#join(a.group, b.group);
    }
  }

  #withDoubt(a: Row, b: Row, evidence: Evidence): Evidence {
    return this.#parts.doubts.apply(a, b, evidence);
  }

  #membersOf(number: number): Member[] {
    return this.#judged.rows[number]!.map((handle) => this.#parts.graph.recordAt(handle));
  }

  readonly #rowWith = (handle: Handle): Row => this.#rowAt(this.#judged.rowOf(handle));

  #rowAt(number: number): Row {
    const known = this.#rows[number];
    if (known) return known;
    const members = this.#membersOf(number);
    const group: { rows: Row[]; marks: Marks } = { rows: [], marks: [this.#parts.graph.valuesOf(members[0]!)] };
    const row: Row = { number, members, links: [], ties: [], group };
    group.rows = [row]; // a list that has grown takes thrice the memory, and most stay alone
    this.#rows[number] = row;
    return row;
  }

  *#gather(pairs: Iterable<RowPair | undefined>): Generator<undefined, void> {
    for (const pair of pairs) {
      if (pair !== undefined) {
        const [a, b] = [this.#rowAt(pair.a), this.#rowAt(pair.b)];
        const { verdicts } = this.#parts;
        if (verdicts.isEmpty || linkablePair(verdicts, a, b))
          this.#near.push({ a, b, evidence: this.#withDoubt(a, b, pair.evidence), hasJoined: false, isRefused: false });
      }
      yield;
    }
  }

  /** What people have put together stays together, and what they have told apart stays apart. */
  #followPeople(): void {
    const { graph, verdicts, bonds } = this.#parts;
    const { fits } = graph.index;
    /** What others have brought apart meanwhile, as when one of the two had gone. */
    const parted: [Member, Member][] = [];
    for (const table of [bonds, verdicts] as PairTable<Bond | Verdict>[]) {
      if (table.isEmpty) continue;
      for (const member of this.#members) {
        for (const [id, value] of table.of(member.id)) {
          const partner = graph.record(id);
          const other = partner?.entity ? this.#judged.rowOf(partner.handle) : -1;
          if (other < 0) continue;
          const row = this.#rowAt(this.#judged.rowOf(member.handle));
          if (value === 'reject') getOrMake(this.#rejected, row, () => new Set()).add(this.#rowAt(other));
          else if (value !== 'unlink') (member.entity === partner!.entity ? row.ties : parted).push([member, partner!]);
        }
      }
    }
    for (const row of this.#rows) {
      if (row === undefined) continue;
      for (const [, partner] of row.ties) {
        const other = this.rowOf(partner)!;
        if (fits(row.group.marks, other.group.marks)) this.#joinKept(row, other);
        else this.#keepTogether(row, other);
      }
    }
    for (const tie of parted) {
      const [row, other] = tie.map((member) => this.rowOf(member)) as [Row, Row];
      const { findings } = this.#judged.evidenceBetween(row.number, other.number);
      if (rulesIn(findings).length === 0 || !fits(row.group.marks, other.group.marks)) continue;
      this.#joinKept(row, other);
      row.ties.push(tie);
    }
  }

  /** Somebody may have been told apart from a third one who says the same as his partner. */
  #joinKept(row: Row, other: Row): void {
    if (!this.#areToldApart(row.group, other.group)) this.#join(row.group, other.group);
  }

  /**
   * Hans and Gregor are joined last: the other records of Hans don't fit Gregor. Until then, who was told from one of them is
   * told from both.
   */
  #keepTogether(row: Row, other: Row): void {
    this.#kept.push([row, other]);
    for (const [one, partner] of [
      [row, other],
      [other, row],
    ] as const) {
      for (const apart of this.#rejected.get(one) ?? []) {
        if (apart === partner) continue;
        getOrMake(this.#rejected, partner, () => new Set()).add(apart);
        getOrMake(this.#rejected, apart, () => new Set()).add(partner);
      }
    }
  }

  *#joinAll(): Generator<undefined, void> {
    const { links } = this;
    for (const row of this.#rows) {
      if (!row) continue;
      row.links = [];
      row.group.isTorn = row.group.isAsked = false;
    }
    const inOrder = this.#inOrder(links);
    // Of several links to one group, the strongest is to stand for it, whichever was found first.
    for (const link of inOrder) {
      link.isRefused = false;
      link.a.links.push(link);
      link.b.links.push(link);
    }
    yield;
    const ofTorn: JudgedLink[] = [];
    for (const link of inOrder) {
      // Stronger ones have joined most of them.
      if (link.a.group === link.b.group) continue;
      yield;
      if (!this.#follow(link)) ofTorn.push(link);
    }
    // Who may be of either of two others goes there with all who belong to him.
    for (const link of ofTorn) {
      yield;
      this.#follow(link, { areOthersTogether: true });
    }
  }

  /**
   * The strongest first, and those between vague records after others. What is doubted of a customer who has turned out to be
   * several comes last.
   */
  #inOrder(links: readonly JudgedLink[]): JudgedLink[] {
    const { doubts, verdicts } = this.#parts;
    /** Of the few that aren't first. */
    const places = new Map<JudgedLink, number>();
    for (const link of links) {
      const place = verdicts.isEmpty || link.isOfEquals ? 0 : doubts.placeOf(link);
      const isLater = this.#areBothVague(link);
      if (place > 0 || isLater) places.set(link, 2 * place + Number(isLater));
    }
    const inOrder = byStrengthOfAll(links);
    if (places.size === 0) return inOrder;
    const placeOf = (link: JudgedLink) => places.get(link) ?? 0;
    return inOrder.sort((one, other) => placeOf(one) - placeOf(other));
  }

  /** It is doubtful whether they are one, and neither says, say, the date that would tell a father from his son. */
  #areBothVague({ a, b, evidence }: JudgedLink): boolean {
    if (!evidence.isDoubtful) return false;
    const { tellsMore } = this.#parts.graph.index;
    const [marks, others] = [a.group.marks, b.group.marks];
    return !tellsMore(marks, others) && !tellsMore(others, marks);
  }

  /** False if one of the two may as well be of another group. */
  #follow(link: JudgedLink, { areOthersTogether } = { areOthersTogether: false }): boolean {
    const { a, b, evidence } = link;
    const { graph, isDeferring, doubts } = this.#parts;
    if (a.group === b.group) return true;
    if (link.isOfEquals && !this.#areToldApart(a.group, b.group)) {
      link.hasJoined = true;
      this.#join(a.group, b.group);
      return true;
    }
    // A guess may add a record or two to others, but not bring groups together that are each sure of themselves.
    const many = this.#judged.isOfGroups ? 2 : 1;
    const isBetweenMany = a.group.rows.length > many && b.group.rows.length > many;
    if (evidence.isGuess && isBetweenMany && !isLinkedWithAll(a, b.group) && !isLinkedWithAll(b, a.group)) return true;
    if (this.#areToldApart(a.group, b.group) || !graph.index.fits(a.group.marks, b.group.marks, evidence)) {
      link.isRefused = true;
      return true;
    }
    if (this.#isNearerToOther(a, link) || this.#isNearerToOther(b, link) || this.#witnesses.isOnlyByVague(link))
      return true;
    if (!evidence.isDoubtful) this.#witnesses.doubtAsOthers(link);
    for (const row of [a, b]) {
      const { group } = row;
      // Thousands of links may lead from one of them to a father or his son.
      const isKnown = areOthersTogether ? group.isAsked : group.isTorn;
      if (isKnown && graph.index.tellsMore(otherOf(row, link).group.marks, group.marks)) return false;
      const { rivals, wasTorn } = this.#rivalsOf(row, link);
      if (rivals.size === 1 && !wasTorn) continue;
      group.isTorn = true;
      if (areOthersTogether) this.#decideTorn(row, rivals);
      return false;
    }
    // Each goes to a father or his son by itself, or all would go where the first of them belongs.
    if (!areOthersTogether && (a.group.isTorn || b.group.isTorn) && this.#areBothVague(link)) return false;
    if (doubts.areKeptApart(link) || this.#isOfSeveralWaiting(link)) return true;
    const { isDoubtful } = link.evidence;
    const isGuessed = evidence.isGuess && (isDoubted(a, b.group) || isDoubted(b, a.group));
    const isAsked = isDoubtful || (isGuessed && !doubts.areLeftTogether(link));
    if (isDeferring && isAsked && !doubts.areTogether(evidence)) return true;
    link.hasJoined = true;
    if (isDoubtful) this.#doubt(link);
    this.#join(a.group, b.group);
    return true;
  }

  /** Some of them may tell only together whose they are, which says little of each. */
  #isOfSeveralWaiting({ a, b }: JudgedLink): boolean {
    if (this.#waitingTogether.size === 0) return false;
    const { tellsMore } = this.#parts.graph.index;
    const isWaitingFor = (group: Group, other: Group) =>
      group.rows.some((row) => this.#waitingTogether.has(row)) && tellsMore(other.marks, group.marks);
    return isWaitingFor(a.group, b.group) || isWaitingFor(b.group, a.group);
  }

  /** Once a reviewer has told Maria from Marie, the next Maria isn't Marie, although she might have been. */
  #isNearerToOther(row: Row, link: JudgedLink): boolean {
    if (this.#rejected.size === 0) return false;
    const { group } = otherOf(row, link);
    const count = countSame(link);
    return row.links.some((other) => {
      if (strengthOf(other) !== strengthOf(link) || countSame(other) <= count) return false;
      const rival = otherOf(row, other).group;
      return this.#areToldApart(group, rival) && this.#parts.graph.index.fits(row.group.marks, rival.marks);
    });
  }

  /**
   * With a link to each, the groups for which as much speaks as for the one that the link leads to, itself among them, and
   * which keep apart: a father and his son. `wasTorn`: of one of them a reviewer has said that it isn't his, and hasn't been
   * asked about the other one.
   */
  #rivalsOf(row: Row, link: JudgedLink): { rivals: ReadonlyMap<Group, JudgedLink>; wasTorn: boolean } {
    const { group } = row;
    const { graph, doubts } = this.#parts;
    const { fits, fitsByHand, tellsMore, isVague } = graph.index;
    const own = otherOf(row, link).group;
    const rivals = new Map([[own, link]]);
    const isAlone = group.rows.length === 1;
    let wasTorn = false;
    const saysLittle = isAlone || (group.rows.length <= FEW_ROWS && isVague(link.evidence));
    if (!saysLittle && !tellsMore(own.marks, group.marks)) return { rivals, wasTorn };
    const [strength, same, level] = [strengthOf(link), countSame(link), doubts.levelOf(link.evidence)];
    /** Thousands of links may lead to one of them. */
    const others = new Set<Group>();
    for (const one of group.rows) {
      for (const other of one.links) {
        const partner = otherOf(one, other);
        const rival = partner.group;
        if (rival === group || rivals.has(rival) || others.has(rival)) continue;
        if (doubts.levelOf(other.evidence) > level && !doubts.areApart(link)) continue;
        const less = strength - strengthOf(other);
        if (less > NEARLY_AS_STRONG || (less >= 0 && countSame(other) < same)) continue;
        if (isAlone && this.#sharesMoreWith(row, own, rival)) {
          others.add(rival);
          continue;
        }
        // Of more records than one, each may say something that speaks a little against another group.
        const mayBeOne = isAlone && less <= 0 ? fits : fitsByHand;
        const areTwo =
          !mayBeOne(own.marks, rival.marks) || (saysLittle && this.#witnesses.sayNothingOf(link, row, partner));
        const isRival = areTwo && fits(group.marks, rival.marks) && !this.#joinsBoth(group, own, rival);
        const isRejected = isRival && this.#areToldApart(group, rival);
        wasTorn ||= isRejected && doubts.areKeptApart(link);
        const linkToRival = isRival && !isRejected && (this.#linkTo(row, [partner]) ?? this.#linkTo(row, rival.rows));
        if (linkToRival) rivals.set(rival, linkToRival);
        else if (!isAlone) others.add(rival);
      }
    }
    return { rivals, wasTorn };
  }

  /** One record of a father may have his mailbox, and another one his home, which is his son's, too. */
  #sharesMoreWith({ links }: Row, own: Group, rival: Group): boolean {
    const sharedWith = (group: Group) =>
      new Set(links.filter(({ a, b }) => a.group === group || b.group === group).flatMap(fieldsShared));
    const shared = sharedWith(own);
    const others = sharedWith(rival);
    return shared.size > others.size && [...others].every((field) => shared.has(field));
  }

  /** By its number, a company that has moved is the one that was there before, and the one that is here now. */
  #joinsBoth({ marks }: Group, a: Group, b: Group): boolean {
    const { haveOneNumber, fits, fitsByHand, merge } = this.#parts.graph.index;
    const isKnown = haveOneNumber(marks, a.marks) || haveOneNumber(marks, b.marks);
    return isKnown && fitsByHand(a.marks, b.marks) && fits(merge(a.marks, marks), b.marks);
  }

  /**
   * A torn row goes where more speaks for it, or else to the rival that comes first by what its records say; or it waits for a
   * reviewer. All who belong to it go along.
   */
  #decideTorn(row: Row, rivals: ReadonlyMap<Group, JudgedLink>): void {
    const { isDeferring, doubts } = this.#parts;
    const { links: inOrder, isThere } = this.#inOrderOf(row, rivals);
    if (!row.group.isAsked) this.#torn.push({ row, links: inOrder });
    row.group.isAsked = true;
    const [link] = inOrder as [JudgedLink];
    if (!isThere && (isDeferring || doubts.areKeptApart(link))) return;
    link.hasJoined = true;
    if (!row.links.includes(link)) {
      this.#near.push(link);
      for (const one of [link.a, link.b]) one.links.push(link);
    }
    this.#join(link.a.group, link.b.group);
  }

  /**
   * A link to each of some rivals, to whoever of them tells the one from the other, as the father's date does, and is most
   * like it: reviewers see no more than the two.
   */
  #inOrderOf(row: Row, rivals: ReadonlyMap<Group, JudgedLink>): { links: JudgedLink[]; isThere: boolean } {
    const { fitsByHand, leastOf } = this.#parts.graph.index;
    const linkTo = ([group, link]: [Group, JudgedLink]) => {
      const isTelling = ({ members }: Row) => {
        const marks = [this.#parts.graph.valuesOf(members[0]!)];
        return [...rivals.keys()].some((other) => other !== group && !fitsByHand(marks, other.marks));
      };
      const telling = [otherOf(row, link), ...group.rows.slice(0, ROWS_COMPARED)].filter(isTelling);
      const likest = this.likestFirst(telling.map((other) => ({ a: row, b: other })));
      const shown = this.#linkTo(
        row,
        likest.map(({ b }) => b),
      );
      return shown?.evidence.isEnough ? shown : link;
    };
    const groups = [...rivals.keys()];
    // Nobody moves by a decision that wasn't about him.
    const areDecided =
      groups.some((group, at) => groups.slice(at + 1).some((other) => this.#areToldApart(group, other))) ||
      [...rivals.values()].some((link) => this.#parts.doubts.areKeptApart(link));
    const isThere = (link: JudgedLink) => areDecided && this.#parts.doubts.wereTogether(link);
    const inOrder = Array.from(rivals, ([group, link]) => ({
      isThere: isThere(link),
      least: leastOf(group.marks),
      link,
      to: linkTo([group, link]),
    })).sort(
      (one, other) =>
        Number(other.isThere) - Number(one.isThere) ||
        strengthOf(other.link) - strengthOf(one.link) ||
        (one.least < other.least ? -1 : 1),
    );
    return { links: inOrder.map(({ to }) => to), isThere: inOrder[0]!.isThere };
  }

  /** To the first of some rows that no reviewer has told from it. The two may have too much in common with others to be near. */
  #linkTo(row: Row, others: readonly Row[]): JudgedLink | undefined {
    const other = others.find((one) => linkablePair(this.#parts.verdicts, row, one));
    if (!other) return undefined;
    const known = row.links.find((link) => otherOf(row, link) === other);
    if (known) return known;
    const evidence = this.#withDoubt(row, other, this.#judged.evidenceBetween(row.number, other.number));
    return { a: row, b: other, evidence, hasJoined: false, isRefused: false };
  }

  #doubt(join: JudgedLink): void {
    const { a, b } = join;
    const more = a.group.rows.length - b.group.rows.length;
    const [row, { group }] = more < 0 || (more === 0 && this.isAskedAbout(a, b)) ? [a, b] : [b, a];
    const others = row.links.filter((link) => link !== join && otherOf(row, link).group === group);
    this.#doubted.push({ row, links: [join, ...others.sort(byStrength)].slice(0, LINKS_ASKED).sort(byStrength) });
  }

  #join(a: Group, b: Group): void {
    if (a === b) return;
    const isFirst =
      a.rows.length > b.rows.length || (a.rows.length === b.rows.length && a.rows[0]!.number < b.rows[0]!.number);
    const [to, from] = isFirst ? [a, b] : [b, a];
    to.marks = this.#parts.graph.index.merge(to.marks, from.marks);
    to.isTorn ||= from.isTorn;
    to.isAsked ||= from.isAsked;
    for (const row of from.rows) {
      row.group = to;
      to.rows.push(row);
    }
  }

  #areToldApart(a: Group, b: Group): boolean {
    if (this.#rejected.size === 0) return false;
    const [fewer, other] = a.rows.length < b.rows.length ? [a, b] : [b, a];
    return fewer.rows.some((row) => [...(this.#rejected.get(row) ?? [])].some(({ group }) => group === other));
  }
}
