/*
 * Condenses review cases into plain data at two depths: a short row for each case in a queue, and
 * the full evidence for deciding one. Both begin by loading the case's entity, and a null entity
 * marks the result as stale. The queue path turns a failed read into such a null, while the
 * evidence path lets it reject. There, the entity, the rule descriptions and the past decisions
 * are gathered first, then handed to a builder that makes no requests itself.
 */
import { parseDateTime } from '../../shared/date-time.ts';
import { mapWithPool } from '../../shared/pool.ts';
import { type Entity, type Record as EntityRecord, summarize } from '../../shared/record-fields.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { compareRecords, comparisonSummary, type FieldComparison } from '../lib/compare-records.ts';
import { type AdjacencyPair, pairsOf } from '../lib/entity-graph.ts';
import { isManualCase, loadReviewEntity, type ReviewEntity } from './case-entities.ts';
import { caseGoldenRecord, caseImpact, caseLinks } from './case-facts.ts';
import type { ReviewActor, ReviewCase, ReviewDecision, ReviewEngine } from './engine.ts';
import { analyzeReviewImpact, bareRecordId, linkKeys, type ReviewImpact, splitComponents } from './impact.ts';
import { listReviewDecisions } from './queue.ts';

// What assistants read of cases. It comes from the functions that draw the review, so they see what people see.

const SUMMARY_CONCURRENCY = 6;
/**
 * The letters run out after 26 parts: the 27th, at index 26, is called "27".
 */
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
/**
 * One page of decisions is read and its cursor dropped, so anything beyond it stays out of the
 * evidence.
 */
const HISTORY_LIMIT = 20;

/** A row of the queue. */
export interface ReviewCaseSummary {
  id: string;
  status: ReviewCase['status'];
  createdAt: string;
  /**
   * A creation time that lies ahead of `now`, or can't be parsed, counts as 0.
   */
  ageMs: number;
  recordIDs: string[];
  /** Null when the case's records are gone. */
  entityId: string | null;
  entityLabel: string;
  entityRecordCount: number;
  claimedBy: ReviewActor | null;
  claimedAt: string | null;
  links: { a: string; b: string; rules: string[]; deferred: boolean }[];
  /**
   * Null when stale, whereas the evidence then holds an impact of kind "none".
   */
  ifAllRejected: Pick<ReviewImpact, 'kind' | 'parts'> | null;
  stale: boolean;
}

/** One entity read a case: ask for a page at a time. A case whose entity can't be read is described as stale. */
export function describeReviewCases(
  engine: ReviewEngine,
  cases: readonly ReviewCase[],
  now = Date.now(),
): Promise<ReviewCaseSummary[]> {
  return mapWithPool(cases, SUMMARY_CONCURRENCY, async (reviewCase) => {
    // Caught for each case, so that one unreadable entity doesn't reject the whole page.
    const entity = await loadReviewEntity(engine, reviewCase).catch(() => null);
    return summaryOf(reviewCase, entity, engine.config, now);
  });
}

function summaryOf(
  reviewCase: ReviewCase,
  entity: ReviewEntity | null,
  config: SchemaConfig,
  now: number,
): ReviewCaseSummary {
  const { id, status, createdAt, recordIDs, claimedBy, claimedAt } = reviewCase;
  const impact = entity && caseImpact(reviewCase, entity);
  return {
    id,
    status,
    createdAt,
    ageMs: Math.max(0, now - (parseDateTime(createdAt) ?? now)),
    recordIDs,
    entityId: entity?.id ?? null,
    entityLabel: entity ? summarize(caseGoldenRecord(reviewCase, entity, config), config) : '',
    entityRecordCount: entity?.records.length ?? 0,
    claimedBy: claimedBy ?? null,
    claimedAt: claimedAt ?? null,
    links: reviewCase.candidates.flatMap(({ deferred = false, links }) =>
      links.map(({ a, b, rules }) => ({ a, b, rules: rules.map((rule) => rule.id), deferred })),
    ),
    ifAllRejected: impact && { kind: impact.kind, parts: impact.parts },
    stale: !entity,
  };
}

/** Everything that a case is decided on. */
export interface ReviewCaseEvidence {
  case: ReviewCase;
  entity: {
    id: string;
    label: string;
    recordCount: number;
    records: Entity['records'];
    edges: Entity['edges'];
  } | null;
  links: {
    a: string;
    b: string;
    candidateEntityId: string;
    deferred: boolean;
    rules: { id: string; description?: string; score: number }[];
    /** Empty when a record isn't in the entity. */
    comparison: { field: string; a: string; b: string; status: FieldComparison['status'] }[];
    matching: number;
    conflicting: number;
    /** Only this link. */
    ifRejected: Pick<ReviewImpact, 'kind' | 'parts'>;
  }[];
  /** What else links the entity's records. */
  otherLinks: Pick<AdjacencyPair, 'a' | 'b' | 'rules'>[];
  ifAllRejected: ReviewImpact;
  /** What the entity falls into without the case's links, the largest part first. */
  components: { letter: string; recordIds: string[] }[];
  /** Those that a case made by hand may join. */
  entities?: { id: string; recordIds: string[] }[];
  /** Earlier decisions on the records, the newest first. */
  history: readonly ReviewDecision[];
  stale: boolean;
}

