/*
 * Turns the evidence of a case and its partition into the request for the AI service. Records are
 * looked up by bare id and each part is profiled once; both the sent profiles and the overlap of
 * every two parts are derived from those profiles. The links between two parts go under their
 * pair, each as its rules and a field-by-field comparison. Long texts and lists are cut along the
 * way, while the counts are taken before the cut.
 */
import { assessmentStatus, isPlaceholder } from '../../../../../../shared/assessment-compare.ts';
import { type AssessmentRequest, MAX_LABEL_CHARS, MAX_TEXT_CHARS } from '../../../../../../shared/ipc-contracts/ai.ts';
import {
  type Record as EntityRecord,
  fieldById,
  getFieldValue,
  promptValue,
} from '../../../../../../shared/record-fields.ts';
import { getGoldenRecordFields, getSummaryFields, type SchemaConfig } from '../../../../../../shared/use-cases.ts';
import { attributeValues } from '../../../../../lib/attribute-variation.ts';
import { compareRecords } from '../../../../../lib/compare-records.ts';
import type { ReviewActor, ReviewDecision } from '../../../../../review/engine.ts';
import type { ReviewCaseEvidence } from '../../../../../review/evidence.ts';
import { bareRecordId, linkPairKey } from '../../../../../review/impact.ts';
import type { CasePartition, PlacedLink } from './case-parts.ts';

/**
 * Limits the values per field, both in the profile of a part and among the values that two parts
 * share.
 */
const MOST_VALUES = 8;
const MOST_DECISIONS = 20;
/**
 * Per earlier decision, so a full history can hold up to 20 times as many.
 */
const MOST_VERDICTS = 200;
/** Between two parts. */
const MOST_LINKS = 200;
const MOST_RULE_CHARS = 2000;

/**
 * The `satisfies` clause makes a new kind of actor a compile error here, instead of an undefined
 * `decidedBy` in the request.
 */
const DECIDED_BY = { AGENT: 'AI', PROCESS: 'process', HUMAN: 'person' } as const satisfies Record<
  ReviewActor['kind'],
  string
>;

interface ProfileValue {
  /** As the first record writes it. */
  value: string;
  records: number;
  placeholder: boolean;
}

/**
 * Each record of the part is counted exactly once, either under one value or in `missing`, so
 * these counts add up to the size of the part.
 */
interface FieldProfile {
  /** By the form in which values compare. */
  values: ReadonlyMap<string, ProfileValue>;
  /** Records without a value. */
  missing: number;
}

/**
 * By field id. Profiles that are compared with each other must be built from the same field ids,
 * because `overlapOf` looks up each field of one in the other without a check.
 */
type PartProfile = ReadonlyMap<string, FieldProfile>;

/** What the records hold in each of the fields. */
export function profileOf(
  records: readonly EntityRecord[],
  config: SchemaConfig,
  fieldIds: readonly string[],
): PartProfile {
  return new Map(
    fieldIds.map((fieldId) => {
      const values = new Map<string, ProfileValue>();
      let missing = 0;
      for (const record of records) {
        // Only the first comparison form counts, even if a record yields several. This keeps the
        // counts equal to numbers of records.
        const [key] = attributeValues(record, config, fieldId);
        const known = key === undefined ? undefined : values.get(key);
        if (key === undefined) missing++;
        else if (known) known.records++;
        else {
          // The spelling is taken once, from the first record with this key; later ones only raise
          // the count. The placeholder check sees the text after it was cut.
          const value = sentValue(record, config, fieldId);
          values.set(key, { value, records: 1, placeholder: isPlaceholder(value) });
        }
      }
      return [fieldId, { values, missing }];
    }),
  );
}

/** A longer text would be refused, and with it every run that comes to the case. */
function sentValue(record: object, config: SchemaConfig, fieldId: string): string {
  return promptValue(record, config, fieldId).slice(0, MAX_TEXT_CHARS);
}

/** Puts a case to the AI service: the parts as counts of their values, and what speaks for and against each two. */
export function toAssessmentRequest({
  evidence,
  config,
  parts: { parts, partOf, links, pairs },
}: {
  evidence: ReviewCaseEvidence;
  config: SchemaConfig;
  parts: CasePartition;
}): AssessmentRequest {
  // Without an entity there are no records: the parts are still listed, but with zero records and
  // empty profiles.
  const records = evidence.entity?.records ?? [];
  const recordOf = new Map(records.map((record) => [bareRecordId(record.id), record]));
  const fields = getGoldenRecordFields(config);
  const fieldIds = fields.map(({ id }) => id);
  // Summary fields that are not among the sent fields are dropped, so that `identifying` names
  // nothing the service has no description of. If none is left, all sent fields are named instead.
  const naming = getSummaryFields(config).filter((id) => fieldIds.includes(id));
  // The key has to be the same for both orders of a link, since the lookup below may pass the two
  // ids swapped. If two links join the same records, the rules of the later one stay.
  const rulesOf = new Map(evidence.links.map(({ a, b, rules }) => [linkPairKey(a, b), rules]));
  const described = parts.map(({ letter, recordIds }) => {
    // An id without a record is skipped, so the number of records sent for a part can be smaller
    // than its list of ids.
    const members = recordIds.flatMap((id) => recordOf.get(bareRecordId(id)) ?? []);
    return { letter, members, profile: profileOf(members, config, fieldIds) };
  });
  const profileOfPart = new Map(described.map(({ letter, profile }) => [letter, profile]));

  return {
    useCase: config.id,
    fields: fields.map(({ id, label, group, type }) => ({ id, label, ...(group && { group }), type })),
    identifying: naming.length > 0 ? naming : fieldIds,
    entity: { records: records.length, parts: parts.length, sources: sourcesOf(records, config) },
    rules: Object.fromEntries(
      [...rulesOf.values()].flat().map(({ id, description = '' }) => [id, description.slice(0, MOST_RULE_CHARS)]),
    ),
    parts: described.map(({ letter, members, profile }) => ({
      part: letter,
      records: members.length,
      sources: sourcesOf(members, config),
      profile: sentProfile(profile),
    })),
    pairs: pairs.map(([a, b]) => ({
      a,
      b,
      links: links
        .flatMap((link) => {
          const ends = endsIn(link, a, b);
          if (!ends) return [];
          // The ends are already in the order of the pair, so `left` belongs to part `a`. A record
          // that can't be found is replaced by an empty one, and the link is still sent.
          const [left, right] = ends.map((id) => recordOf.get(bareRecordId(id)) ?? NO_RECORD);
          const rules = rulesOf.get(linkPairKey(...ends)) ?? [];
          return [{ rules: rules.map(({ id }) => id), comparison: sentComparison(left!, right!, config) }];
        })
        .slice(0, MOST_LINKS),
      ...overlapOf(profileOfPart.get(a)!, profileOfPart.get(b)!),
    })),
    history: evidence.history.slice(0, MOST_DECISIONS).map((decision) => earlierDecision(decision, partOf)),
  };
}

