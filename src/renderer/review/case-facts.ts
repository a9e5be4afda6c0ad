import {
  buildFingerprintModel,
  type CoherenceTier,
  deriveCoherenceTier,
  type FingerprintModel,
} from '../../shared/fingerprint.ts';
import { computeGoldenRecord, type GoldenRecord } from '../../shared/golden-record.ts';
import { fieldById, preferredValue, summarize } from '../../shared/record-fields.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { hasManualJoin, isManualCase, type ReviewEntity } from './case-entities.ts';
import type { ReviewCase, ReviewLink } from './engine.ts';
import { analyzeReviewImpact, bareRecordId, type ReviewImpact, splitComponents } from './impact.ts';

/** What the queue tells of a case. */
export interface ReviewCaseFacts {
  /** The records are gone: nothing else is known. */
  stale: boolean;
  /** The number of records. */
  size: number;
  label: string;
  email: string;
  /** Of those who give the case its name. */
  golden: GoldenRecord | null;
  model: FingerprintModel | null;
  tier: CoherenceTier;
  impact: ReviewImpact | null;
  linkCount: number;
}

/** Every link that the case asks about, candidate by candidate. */
export function caseLinks({ candidates }: Pick<ReviewCase, 'candidates'>): ReviewLink[] {
  return candidates.flatMap(({ links }) => links);
}

/** What rejecting every link of the case does; a case made by hand for two entities asks about joining them. */
export function caseImpact(reviewCase: Pick<ReviewCase, 'candidates'>, entity: ReviewEntity): ReviewImpact {
  const impact = analyzeReviewImpact(entity.records, entity.edges, caseLinks(reviewCase));
  if (!isManualCase(reviewCase)) return impact;
  const sizes = new Map<string, number>();
  for (const entityId of entity.entityOf?.values() ?? []) sizes.set(entityId, (sizes.get(entityId) ?? 0) + 1);
  if (!hasManualJoin(reviewCase) && sizes.size < 2) return impact;
  const parts = sizes.size > 0 ? [...sizes.values()].sort((a, b) => b - a) : impact.parts;
  return { kind: 'join', parts, groups: impact.groups };
}

/**
 * What a case is called by: the golden record of the largest part of its own entity that stays together whatever is decided.
 * That of all records would have a father's date of birth beside his son's e-mail address, as if they were one person.
 */
export function caseGoldenRecord(
  reviewCase: Pick<ReviewCase, 'candidates'>,
  { id: entityId, records, edges, entityOf }: ReviewEntity,
  config: SchemaConfig,
): GoldenRecord {
  const own = entityOf ? records.filter(({ id }) => entityOf.get(bareRecordId(id)) === entityId) : records;
  const positions = new Map(own.map(({ id }, at) => [id, at]));
  const [largest, ...others] = splitComponents(own, edges, caseLinks(reviewCase)).sort(
    (a, b) => b.length - a.length || positions.get(a[0]!)! - positions.get(b[0]!)!,
  );
  const named = new Set(largest);
  return computeGoldenRecord(others.length > 0 ? own.filter(({ id }) => named.has(id)) : own, config);
}

export function reviewCaseFacts(
  reviewCase: ReviewCase,
  entity: ReviewEntity | null,
  config: SchemaConfig,
  axisIds: readonly string[],
): ReviewCaseFacts {
  const linkCount = caseLinks(reviewCase).length;
  if (!entity) {
    const nothing = { golden: null, model: null, impact: null, tier: 'strong' } as const;
    return { stale: true, size: 0, label: '', email: '', linkCount, ...nothing };
  }
  const golden = caseGoldenRecord(reviewCase, entity, config);
  const model = buildFingerprintModel(entity, config, axisIds);
  const emailField = fieldById(config, 'email');
  return {
    stale: false,
    size: entity.records.length,
    label: summarize(golden, config),
    email: emailField ? preferredValue(golden, emailField) : '',
    golden,
    model,
    tier: deriveCoherenceTier(model.distinctByFieldId, axisIds, entity.records.length),
    impact: caseImpact(reviewCase, entity),
    linkCount,
  };
}
