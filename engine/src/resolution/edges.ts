import { rulesOfEquals } from '../matching/evidence.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import type { Store } from './store.ts';

/**
 * Links that hold whatever the rules say: `STATIC` between records that were submitted together, `MANUAL` where a
 * reviewer kept a pair that no rule links. They outlive new versions of their records.
 */
export type Bond = 'STATIC' | 'MANUAL';

/** Edges reach callers as texts that are cut at colons, so no rule id holds one. */
export const BETWEEN_RULES = ':';

/** The edges with their rules, in the file, and the connections that they make in the graph. */
export class Edges {
  readonly bonds: PairTable<Bond>;
  readonly #graph: EntityGraph;
  readonly #linkRuleIDs: ReadonlySet<string>;
  readonly #statements;

  constructor(
    store: Store,
    graph: EntityGraph,
    bonds: PairTable<Bond>,
    { linkRuleIDs }: Pick<RuleBook, 'linkRuleIDs'>,
  ) {
    this.#graph = graph;
    this.#linkRuleIDs = linkRuleIDs;
    this.bonds = bonds;
    this.#statements = {
      put: store.prepare('INSERT OR REPLACE INTO edges VALUES (?, ?, ?)'),
      delete: store.prepare('DELETE FROM edges WHERE later = ? AND earlier = ?'),
      among: store.prepare<{ later: number; earlier: number; rules: string }>(`SELECT later, earlier, rules FROM edges
        WHERE later IN (SELECT value FROM json_each(?)) ORDER BY later, earlier`),
      between: store.prepare<{ rules: string }>('SELECT rules FROM edges WHERE later = ? AND earlier = ?'),
    };
  }

  /** The graph is loaded with the other edges: adds the bonds, as far as they have joined their records. */
  loadBonds(): void {
    for (const id of this.bonds.ids) {
      const member = this.#graph.record(id);
      for (const partnerID of this.bonds.of(id).keys()) {
        const partner = this.#graph.record(partnerID);
        if (member?.entity && member.entity === partner?.entity) this.#graph.connect(member, partner);
      }
    }
  }

  make(a: Member, b: Member, ruleIDs: readonly string[]): void {
    this.#statements.put.run(...laterFirst(a, b), ruleIDs.join(BETWEEN_RULES));
    this.#graph.connect(a, b);
  }

  /** Brings two records together, as far as they aren't. */
  link(a: Member, b: Member, ruleIDs: readonly string[]): void {
    if (a.entity !== b.entity) this.#graph.join(a.entity!, b.entity!);
    if (!this.areLinked(a, b)) this.make(a, b, ruleIDs);
  }

  /** Each with the one before it. */
  linkEquals(members: readonly Member[]): void {
    if (members.length < 2) return;
    const rules = rulesOfEquals(this.#graph.index.evidenceBetween(members[0]!.handle, members[1]!.handle).findings);
    for (const [at, member] of members.entries()) if (at > 0) this.link(members[at - 1]!, member, rules);
  }

  makeBond(a: Member, b: Member, bond: Bond): void {
    this.bonds.put(a.id, b.id, bond);
    this.#graph.connect(a, b);
  }

  /** Links `to` with the partner as `from` is. */
  copy(from: Member, to: Member, partner: Member): void {
    const bond = this.bonds.get(from.id, partner.id);
    const edge = this.#statements.between.get(...laterFirst(from, partner));
    if (edge) this.make(to, partner, edge.rules.split(BETWEEN_RULES));
    if (bond === 'MANUAL') this.makeBond(to, partner, bond);
  }

  areLinked(a: Member, b: Member): boolean {
    return a.links.includes(b);
  }

  /** Takes the edge between two records away, whatever made it, and tells whether there was one. */
  remove(a: Member, b: Member): boolean {
    this.#statements.delete.run(...laterFirst(a, b));
    // A bond may still wait for the end of a lock.
    if (this.bonds.get(a.id, b.id)) this.bonds.delete(a.id, b.id);
    const wasLinked = this.areLinked(a, b);
    if (wasLinked) this.#graph.disconnect(a, b);
    return wasLinked;
  }

  /** Takes a record out of its entity, with its edges but not its bonds. Gives the records it was linked with. */
  withdraw(member: Member): Member[] {
    for (const partner of member.links) this.#statements.delete.run(...laterFirst(member, partner));
    return this.#graph.withdraw(member);
  }

  /** `recordA:recordB:rule`, by first record, second record and rule order; `members` are all of an entity, in order. */
  textsOf(members: readonly Member[]): string[] {
    const ids = new Map(members.map(({ arrival, id }) => [arrival, id]));
    // Gathered by the earlier record of each pair, they are in order without sorting tens of thousands.
    const texts = new Map(members.map(({ arrival }) => [arrival, [] as string[]]));
    const rows = this.#statements.among.all(JSON.stringify([...ids.keys()]));
    let next = 0;
    for (const later of members) {
      for (; rows[next]?.later === later.arrival; next++) {
        const { earlier, rules } = rows[next]!;
        const pair = `${ids.get(earlier)}:${later.id}:`;
        for (const rule of this.#rulesInUse(rules)) texts.get(earlier)?.push(pair + rule);
      }
      for (const [id, bond] of this.bonds.of(later.id)) {
        const earlier = this.#graph.record(id);
        if (earlier && earlier.arrival < later.arrival && this.areLinked(earlier, later))
          texts.get(earlier.arrival)!.push(`${id}:${later.id}:${bond}`);
      }
    }
    const all: string[] = [];
    for (const ofRecord of texts.values()) for (const text of ofRecord) all.push(text);
    return all;
  }

  /** A rule that has been switched off since is no reason any more, as long as there is another one. */
  #rulesInUse(rules: string): string[] {
    const all = rules.split(BETWEEN_RULES);
    const inUse = all.filter((id) => this.#linkRuleIDs.has(id));
    return inUse.length > 0 ? inUse : all;
  }
}

function laterFirst(a: Member, b: Member): [number, number] {
  return a.arrival > b.arrival ? [a.arrival, b.arrival] : [b.arrival, a.arrival];
}
