/*
 * Turns a review request into the proposal for its case. The request's verdicts are resolved
 * against the actions that the case allows and the pairs that the entity's edges already join.
 */
import { pairsOf } from '../../../lib/entity-graph.ts';
import type { ReviewEntity } from '../../../lib/review-deferred.ts';
import type { ReviewCase } from '../../../lib/review-engine.ts';
import { bareRecordId } from '../../../lib/review-impact.ts';
import { buildReviewActions, resolveProposal } from '../ReviewActions/actions.ts';
import type { ReviewProposal } from '../ReviewActions/review-state.ts';
import type { ReviewCaseRequest } from '../review-controller.ts';

/** What a request proposes for its case: any two records of the entity on screen may be linked. */
export function proposalOf(
  { token, verdicts = [], note }: ReviewCaseRequest,
  reviewCase: ReviewCase,
  entity: ReviewEntity,
): ReviewProposal {
  const recordIds = new Set(entity.records.map(({ id }) => id));
  // Ids are reduced to the bare record id first, as the set holds the ids of the entity's records.
  const isDrawn = (id: string) => recordIds.has(bareRecordId(id));
  const resolved = resolveProposal(
    buildReviewActions(reviewCase),
    pairsOf(entity.edges),
    verdicts,
    (a, b) => isDrawn(a) && isDrawn(b),
  );
  // An empty note adds no key at all.
  return { token, ...resolved, ...(note && { note }) };
}
