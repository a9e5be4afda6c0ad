import type { Entity, EntityGraph, Member } from './entity-graph.ts';
import type { PairTable } from './pair-table.ts';
import type { Verdict } from './verdict.ts';

type Pair = { a: Member; b: Member };

/** Why the entities of two records can't be joined by a reviewer either. */
export interface Obstacle extends Pair {
  reason: 'contradiction' | 'rejection';
}

/** A reviewer may know better than some of the rules, but not than the values that an entity has only once. */
export function obstacleBetween(
  { graph, verdicts }: { graph: EntityGraph; verdicts: PairTable<Verdict> },
  a: Entity,
  b: Entity,
): Obstacle | null {
  const contradiction = contradictionBetween(graph, a, b);
  if (contradiction) return { reason: 'contradiction', ...contradiction };
  const rejected = rejectedPair({ graph, verdicts }, a, b);
  return rejected && { reason: 'rejection', ...rejected };
}

/** Names two records that can't be one party. */
export function contradictionBetween(graph: EntityGraph, a: Entity, b: Entity): Pair | null {
  const { fitsByHand } = graph.index;
  if (fitsByHand(graph.marksOf(a), graph.marksOf(b))) return null;
  const marksOfMember = (member: Member) => [graph.valuesOf(member)];
  // What two entities hold together may contradict itself where no two of their records do: dates with many errors.
  const ofA = a.members.find((member) => !fitsByHand(marksOfMember(member), graph.marksOf(b))) ?? a.members[0]!;
  const ofB = b.members.find((member) => !fitsByHand(marksOfMember(ofA), marksOfMember(member))) ?? b.members[0]!;
  return { a: ofA, b: ofB };
}

/** Two records, one of each entity, that a reviewer has told apart. */
export function rejectedPair(
  { graph, verdicts }: { graph: EntityGraph; verdicts: PairTable<Verdict> },
  a: Entity,
  b: Entity,
): Pair | null {
  if (verdicts.isEmpty) return null;
  const [fewer, other] = a.members.length < b.members.length ? [a, b] : [b, a];
  for (const member of fewer.members) {
    for (const [id, verdict] of verdicts.of(member.id)) {
      const partner = verdict === 'reject' && graph.record(id);
      if (partner && partner.entity === other) return { a: member, b: partner };
    }
  }
  return null;
}
