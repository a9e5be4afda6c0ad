import { getOrMake } from '../get-or-make.ts';
import type { Evidence, JudgedRows, RecordIndex } from '../matching/rule-book.ts';
import { countOthers, type Group, type JudgedLink, otherOf, type Row, strengthOf } from './judged-link.ts';

/** Those behind them in a group say the same. */
export const ROWS_COMPARED = 32;
/** Whoever else is with them doubts the same. */
const ROWS_DOUBTED = 8;
/** Those that say all of it may lie behind dozens of orders. */
const ROWS_SEARCHED = 256;

/** Whoever says all that two rows have in common tells how much that speaks for a link between them. */
export class Witnesses {
  readonly #parts;
  /** What is asked again and again of the same two, as long as it is judged by the same groups. */
  readonly #between = new Map<number, Evidence>();

  constructor(parts: {
    index: RecordIndex;
    judged: JudgedRows;
    /** By a reviewer. */
    areToldApart: (a: Group, b: Group) => boolean;
  }) {
    this.#parts = parts;
  }

  /** For other groups. */
  forget(): void {
    this.#between.clear();
  }

  /** Two who have in common all that it has with either are no more one because of it. */
  sayNothingOf(link: JudgedLink, row: Row, rival: Row): boolean {
    const own = otherOf(row, link);
    const isVague = this.#parts.index.isVague(link.evidence);
    // Of those who are with one of them, each may tell that they are two.
    const known = own.group.rows.slice(0, ROWS_COMPARED);
    const rivals = isVague ? rival.group.rows.slice(0, ROWS_COMPARED) : [rival];
    return known.some((a) =>
      rivals.some((b) => {
        if (!this.#sharesNoMore(row, a, b) || !this.#sharesNoMore(row, b, a)) return false;
        const { isEnough, isDoubtful } = this.#evidenceBetween(a, b);
        return !isEnough || (isDoubtful && isVague);
      }),
    );
  }

  #sharesNoMore(row: Row, other: Row, known: Row): boolean {
    return this.#parts.index.sharesNoMore(row.members[0]!.handle, other.members[0]!.handle, known.members[0]!.handle);
  }

  /**
   * A name and a town bring nobody together if those who are nearer to the two have them in common, too, and aren't surely
   * one: an order with a customer's number doesn't lead to his namesake.
   */
  isOnlyByVague(link: JudgedLink): boolean {
    const { a, b, evidence } = link;
    if (!this.#parts.index.isVague(evidence)) return false;
    const others = this.#nearerTo(b, link);
    // Reviewers are asked about a doubtful one anyway, and may find that somebody has moved, or has another number.
    const areOthers = evidence.isDoubtful ? this.#areClearlyTwo : this.#areUnsure;
    const areTwo = (own: Row, other: Row) =>
      own.group !== other.group && (own !== a || other !== b) && areOthers(own, other);
    return this.#nearerTo(a, link).some((own) => others.some((other) => areTwo(own, other)));
  }

  /** The row itself, and those that say all that it has in common with the other one and are of its group or more like it. */
  #nearerTo(row: Row, link: JudgedLink): Row[] {
    const { isVague } = this.#parts.index;
    const strength = strengthOf(link);
    const nearer = row.links.filter((one) => strengthOf(one) > strength || !isVague(one.evidence));
    const known = row.group.rows.slice(0, ROWS_COMPARED);
    return this.#sayingAllOf(row, link, [...known, ...nearer.map((one) => otherOf(row, one))]);
  }

  /** The row itself, and those of some others that say all that it has in common with whoever the link leads to. */
  #sayingAllOf(row: Row, link: JudgedLink, others: readonly Row[], most = 1 + ROWS_COMPARED): Row[] {
    const partner = otherOf(row, link);
    const found = [row];
    for (const one of others) {
      if (found.length === most) break;
      if (one !== row && this.#sharesNoMore(row, partner, one)) found.push(one);
    }
    return found;
  }

  /** A link is no surer than what those say who are with the two and have all of it in common, too. */
  doubtAsOthers(link: JudgedLink): void {
    const { a, b } = link;
    if (a.group.rows.length + b.group.rows.length === 2) return;
    const { mayBeTwo } = this.#parts.index;
    const sayingAll = (row: Row) => this.#sayingAllOf(row, link, row.group.rows.slice(0, ROWS_SEARCHED), ROWS_DOUBTED);
    const others = sayingAll(b);
    for (const own of sayingAll(a)) {
      for (const other of others) {
        if (own === a && other === b) continue;
        const evidence = this.#evidenceBetween(own, other);
        link.isOfOthers = evidence.isDoubtful && countOthers(evidence) > 1;
        if (!link.isOfOthers && !mayBeTwo(evidence)) continue;
        link.evidence = { ...link.evidence, isDoubtful: true };
        if (link.isOfOthers) return;
      }
    }
  }

  readonly #areUnsure = (a: Row, b: Row): boolean => {
    if (this.#parts.areToldApart(a.group, b.group)) return true;
    const { isEnough, isDoubtful } = this.#evidenceBetween(a, b);
    return !isEnough || isDoubtful;
  };

  readonly #areClearlyTwo = (a: Row, b: Row): boolean => {
    const evidence = this.#evidenceBetween(a, b);
    return !evidence.isEnough && countOthers(evidence) > 1;
  };

  #evidenceBetween(a: Row, b: Row): Evidence {
    const { judged } = this.#parts;
    const pair = a.number * judged.rows.length + b.number;
    return getOrMake(this.#between, pair, () => judged.evidenceBetween(a.number, b.number));
  }
}
