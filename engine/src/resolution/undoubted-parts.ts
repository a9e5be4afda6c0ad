import { connectedParts, type Member } from './entity-graph.ts';
import type { ReviewQueue } from './review-queue.ts';
import type { ToldApart } from './told-apart.ts';

/** Those with whom a record is linked by more than what reviewers are still asked about, itself among them. */
export type PartOf = (member: Member) => ReadonlySet<Member>;

/** For as long as nothing changes. `isDoubted`: although nobody is asked about such a part, not all of it may be one. */
export function undoubtedParts(
  queue: Pick<ReviewQueue, 'raisedLinks'>,
  { toldApart, isDoubted }: { toldApart?: ToldApart; isDoubted?: (part: ReadonlySet<Member>) => boolean } = {},
): PartOf {
  const partOf = new Map<Member, ReadonlySet<Member>>();
  const divide = (members: readonly Member[]) => {
    const asked = new Set(queue.raisedLinks(members).flatMap(({ a, b }) => [`${a}:${b}`, `${b}:${a}`]));
    const isUndoubted = (member: Member, next: Member) => !asked.has(`${member.id}:${next.id}`);
    for (const connected of connectedParts(members, isUndoubted)) {
      const part = new Set(connected);
      const parts =
        toldApart && isDoubted?.(part)
          ? connectedParts(part, (member, next) => isUndoubted(member, next) && toldApart.areSure(member, next))
          : [part];
      for (const one of parts.map((members) => new Set(members))) for (const member of one) partOf.set(member, one);
    }
  };
  return (member) => {
    if (!partOf.has(member)) divide(member.entity!.members);
    return partOf.get(member)!;
  };
}
