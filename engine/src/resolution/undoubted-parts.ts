import type { Member } from './entity-graph.ts';
import type { ReviewQueue } from './review-queue.ts';

/** Those with whom a record is linked by more than what reviewers are still asked about, itself among them. */
export type PartOf = (member: Member) => ReadonlySet<Member>;

/** For as long as nothing changes. */
export function undoubtedParts(queue: Pick<ReviewQueue, 'raisedLinks'>): PartOf {
  const partOf = new Map<Member, ReadonlySet<Member>>();
  const divide = (members: readonly Member[]) => {
    const asked = new Set(queue.raisedLinks(members).flatMap(({ a, b }) => [`${a} ${b}`, `${b} ${a}`]));
    for (const first of members) {
      if (partOf.has(first)) continue;
      const part = new Set([first]);
      for (const member of part) {
        partOf.set(member, part);
        for (const next of member.links) if (!asked.has(`${member.id} ${next.id}`)) part.add(next);
      }
    }
  };
  return (member) => {
    if (!partOf.has(member)) divide(member.entity!.members);
    return partOf.get(member)!;
  };
}
