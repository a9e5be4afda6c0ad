import { pairsOf } from '../../../lib/entity-graph.ts';
import {
  crossesEntities,
  deferredLinkKeys,
  deferredLinks,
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
  const entities = entityOf ? new Set(entityOf.values()).size : 1;
  const [kept, rejected] = [verdicts.filter(({ keep }) => keep), verdicts.filter(({ keep }) => !keep)];
  if (triggered) {
    // Other cases may ask about what holds two records of this one: no edge is needed between them.
    const linked = new Set([...pairsOf(edges).map(({ key }) => key), ...linkKeys(caseLinks(reviewCase))]);
    const isNewLink = ({ a, b }: LinkVerdict) => !linked.has(linkPairKey(a, b));
    if (joinsDeferredCandidate(reviewCase, verdicts) || joinsEntities(entityOf, verdicts) || kept.some(isNewLink)) {
      return 'joining';
    }
    // Links that the engine had held back join nothing yet.
    const gone = [...rejected, ...deferredLinks(reviewCase)];
    if (splitComponents(records, edges, gone, reviewCase.openLinks).length > entities) return 'splitting';
  }
  // Every record is where it was.
  const deferred = deferredLinkKeys(reviewCase);
  const isApart = ({ a, b }: LinkVerdict) => deferred.has(linkPairKey(a, b)) || crossesEntities(entityOf, a, b);
  if (!rejected.every(isApart)) return 'nothingApart';
  if (kept.length === 0) return rejected.length > 0 ? 'keptApart' : 'closed';
  // Where the case was also about joining another entity, "Join confirmed" would seem to say that this was done.
  return rejected.length > 0 || entities > 1 ? 'closed' : 'kept';
}
