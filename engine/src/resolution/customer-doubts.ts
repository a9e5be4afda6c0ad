import { getOrMake } from '../get-or-make.ts';
import type { Evidence } from '../matching/rule-book.ts';
import type { Entity, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import type { ReviewQuestions } from './review-questions.ts';
import type { ToldApart } from './told-apart.ts';
import { type PartOf, undoubtedParts } from './undoubted-parts.ts';
import { partsWithout } from './unjudged.ts';
import type { Verdict } from './verdict.ts';

interface Parts {
  verdicts: PairTable<Verdict>;
  toldApart: ToldApart;
  questions: Pick<ReviewQuestions, 'raisedLinks'>;
  /** Whether it has come since the last judgement. */
  isNew(member: Member): boolean;
  /** Those with whom it was then, if its entity has lost a record since. */
  partBefore(member: Member): ReadonlySet<Member> | undefined;
}

/** Equal records, with the others of their party. */
interface JudgedRow {
  readonly members: readonly Member[];
  readonly group: { readonly rows: readonly { readonly members: readonly Member[] }[] };
}

interface Link {
  readonly a: JudgedRow;
  readonly b: JudgedRow;
  readonly evidence: Evidence;
}

/** What one judgement doubts of customers who have turned out to be several people: see `told-apart.ts`. */
export class CustomerDoubts {
  readonly #parts: Parts;
  readonly #partOf: PartOf;
  /** With the number of records that are with one of the two by now; none where both are in one entity. */
  readonly #doubted = new Map<Evidence, number>();
  /** Those that are doubtful whoever the customer is. */
  readonly #doubtedAnyway = new Set<Evidence>();
  /** What is left of an entity without those who have come since the last judgement. */
  readonly #partsBefore = new Map<Entity, Map<Member, ReadonlySet<Member>>>();
  readonly #decided = new Map<Entity, boolean>();
  readonly #namesOfGroups = new WeakMap<object, { count: number; names: readonly string[] }>();

  constructor(parts: Parts) {
    const { toldApart, questions } = parts;
    this.#parts = parts;
    const isDoubted = (part: ReadonlySet<Member>) => toldApart.isMixed(part) || !toldApart.isSeen(part);
    this.#partOf = undoubtedParts(questions, { toldApart, isDoubted });
  }

  get areNone(): boolean {
    return this.#doubted.size === 0;
  }

  /** The records of each such customer that were told apart. */
  get customers(): Iterable<readonly Member[]> {
    return this.#parts.toldApart.all;
  }

  /** Only what was together before a reviewer was asked stays so undoubted. */
  apply(a: JudgedRow, b: JudgedRow, evidence: Evidence): Evidence {
    const { toldApart, isNew } = this.#parts;
    if (!evidence.isEnough || toldApart.isNobody) return evidence;
    const [member, other] = [a.members[0]!, b.members[0]!];
    if (!toldApart.areUnsure(member, other, this.#namesOf(a), this.#namesOf(b))) return evidence;
    const parts = new Set(a.members.map(this.#partOf));
    if (b.members.some((equal) => parts.has(this.#partOf(equal)))) return evidence;
    const doubted = { ...evidence, isDoubtful: true };
    const isOneNew = isNew(member) !== isNew(other);
    const areTogether = this.wereTogether({ a, b }) || (isOneNew && member.entity === other.entity);
    const sizes = [member, other].map(({ entity }) => entity!.members.length);
    this.#doubted.set(doubted, areTogether ? 0 : Math.max(...sizes));
    if (evidence.isDoubtful) this.#doubtedAnyway.add(doubted);
    return doubted;
  }

  /** A record without a number may be in the party of somebody who has one. */
  #namesOf({ group }: JudgedRow): readonly string[] {
    const known = this.#namesOfGroups.get(group);
    if (known?.count === group.rows.length) return known.names;
    const { toldApart } = this.#parts;
    const names = [...new Set(group.rows.flatMap(({ members }) => toldApart.namesOf(members[0]!)))];
    this.#namesOfGroups.set(group, { count: group.rows.length, names });
    return names;
  }

  has(evidence: Evidence): boolean {
    return this.#doubted.has(evidence);
  }

  /** Whether the two are together, and stay so until a reviewer has decided. */
  areTogether(evidence: Evidence): boolean {
    return this.#doubted.get(evidence) === 0;
  }

  /** Whoever is together stays so, and others join the most of them, so that few questions change with a decision. */
  placeOf(link: Link): number {
    const size = this.#doubted.get(link.evidence);
    if (size === undefined) return this.areKeptApart(link) ? 2 : 0;
    return size === 0 ? 1 : 3 + 1 / (size + 1);
  }

  /** None where it isn't doubted because of the customer, and the highest where the two aren't even together. */
  levelOf(evidence: Evidence): number {
    if (this.areNone || this.#doubtedAnyway.has(evidence)) return 0;
    return this.areTogether(evidence) ? 1 : this.has(evidence) ? 3 : 0;
  }

  /** Whether a decision has left the two apart: they stay so until a reviewer is asked. */
  areKeptApart(link: Link): boolean {
    if (this.#parts.verdicts.isEmpty) return false;
    return (this.has(link.evidence) || this.#isDecided(link.a) || this.#isDecided(link.b)) && this.areApart(link);
  }

  /** Whether the two were together when a reviewer has decided about one of them. */
  areLeftTogether(link: Link): boolean {
    if (this.#parts.verdicts.isEmpty) return false;
    return (this.#isDecided(link.a) || this.#isDecided(link.b)) && this.wereTogether(link);
  }

  /** Neither has come since the last judgement, and yet it hasn't left them together. */
  areApart(link: Pick<Link, 'a' | 'b'>): boolean {
    const { isNew } = this.#parts;
    return ![link.a, link.b].some(({ members }) => isNew(members[0]!)) && !this.wereTogether(link);
  }

  /** Whether the two were together when the last judgement was over, and not only by whom has come since. */
  wereTogether({ a, b }: Pick<Link, 'a' | 'b'>): boolean {
    const { isNew, partBefore } = this.#parts;
    const [member, other] = [a.members[0]!, b.members[0]!];
    const part = partBefore(member) ?? partBefore(other);
    if (part) return part.has(member) && part.has(other);
    if (member.entity !== other.entity || isNew(member) || isNew(other)) return false;
    const partOf = getOrMake(this.#partsBefore, member.entity!, () => partsWithout(isNew, member.entity!.members));
    // A decision may have brought it there since.
    return partOf.get(member)?.has(other) === true;
  }

  #isDecided({ members }: JudgedRow): boolean {
    const entity = members[0]!.entity!;
    return getOrMake(this.#decided, entity, () =>
      entity.members.some(({ id }) => this.#parts.verdicts.of(id).size > 0),
    );
  }
}
