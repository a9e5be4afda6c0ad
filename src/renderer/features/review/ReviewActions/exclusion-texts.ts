import type { TFunction } from 'i18next';
import { getDisplayFieldValue } from '../../../../shared/record-fields.ts';
import { getSummaryFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { recordsById } from '../../../lib/entity-graph.ts';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import type { RecordLink } from '../../../review/impact.ts';
import { tellingValue } from '../record-name.ts';
import { refusedJoinText } from '../refused-join-text.ts';

/** Eight namesakes are 28 couples: from here on, those who all exclude each other are named together. */
const MANY_COUPLES = 3;
/** Keeps a date on one line. */
const NON_BREAKING_HYPHEN = '\u2011';

export interface ExclusionText {
  text: string;
  /** It ends with names, of which the last may be cut off where there is no room. */
  isList: boolean;
}

/** What a reviewer has to know of records that can't be one party. */
export function exclusionTexts(
  t: TFunction,
  exclusions: readonly RecordLink[],
  entity: ReviewEntity,
  config: SchemaConfig,
): ExclusionText[] {
  const coupleText = ({ a, b }: RecordLink) => ({
    text: refusedJoinText(t, { reason: 'contradiction', a, b }, entity.records, config),
    isList: false,
  });
  if (exclusions.length < MANY_COUPLES) return exclusions.map(coupleText);
  return rivalries(exclusions, entity.entityOf).map((sides) => {
    const [a, b, ...others] = sides.flat() as [string, string, ...string[]];
    if (others.length === 0) return coupleText({ a, b });
    const names = namesOf([a, b, ...others], entity, config);
    const isEachAlone = sides.every((side) => side.length === 1);
    const text = t(`review.apart.${isEachAlone ? 'rivals' : 'rivalGroups'}`, {
      context: config.id,
      names: sides.map((side) => side.map((id) => names.get(id)).join(', ')).join(isEachAlone ? ', ' : ' / '),
    });
    return { text, isList: true };
  });
}

/**
 * Who excludes whom, in few lists: nobody on one side of a list can be anybody on another, and those on the same side may
 * be one. A record stands for its entity.
 */
function rivalries(exclusions: readonly RecordLink[], entityOf: ReviewEntity['entityOf']): string[][][] {
  const recordOf = new Map<string, string>();
  const rivals = new Map<string, Set<string>>();
  for (const { a, b } of exclusions) {
    const [one, other] = [a, b].map((id) => {
      const entityId = entityOf?.get(id) ?? id;
      if (!recordOf.has(entityId)) recordOf.set(entityId, id);
      return recordOf.get(entityId)!;
    }) as [string, string];
    rivals.set(one, (rivals.get(one) ?? new Set()).add(other));
    rivals.set(other, (rivals.get(other) ?? new Set()).add(one));
  }
  // Who has the same rivals is on the same side.
  const sides = [...Map.groupBy(rivals.keys(), (id) => [...rivals.get(id)!].toSorted().join()).values()];
  const exclude = ([one]: string[], [other]: string[]) => rivals.get(one!)!.has(other!);
  const lists: string[][][] = [];
  for (const [at, side] of sides.entries()) {
    for (const other of sides.slice(at + 1)) {
      if (!exclude(side, other) || lists.some((list) => list.includes(side) && list.includes(other))) continue;
      const list = [side, other];
      for (const next of sides) if (list.every((known) => exclude(known, next))) list.push(next);
      lists.push(list);
    }
  }
  return lists;
}

/** By what tells them apart: a last name that all of them have is said once. */
function namesOf(ids: readonly string[], { records }: ReviewEntity, config: SchemaConfig): Map<string, string> {
  const known = recordsById(records);
  // An e-mail address is long, and excludes nobody.
  const fieldIds = getSummaryFields(config).filter((fieldId) => fieldId !== 'email');
  const differIn = (fieldId: string, read = tellingValue) =>
    new Set(ids.map((id) => read(known.get(id) ?? {}, config, fieldId))).size > 1;
  const telling = fieldIds.filter((fieldId) => differIn(fieldId));
  const textOf = (id: string, shown: readonly string[]) => {
    const values = shown.map((fieldId) => tellingValue(known.get(id) ?? {}, config, fieldId)).filter(Boolean);
    return values.join(' ').replace(/(?<=\d)-(?=\d)/g, NON_BREAKING_HYPHEN);
  };
  const texts = ids.map((id) => textOf(id, telling));
  // Companies of one name differ in the legal form that follows it.
  const areOfOneName = telling.includes('companyName') && !differIn('companyName', getDisplayFieldValue);
  const said = areOfOneName ? sharedStart(texts).length : 0;
  return new Map(
    ids.map((id, at) => {
      const text = texts[at]!;
      const name = at === 0 ? textOf(id, fieldIds) : text.slice(said);
      const isTold = name !== '' && texts.indexOf(text) === texts.lastIndexOf(text);
      return [id, isTold ? name : `${name} (${id})`.trim()];
    }),
  );
}

/** The words that all of them begin with. */
function sharedStart([first = '', ...others]: readonly string[]): string {
  const starts = [...first.matchAll(/\s/g)].map(({ index }) => first.slice(0, index + 1));
  return starts.findLast((start) => others.every((text) => text.startsWith(start))) ?? '';
}