const NO_RECORD: EntityRecord = { id: '', source: '' };

/** The records of a link between two parts, that of part `a` first; null for a link that is elsewhere. */
function endsIn({ partA, partB, ...link }: PlacedLink, a: string, b: string): [string, string] | null {
  // A redundant link has the same letter on both ends, and a pair has two different ones, so such
  // links match neither line and are not sent.
  if (partA === a && partB === b) return [link.a, link.b];
  return partA === b && partB === a ? [link.b, link.a] : null;
}

function sentComparison(a: EntityRecord, b: EntityRecord, config: SchemaConfig) {
  // Passing `sentValue` makes the comparison work with the same shortened texts that the profiles
  // hold. The status is then worked out from these texts too.
  return compareRecords(a, b, config, sentValue).map(({ id, status, ...texts }) => ({
    field: id,
    ...texts,
    status: assessmentStatus(status, texts.a, texts.b),
  }));
}

function sentProfile(profile: PartProfile) {
  // A field that no record of the part fills is left out altogether, and its `missing` count with
  // it.
  return Array.from(profile, ([field, { values, missing }]) => ({
    field,
    values: mostFrequent([...values.values()], ({ records }) => records).map(({ value, records, placeholder }) => ({
      value,
      records,
      ...(placeholder && { placeholder }),
    })),
    missing,
  })).filter(({ values }) => values.length > 0);
}

/** What two parts have in common, field by field, and the fields in which they have nothing in common. */
function overlapOf(a: PartProfile, b: PartProfile) {
  const shared: { field: string; values: { value: string; a: number; b: number }[] }[] = [];
  const disjoint: string[] = [];
  for (const [field, { values }] of a) {
    // Placeholders are removed first, so two parts that share nothing but a placeholder don't
    // count as agreeing. The full maps are used here, so a value beyond the sent limit can still
    // be found in common.
    const [own, others] = [values, b.get(field)!.values].map((side) =>
      [...side].filter(([, value]) => !value.placeholder),
    );
    // A field that one side doesn't really fill says nothing for or against, so it lands in
    // neither list.
    if (own!.length === 0 || others!.length === 0) continue;
    const countInB = new Map(others!.map(([key, { records }]) => [key, records]));
    const common = own!.flatMap(([key, { value, records }]) => {
      const count = countInB.get(key);
      return count === undefined ? [] : [{ value, a: records, b: count }];
    });
    // One common value is enough for `shared`, whatever else differs. With 10 records in one part
    // and 1 in the other, a value ranks by 11.
    if (common.length > 0) shared.push({ field, values: mostFrequent(common, (value) => value.a + value.b) });
    else disjoint.push(field);
  }
  return { shared, disjoint };
}

function mostFrequent<Value extends { value: string }>(values: readonly Value[], countOf: (value: Value) => number) {
  // Equal counts are ordered by the text, so the cut doesn't depend on the order of the records.
  // Of nine values with one record each, the last by collation drops out.
  const { compare } = new Intl.Collator();
  return values.toSorted((x, y) => countOf(y) - countOf(x) || compare(x.value, y.value)).slice(0, MOST_VALUES);
}

function sourcesOf(records: readonly EntityRecord[], config: SchemaConfig): Record<string, number> {
  const counts = new Map<string, number>();
  // If the configuration has no source field, the result is an empty object. Labels are counted
  // after they are cut, so sources that differ only beyond the cut are added up as one.
  for (const record of fieldById(config, 'source') ? records : []) {
    const source = getFieldValue(record, 'source').slice(0, MAX_LABEL_CHARS);
    if (source) counts.set(source, (counts.get(source) ?? 0) + 1);
  }
  return Object.fromEntries(counts);
}

/** Notes of automatic decisions list every link, and can be longer than what is taken. */
function earlierDecision({ decidedAt, actor, verdicts, reason }: ReviewDecision, partOf: CasePartition['partOf']) {
  // Earlier verdicts are restated in the letters of today's parts. A record that has since left
  // the entity, or never was in it, reads "outside".
  const partNow = (recordId: string) => partOf.get(bareRecordId(recordId)) ?? 'outside';
  return {
    decidedAt: decidedAt.slice(0, 10),
    decidedBy: DECIDED_BY[actor.kind],
    verdicts: verdicts.slice(0, MOST_VERDICTS).map(({ a, b, keep }) => ({ a: partNow(a), b: partNow(b), kept: keep })),
    note: (reason ?? '').slice(0, MAX_TEXT_CHARS),
  };
}
