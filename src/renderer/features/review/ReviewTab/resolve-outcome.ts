import { pairsOf } from '../../../lib/entity-graph.ts';
import {
  deferredLinks,
  hasDeferredJoin,
  hasManualJoin,
  joinsDeferredCandidate,
  joinsEntities,
  type ReviewEntity,
} from '../../../review/case-entities.ts';
import { caseLinks } from '../../../review/case-facts.ts';
import type { LinkVerdict, ReviewCase } from '../../../review/engine.ts';
import { linkKeys, linkPairKey, splitComponents } from '../../../review/impact.ts';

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
    // Other cases may ask about what holds two records of this one: no edge is needed between them.
    const linked = new Set([...pairsOf(edges).map(({ key }) => key), ...linkKeys(caseLinks(reviewCase))]);
    const isNewLink = ({ a, b, keep }: LinkVerdict) => keep && !linked.has(linkPairKey(a, b));
    if (joinsDeferredCandidate(reviewCase, verdicts) || joinsEntities(entityOf, verdicts) || verdicts.some(isNewLink)) {
      return 'joining';
    }
    // Links that the engine had held back join nothing yet.
    const gone = [...verdicts.filter(({ keep }) => !keep), ...deferredLinks(reviewCase)];
    const entities = entityOf ? new Set(entityOf.values()).size : 1;
    return splitComponents(records, edges, gone, reviewCase.openLinks).length > entities ? 'splitting' : 'nothingApart';
  }
  if (verdicts.length === 0) return 'closed';
  if (hasDeferredJoin(reviewCase) || hasManualJoin(reviewCase) || entityOf) return 'keptApart';
  return verdicts.every(({ keep }) => keep) ? 'kept' : 'nothingApart';
}
