/*
 * Finds a verdict for each link of one review case with the help of an AI service, while the case
 * itself stays untouched. The evidence is split into parts first, and a case that needs no
 * question returns before anything is sent. Otherwise earlier decisions join the evidence, the
 * request goes out through the injected `assess`, and the scores it brings back become verdicts.
 * The result's shape steers the caller: with an `outcome` there is nothing to decide, without one
 * the links carry verdicts, and null means that the work was cancelled.
 */
import type { AiOutcome, AssessmentRequest, AssessmentResult } from '../../../../../../shared/ipc-contracts/ai.ts';
import { pairKey } from '../../../../../lib/entity-graph.ts';
import type { ReviewEntity } from '../../../../../review/case-entities.ts';
import { caseLinks } from '../../../../../review/case-facts.ts';
import type { ReviewCase, ReviewDecision, ReviewEngine } from '../../../../../review/engine.ts';
import { buildReviewCaseEvidence } from '../../../../../review/evidence.ts';
import { bareRecordId, type RecordLink } from '../../../../../review/impact.ts';
import { listReviewDecisions } from '../../../../../review/queue.ts';
import { toAssessmentRequest } from '../assessment/assessment-request.ts';
import { type CasePartition, caseParts } from '../assessment/case-parts.ts';
import { type AssessmentThresholds, decideParts } from '../assessment/decide-parts.ts';
import type { AssessedLink, Assessment, PartSummary, StopReason } from './report.ts';

const HISTORY_LIMIT = 20;

export type Assess = (request: AssessmentRequest) => Promise<AiOutcome<AssessmentResult>>;

/** Why nothing is decided; `stopReason` ends the run. */
export interface Unjudged extends Assessment {
  /**
   * The run tells this type from a plain Assessment by the mere presence of `outcome`, so a result
   * that can be decided must not carry that property.
   */
  outcome: 'left' | 'error';
  detail: string;
  stopReason?: StopReason;
}

/**
 * Keeps the order of the links, which assessCase relies on when it matches verdicts to them by
 * position.
 */
export function undecided(links: readonly RecordLink[]): AssessedLink[] {
  return links.map(({ a, b }) => ({ a, b, keep: null, basis: 'none' }));
}

/** Has an AI service judge which parts of the entity belong together. Null when that was cancelled. */
export async function assessCase({
  engine,
  reviewCase,
  entity,
  descriptions,
  thresholds,
  assess,
  signal,
}: {
  engine: ReviewEngine;
  reviewCase: ReviewCase;
  entity: ReviewEntity;
  /** Of the rules. */
  descriptions: ReadonlyMap<string, string>;
  thresholds: AssessmentThresholds;
  assess: Assess;
  signal: AbortSignal;
}): Promise<Assessment | Unjudged | null> {
  const { config } = engine;
  const links = undecided(caseLinks(reviewCase));
  // The history stays empty here because the parts need only the components; it is read later,
  // once it is certain that a request will be made.
  const evidence = buildReviewCaseEvidence({ reviewCase, entity, config, descriptions, history: [] });
  const placement = caseParts(evidence.components, links);
  if (placement.kind === 'leave') return { outcome: 'left', detail: placement.reason, links };
  if (placement.kind === 'single') {
    return { links: links.map((link) => ({ ...link, keep: true, basis: 'redundant' })), nothingComesApart: true };
  }

  const partition = placement.parts;
  const parts = summarizeParts(partition, links);
  const history = await earlierDecisions(engine, entity);
  if (signal.aborted) return null; // nothing may be sent any more
  const answer = await assess(toAssessmentRequest({ evidence: { ...evidence, history }, config, parts: partition }));
  // The abort may have come while the service was answering. A late answer is dropped, so that no
  // verdicts reach the claim.
  if (signal.aborted) return null;
  if (!answer.ok) {
    const { code, detail } = answer;
    if (code === 'cancelled') return null;
    if (code === 'too-large') return { outcome: 'left', detail: code, links, parts };
    // Only these two codes end the run at once. Other errors are counted by the run, which stops
    // when too many follow each other.
    const stopReason = code === 'unauthorized' || code === 'rate-limited' ? { stopReason: code } : {};
    return { outcome: 'error', detail, links, parts, ...stopReason };
  }

  const { model, pairs: scores } = answer.result;
  const decision = decideParts(partition, scores, thresholds);
  // Links, partition links and verdicts are matched by index, so all three must keep the same
  // order. Without a decision the spread adds nothing, and the links stay at `keep: null`. The
  // scores are reported either way.
  const known = {
    model,
    parts,
    pairs: scores.map(({ a, b, score, confidence }) => ({
      a,
      b,
      score,
      confidence,
      call: decision.calls.get(pairKey(a, b)) ?? ('unsure' as const),
    })),
    links: partition.links.map(({ partA, partB }, at) => ({
      ...links[at]!,
      ...(decision.ok && decision.verdicts[at]),
      parts: [partA, partB] as const,
    })),
  };
  if (decision.ok) return known;
  return { ...known, outcome: decision.reason === 'missing-answer' ? 'error' : 'left', detail: decision.reason };
}

/** Context for the judgement, which is possible without. */
async function earlierDecisions(engine: ReviewEngine, { records }: ReviewEntity): Promise<ReviewDecision[]> {
  try {
    const recordIds = records.map(({ id }) => id);
    return (await listReviewDecisions(engine, { recordIds, limit: HISTORY_LIMIT })).decisions;
  } catch (error) {
    console.error('[review] could not read the earlier decisions for an assessment:', error);
    return [];
  }
}

/** A part is known best by a record that the case asks about. */
export function summarizeParts({ parts }: CasePartition, links: readonly RecordLink[]): PartSummary[] {
  // If a part holds r7 and r9 and the only link joins r3 and r9, the example is r9, though r7
  // comes first in the part. A part that no link touches falls back to its first record.
  const ends = links.flatMap(({ a, b }) => [bareRecordId(a), bareRecordId(b)]);
  return parts.map(({ letter, recordIds }) => {
    const members = new Set(recordIds.map(bareRecordId));
    const example = ends.find((id) => members.has(id)) ?? recordIds[0] ?? '';
    return { letter, records: recordIds.length, example };
  });
}
