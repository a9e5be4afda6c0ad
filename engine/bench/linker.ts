/*
 * Links records held in memory, one at a time, to the entities of earlier records they match. The
 * index finds a record's partners and the rules that matched, the partners are grouped by entity,
 * and the strongest group is tried first. entityOf, members and marks are all keyed by handle and
 * must change together on each join. An entity bears the handle of one of its members.
 */
import type { Marks, RuleBook, Values } from '../src/matching/rule-book.ts';
import type { RecordContent } from '../src/record.ts';

/** Joins records one after the other, as the engine does in the background. Gives the entity of each. */
export function linkInMemory(
  book: RuleBook,
  records: readonly RecordContent[],
): { entities: number[]; flagged: number } {
  const entityOf: number[] = [];
  const members: number[][] = [];
  const marks: Marks[] = [];
  const index = book.createIndex((handle) => entityOf[handle]!);
  const { review } = book;
  let flagged = 0;
  records.forEach((record, handle) => {
    const values: Values = book.values(record);
    entityOf[handle] = handle;
    members[handle] = [handle];
    marks[handle] = book.consistency.marksOf(values);
    index.add(handle, values);
    // best is the most rules a single partner matched, rules the union over the group. Partners
    // matching {a, b} and {c} give best 2 and three rules.
    const groups = new Map<number, { best: number; partner: number; rules: Set<string> }>();
    for (const [partner, rules] of index.partnersOf(handle)) {
      const entity = entityOf[partner]!;
      const group = groups.get(entity) ?? { best: 0, partner, rules: new Set<string>() };
      groups.set(entity, group);
      for (const rule of rules) group.rules.add(rule);
      if (rules.length > group.best) Object.assign(group, { best: rules.length, partner });
    }
    const strongest = [...groups].sort(([a, x], [b, y]) => y.best - x.best || y.rules.size - x.rules.size || a - b);
    let isFlagged = false;
    for (const [, { partner, rules }] of strongest) {
      // Read afresh on each turn, since a join in an earlier turn may have moved this record.
      const [mine, other] = [entityOf[handle]!, entityOf[partner]!];
      if (mine === other || !book.consistency.fits(marks[mine]!, marks[other]!)) continue;
      const isWeak =
        review !== null &&
        rules.size < review.minRules &&
        ![...rules].some((rule) => review.sufficientRuleIDs.has(rule)) &&
        book.isDoubtful(index.valuesOf(handle), index.valuesOf(partner));
      if (isWeak) isFlagged = true;
      if (isWeak && review?.joinStrategy === 'defer') continue;
      // The smaller side moves, so fewer handles are rewritten. At equal size, 1 and 1, the
      // partner's entity stays.
      const [to, from] = members[mine]!.length > members[other]!.length ? [mine, other] : [other, mine];
      for (const member of members[from]!) {
        entityOf[member] = to;
        members[to]!.push(member);
      }
      members[from] = [];
      marks[to] = book.consistency.merge(marks[to]!, marks[from]!);
    }
    if (isFlagged) flagged++;
  });
  return { entities: entityOf, flagged };
}
