import { pairsOf } from '../../../lib/entity-graph.ts';
import {
  deferredLinkKeys,
  hasDeferredJoin,
  hasManualJoin,
  joinsDeferredCandidate,
  joinsEntities,
  type ReviewEntity,
} from '../../../review/case-entities.ts';
import type { LinkVerdict, ReviewCase } from '../../../review/engine.ts';
import { componentsOf, linkKeys, linkPairKey } from '../../../review/impact.ts';

/** What a decision came to. */
export type Outcome = 'joining' | 'splitting' | 'nothingApart' | 'closed' | 'keptApart' | 'kept';

/** `triggered`: the engine says that links came or went. The entity is the one that the case was decided on. */
export function resolveOutcome(
  reviewCase: ReviewCase,
  verdicts: readonly LinkVerdict[],
  triggered: boolean,
  { records, edges, entityOf }: Pick<ReviewEntity, 'records' | 'edges' | 'entityOf'>,
): Outcome {
  if (triggered) {
    const linked = new Set(pairsOf(edges).map(({ key }) => key));
    const isNewLink = ({ a, b, keep }: LinkVerdict) => keep && !linked.has(linkPairKey(a, b));
    if (joinsDeferredCandidate(reviewCase, verdicts) || joinsEntities(entityOf, verdicts) || verdicts.some(isNewLink)) {
      return 'joining';
    }
    // Links that the engine had held back join nothing yet.
    const gone = new Set([...linkKeys(verdicts.filter(({ keep }) => !keep)), ...deferredLinkKeys(reviewCase)]);
    const entities = entityOf ? new Set(entityOf.values()).size : 1;
    return componentsOf(records, edges, gone).length > entities ? 'splitting' : 'nothingApart';
  }
  if (verdicts.length === 0) return 'closed';
  if (hasDeferredJoin(reviewCase) || hasManualJoin(reviewCase) || entityOf) return 'keptApart';
  return verdicts.every(({ keep }) => keep) ? 'kept' : 'nothingApart';
}
