import { getOrMake } from '../get-or-make.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';

const NOBODY: readonly string[] = [];

/**
 * Records with one name and mailbox, number, date of birth or home are of one person, unless a reviewer has said that they
 * are of several: from then on he is asked whose each further one is, and what he was asked before stays.
 */
export class ToldApart {
  readonly #parts: { graph: EntityGraph; verdicts: PairTable<Verdict> };
  /** By what these people are known by, the records that were told apart, with how many of them each was told from. */
  readonly #known = new Map<string, Map<string, number>>();
  /** What two records that were told apart are both known by. */
  readonly #pairs = new Map<string, readonly string[]>();
  /** Pairs of records of which one says something else by now. */
  readonly #changed = new Set<string>();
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
    if (names.length === 0) return false;
    const { knownNamesOf, areSureWithout } = this.#parts.graph.index;
    const others = knownNamesOf(b.handle);
    const isOnlyOfBoth = (name: string) => others.includes(name) && !this.#known.has(name);
    return !knownNamesOf(a.handle).some(isOnlyOfBoth) && !areSureWithout(names, a.handle, b.handle);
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
    for (const [otherID, verdict] of this.#parts.verdicts.of(id)) {
      if (!isLinkRejected(verdict)) continue;
      this.#changed.add(pairOf(id, otherID));
    }
  }

  settle(): void {}

  /** What changed records had said may be known here. */
  undo(): void {
    this.#known.clear();
    this.#pairs.clear();
    this.#version = -1;
  }

  #linkedRecords(ids: ReadonlyMap<string, number>): Member[] {
    return Array.from(ids.keys(), (id) => this.#parts.graph.record(id)).filter(
      (member) => !!member?.entity,
    ) as Member[];
  }

  /** What the record has in common with those who were told apart. */
  namesOf({ handle }: Member): readonly string[] {
    const known = this.#recordsByName();
    if (known.size === 0) return NOBODY;
    return getOrMake(this.#names, handle, () => {
      const { index } = this.#parts.graph;
      const names = index.knownNamesOf(handle).filter((name) => known.has(name));
      if (names.length === 0) return NOBODY;
      // Anna was told from Anna, which says nothing of Otto, who has her number.
      const isNamesake = (other: Member) => index.evidenceBetween(handle, other.handle).findings.length > 0;
      return names.filter((name) => this.#linkedRecords(known.get(name)!).some(isNamesake));
    });
  }

  #recordsByName(): ReadonlyMap<string, ReadonlyMap<string, number>> {
    const { verdicts } = this.#parts;
    if (this.#version !== verdicts.version) this.#noteVerdicts();
    if (this.#changed.size === 0) return this.#known;
    for (const pair of this.#changed) this.#note(pair);
    this.#changed.clear();
    this.#names.clear();
    return this.#known;
  }

  #noteVerdicts(): void {
    const { verdicts } = this.#parts;
    const rejected = new Set<string>();
    for (const id of verdicts.ids)
      for (const [otherID, verdict] of verdicts.of(id))
        if (id < otherID && isLinkRejected(verdict)) rejected.add(pairOf(id, otherID));
    for (const pair of rejected) if (!this.#pairs.has(pair)) this.#changed.add(pair);
    for (const pair of this.#pairs.keys()) if (!rejected.has(pair)) this.#changed.add(pair);
    this.#version = verdicts.version;
  }

  #note(pair: string): void {
    const [a, b] = pair.split(':') as [string, string];
    const isRejected = isLinkRejected(this.#parts.verdicts.get(a, b));
    const names = isRejected ? this.#namesOfBoth(a, b) : NOBODY;
    for (const name of this.#pairs.get(pair) ?? NOBODY) for (const id of [a, b]) this.#count(name, id, -1);
    for (const name of names) for (const id of [a, b]) this.#count(name, id, 1);
    if (isRejected) this.#pairs.set(pair, names);
    else this.#pairs.delete(pair);
  }

  #namesOfBoth(a: string, b: string): readonly string[] {
    const { graph } = this.#parts;
    const [member, other] = [graph.record(a), graph.record(b)].filter((record) => !!record?.entity);
    if (!member) return NOBODY;
    const { knownNamesOf, evidenceBetween } = graph.index;
    // Whoever was told from a record that has gone is still not all of those who are known by the same.
    if (!other) return knownNamesOf(member.handle);
    const names = knownNamesOf(other.handle);
    const shared = knownNamesOf(member.handle).filter((name) => names.includes(name));
    const areNamesakes = shared.length > 0 && evidenceBetween(member.handle, other.handle).findings.length > 0;
    return areNamesakes ? shared : NOBODY;
  }

  #count(name: string, id: string, change: 1 | -1): void {
    const ids = getOrMake(this.#known, name, () => new Map());
    const count = (ids.get(id) ?? 0) + change;
    if (count > 0) ids.set(id, count);
    else ids.delete(id);
    if (ids.size === 0) this.#known.delete(name);
  }
}

// No record id holds a colon.
const pairOf = (a: string, b: string) => (a < b ? `${a}:${b}` : `${b}:${a}`);
