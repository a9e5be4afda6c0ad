import type { Evidence } from '../matching/rule-book.ts';
import type { Member } from './entity-graph.ts';
import type { ReviewQuestions } from './review-questions.ts';
import type { ToldApart } from './told-apart.ts';
import { type PartOf, undoubtedParts } from './undoubted-parts.ts';

interface Parts {
  toldApart: ToldApart;
  questions: Pick<ReviewQuestions, 'raisedLinks'>;
  /** Whether it has come since the last judgement. */
  isNew(member: Member): boolean;
  /** Those who have left others with a record that a reviewer has rejected. */
  parted: ReadonlySet<Member>;
}

/** What one judgement doubts of customers who have turned out to be several people: see `told-apart.ts`. */
export class CustomerDoubts {
  readonly #parts: Parts;
  readonly #partOf: PartOf;
  /** With the number of records that are with one of the two by now; none where both are in one entity. */
  readonly #doubted = new Map<Evidence, number>();

  constructor(parts: Parts) {
    const { toldApart, questions, parted } = parts;
    this.#parts = parts;
    const isDoubted = (part: ReadonlySet<Member>) =>
      toldApart.isMixed(part) || !toldApart.isSeen(part) || [...part].some((member) => parted.has(member));
    this.#partOf = undoubtedParts(questions, { toldApart, isDoubted });
  }

  get areNone(): boolean {
    return this.#doubted.size === 0;
  }

  /** The records of each such customer that were told apart. */
  get customers(): Iterable<readonly Member[]> {
    return this.#parts.toldApart.all;
  }

  /** Between two records, each with its equals: only what was together before a reviewer was asked stays so undoubted. */
  apply(a: readonly Member[], b: readonly Member[], evidence: Evidence): Evidence {
    if (!evidence.isEnough || evidence.isDoubtful) return evidence;
    const [member, other] = [a[0]!, b[0]!];
    const { toldApart, isNew } = this.#parts;
    if (!toldApart.areUnsure(member, other)) return evidence;
    const parts = new Set(a.map(this.#partOf));
    if (b.some((equal) => parts.has(this.#partOf(equal)))) return evidence;
    const doubted = { ...evidence, isDoubtful: true };
    const areTogether = member.entity === other.entity && !(isNew(member) && isNew(other));
    const sizes = [member, other].map(({ entity }) => entity!.members.length);
    this.#doubted.set(doubted, areTogether ? 0 : Math.max(...sizes));
    return doubted;
  }

  has(evidence: Evidence): boolean {
    return this.#doubted.has(evidence);
  }

  /** Whether the two are together, and stay so until a reviewer has decided. */
  areTogether(evidence: Evidence): boolean {
    return this.#doubted.get(evidence) === 0;
  }

  /** Whoever is together stays so, and others join the most of them, so that few questions change with a decision. */
  placeOf(evidence: Evidence): number {
    const size = this.#doubted.get(evidence);
    return size === undefined ? 0 : size === 0 ? 1 : 2 + 1 / size;
  }
}
