/*
 * Turns the verdicts of a request into a proposal for the case on screen. The case's own actions,
 * the pairs already linked in the entity and a test for further pairs all go to `resolveProposal`,
 * which does the matching.
 */
import { pairsOf } from '../../../lib/entity-graph.ts';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import { buildReviewActions, resolveProposal } from '../../../review/decisions/actions.ts';
import type { ReviewCaseRequest } from '../../../review/decisions/controller.ts';
import type { ReviewProposal } from '../../../review/decisions/review-state.ts';
import type { ReviewCase } from '../../../review/engine.ts';
import { bareRecordId } from '../../../review/impact.ts';

/** What a request proposes for its case: any two records of the entity on screen may be linked. */
export function proposalOf(
  { token, verdicts = [], note }: ReviewCaseRequest,
  reviewCase: ReviewCase,
  entity: ReviewEntity,
): ReviewProposal {
  const recordIds = new Set(entity.records.map(({ id }) => id));
  // The set holds the entity's own record ids, so an id is reduced to its bare form before it is
  // looked up.
  const isDrawn = (id: string) => recordIds.has(bareRecordId(id));
  const resolved = resolveProposal(
    buildReviewActions(reviewCase),
    pairsOf(entity.edges),
    verdicts,
    (a, b) => isDrawn(a) && isDrawn(b),
  );
  // An empty or absent note leaves the key out altogether.
  return { token, ...resolved, ...(note && { note }) };
}
