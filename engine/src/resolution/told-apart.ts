import { getOrMake } from '../get-or-make.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';

const NOBODY: readonly string[] = [];

/**
 * Records with one name and mailbox, number or date of birth are of one person, unless a reviewer has said that they are of
 * several: from then on he is asked whose each further one is, and what he was asked before stays.
 */
export class ToldApart {
  readonly #parts: { graph: EntityGraph; verdicts: PairTable<Verdict> };
  /** The records that were told apart, by what these people are known by. */
  #known: ReadonlyMap<string, ReadonlySet<string>> = new Map();
  /** By handle, which of these names a record has. */
  readonly #names = new Map<number, readonly string[]>();
  #version = -1;

  constructor(parts: { graph: EntityGraph; verdicts: PairTable<Verdict> }) {
    this.#parts = parts;
  }

  /**
   * Whether both may be of any of such people, and nothing else tells that they belong together. What they are known by may
   * be told by others of their parties only.
   */
  areUnsure(a: Member, b: Member, ofA = this.namesOf(a), ofB = this.namesOf(b)): boolean {
    const names = ofA.filter((name) => ofB.includes(name));
    return names.length > 0 && !this.#parts.graph.index.areSureWithout(names, a.handle, b.handle);
  }

  /** Whether the two belong together by more than that, or because a reviewer has said so. */
  areSure(a: Member, b: Member): boolean {
    return !this.areUnsure(a, b) || this.#parts.verdicts.get(a.id, b.id) === 'keep';
  }

  /** Whether a reviewer has seen that none of these are of the others that he has told apart. */
  isSeen(members: ReadonlySet<Member>): boolean {
    return [...this.#recordsByName().values()].some((ids) => this.#linkedRecords(ids).some((one) => members.has(one)));
  }

  /** Whether a reviewer has told two of these apart, and others still hold them together. */
  isMixed(members: ReadonlySet<Member>): boolean {
    const { graph, verdicts } = this.#parts;
    if (this.#recordsByName().size === 0) return false;
    for (const { id } of members)
      for (const [otherID, verdict] of verdicts.of(id))
        if (verdict === 'unlink' && members.has(graph.record(otherID)!)) return true;
    return false;
  }

  /** The records that were told apart of those who are known by the same as this one. */
  knownWith(member: Member): Member[] {
    return this.namesOf(member).flatMap((name) => this.#linkedRecords(this.#known.get(name)!));
  }

  get isNobody(): boolean {
    return this.#recordsByName().size === 0;
  }

  /** Those who are known by the same, each time. */
  get all(): Iterable<Member[]> {
    return Array.from(this.#recordsByName().values(), (ids) => this.#linkedRecords(ids));
  }

  /** The record says something else by now, or has gone. */
  noteChange({ id }: Member): void {
    if (this.#parts.verdicts.of(id).size > 0) this.#version = -1;
  }

  settle(): void {}

  /** What changed records had said may be known here. */
  undo(): void {
    this.#version = -1;
  }

  #linkedRecords(ids: Iterable<string>): Member[] {
    return Array.from(ids, (id) => this.#parts.graph.record(id)).filter((member) => !!member?.entity) as Member[];
  }

  /** What the record has in common with those who were told apart. */
  namesOf({ handle }: Member): readonly string[] {
    const known = this.#recordsByName();
    if (known.size === 0) return NOBODY;
    return getOrMake(this.#names, handle, () => {
      const { index } = this.#parts.graph;
      const names = index.knownNamesOf(handle).filter((name) => known.has(name));
      if (names.length === 0) return NOBODY;
      // Anna was told from Anna, which says nothing of Anton, who has her number and initials.
      const isNamesake = (other: Member) => index.evidenceBetween(handle, other.handle).findings.length > 0;
      return names.filter((name) => this.#linkedRecords(known.get(name)!).some(isNamesake));
    });
  }

  #recordsByName(): ReadonlyMap<string, ReadonlySet<string>> {
    const { graph, verdicts } = this.#parts;
    if (this.#version === verdicts.version) return this.#known;
    const { knownNamesOf, evidenceBetween } = graph.index;
    const known = new Map<string, Set<string>>();
    for (const id of verdicts.ids) {
      const member = graph.record(id);
      if (!member?.entity) continue;
      for (const [otherID, verdict] of verdicts.of(id)) {
        const other = graph.record(otherID);
        if (id > otherID || !isLinkRejected(verdict) || !other?.entity) continue;
        const names = knownNamesOf(other.handle);
        const shared = knownNamesOf(member.handle).filter((name) => names.includes(name));
        if (shared.length === 0 || evidenceBetween(member.handle, other.handle).findings.length === 0) continue;
        for (const name of shared)
          getOrMake(known, name, () => new Set())
            .add(id)
            .add(otherID);
      }
    }
    this.#version = verdicts.version;
    this.#known = known;
    this.#names.clear();
    return known;
  }
}
