import type { Edges } from './edges.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';
import type { WaitingRecords } from './waiting-records.ts';

/** Records that were submitted together stay together, whatever the rules say: each is bound to the one before it. */
export class Chains {
  readonly #parts;

  constructor(parts: {
    graph: EntityGraph;
    edges: Edges;
    verdicts: PairTable<Verdict>;
    waiting: WaitingRecords;
  }) {
    this.#parts = parts;
  }

  bind(members: readonly Member[]): void {
    for (const [index, member] of members.entries()) if (index > 0) this.#bindPair(members[index - 1]!, member);
  }

  /** The record goes: its neighbours hold on to each other. */
  mend({ id }: Pick<Member, 'id'>): void {
    const { edges, graph } = this.#parts;
    const neighbours: Member[] = [];
    for (const [partnerID, bond] of [...edges.bonds.of(id)]) {
      const neighbour = graph.record(partnerID);
      if (bond === 'STATIC' && neighbour) neighbours.push(neighbour);
      edges.bonds.delete(id, partnerID);
    }
    this.bind(neighbours);
  }

  #bindPair(a: Member, b: Member): void {
    const { edges, verdicts, waiting } = this.#parts;
    if (edges.bonds.get(a.id, b.id) || isLinkRejected(verdicts.get(a.id, b.id))) return;
    if (a.entity && a.entity === b.entity && a.entity.lockedBy === null) {
      edges.makeBond(a, b, 'STATIC');
      return;
    }
    edges.bonds.put(a.id, b.id, 'STATIC');
    // A record that is still to be linked follows its bonds then.
    if (a.entity && b.entity) waiting.linkAgain(b);
  }
}