export async function loadReviewCaseEvidence(
  engine: ReviewEngine,
  reviewCase: ReviewCase,
): Promise<ReviewCaseEvidence> {
  const entity = await loadReviewEntity(engine, reviewCase);
  const descriptions = await engine.ruleDescriptions();
  // Without an entity this is empty, and listReviewDecisions then returns no decisions without
  // asking the engine.
  const recordIds = entity?.records.map(({ id }) => id) ?? [];
  const { decisions } = await listReviewDecisions(engine, { recordIds, limit: HISTORY_LIMIT });
  return buildReviewCaseEvidence({ reviewCase, entity, config: engine.config, descriptions, history: decisions });
}

export function buildReviewCaseEvidence({
  reviewCase,
  entity,
  config,
  descriptions,
  history,
}: {
  reviewCase: ReviewCase;
  entity: ReviewEntity | null;
  config: SchemaConfig;
  descriptions: ReadonlyMap<string, string>;
  history: readonly ReviewDecision[];
}): ReviewCaseEvidence {
  // Empty lists let a stale case take the same path: its links are still listed, with no
  // comparison and an impact without parts.
  const { records, edges } = entity ?? { records: [], edges: [] };
  const asked = caseLinks(reviewCase);
  // These keys ignore versions and the order of a and b, so a case link from "r1:2" to "r2" also
  // keeps the pair r2, r1 out of `otherLinks`.
  const askedKeys = linkKeys(asked);
  const recordOf = new Map(records.map((record) => [bareRecordId(record.id), record]));
  const compare = (a: EntityRecord | undefined, b: EntityRecord | undefined) =>
    a && b ? compareRecords(a, b, config) : [];
  return {
    case: reviewCase,
    entity: entity && {
      id: entity.id,
      label: summarize(caseGoldenRecord(reviewCase, entity, config), config),
      recordCount: records.length,
      records,
      edges,
    },
    links: reviewCase.candidates.flatMap(({ entityID, deferred = false, links }) =>
      links.map(({ a, b, rules }) => {
        const rows = compare(recordOf.get(bareRecordId(a)), recordOf.get(bareRecordId(b)));
        // Only this link is taken out of the whole entity, so the results don't add up: in a
        // circle of a, b and c, removing any one link gives "none" with parts [3], but removing
        // a–b and c–a together peels a off, with parts [2, 1].
        const { kind, parts } = analyzeReviewImpact(records, edges, [{ a, b }]);
        return {
          a,
          b,
          candidateEntityId: entityID,
          deferred,
          rules: rules.map(({ id, score }) => {
            // A rule without a description still shows its id and score; the field is left out.
            const description = descriptions.get(id);
            return { id, ...(description && { description }), score };
          }),
          comparison: rows.map(({ id, ...row }) => ({ field: id, ...row })),
          ...comparisonSummary(rows),
          ifRejected: { kind, parts },
        };
      }),
    ),
    otherLinks: pairsOf(edges).flatMap(({ key, a, b, rules }) => (askedKeys.has(key) ? [] : { a, b, rules })),
    ifAllRejected: entity ? caseImpact(reviewCase, entity) : analyzeReviewImpact([], [], []),
    components: splitComponents(records, edges, asked).map((recordIds, at) => ({
      letter: LETTERS[at] ?? String(at + 1),
      recordIds,
    })),
    ...(entity?.entityOf && isManualCase(reviewCase) && { entities: recordsByEntity(entity.entityOf) }),
    history,
    stale: !entity,
  };
}

/**
 * The first loop gives each entity an empty list before the second fills them, which is why the
 * lookup can't miss. With r1 in e1, r2 in e2 and r3 in e1, the result is e1 with r1 and r3, then
 * e2 with r2.
 */
function recordsByEntity(entityOf: ReadonlyMap<string, string>): { id: string; recordIds: string[] }[] {
  const entities = new Map<string, string[]>();
  for (const entityId of entityOf.values()) entities.set(entityId, []);
  for (const [recordId, entityId] of entityOf) entities.get(entityId)!.push(recordId);
  return Array.from(entities, ([id, recordIds]) => ({ id, recordIds }));
}

/** The same for two reads of an entity that hasn't changed between them. */
export function entitySignature({ id, records, edges }: Entity): string {
  // Sorting makes the order of records and edges irrelevant. The edges are copied first, because
  // sort works in place and would reorder the caller's entity. Of the records only the ids count,
  // not their fields.
  return JSON.stringify([id, records.map((record) => record.id).sort(), [...edges].sort()]);
}
