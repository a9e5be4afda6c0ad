import type { Member } from './entity-graph.ts';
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
    for (const part of partsOf(members, isUndoubted)) {
      const parts =
        toldApart && isDoubted?.(part)
          ? partsOf(part, (member, next) => isUndoubted(member, next) && toldApart.areSure(member, next))
          : [part];
      for (const one of parts) for (const member of one) partOf.set(member, one);
    }
  };
  return (member) => {
    if (!partOf.has(member)) divide(member.entity!.members);
    return partOf.get(member)!;
  };
}

function partsOf(members: Iterable<Member>, isLinked: (member: Member, next: Member) => boolean): Set<Member>[] {
  const parts: Set<Member>[] = [];
  const seen = new Set<Member>();
  for (const first of members) {
    if (seen.has(first)) continue;
    const part = new Set([first]);
    for (const member of part) {
      seen.add(member);
      for (const next of member.links) if (isLinked(member, next)) part.add(next);
    }
    parts.push(part);
  }
  return parts;
}
