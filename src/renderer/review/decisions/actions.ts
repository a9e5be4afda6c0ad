import { type AdjacencyPair, pairsOf } from '../../lib/entity-graph.ts';
import type { ReviewCase, ReviewLink } from '../engine.ts';
import { bareRecordId, linkPairKey } from '../impact.ts';

/** One decision: whether two records belong together. No two actions of a case are about the same pair. */
export interface ReviewAction {
  kind: 'compare';
  id: string;
  /** Only the case's own links have one. */
  candidateEntityID?: string;
  link: ReviewLink;
  /** "added": the reviewer or an assistant has put the link under review. */
  origin: 'detected' | 'added';
}

export type ProposedVerdict = 'keep' | 'reject' | 'undecided';

/** What someone who steers the review proposes, by records. */
export interface ProposedLink {
  a: string;
  b: string;
  verdict: ProposedVerdict;
}

/** The same by the actions that it concerns. */
export interface ProposalResolution {
  /** To put under review. */
  links: ReviewLink[];
  verdicts: { id: string; verdict: ProposedVerdict }[];
}

/** The rule under which the engine keeps a link that no rule makes. */
const MANUAL_RULE = 'MANUAL';

export function buildReviewActions({ candidates }: Pick<ReviewCase, 'candidates'>): ReviewAction[] {
  return candidates.flatMap(({ entityID, links }) =>
    links.map((link) => ({
      kind: 'compare',
      id: [entityID, link.a, link.b].join(':'),
      candidateEntityID: entityID,
      link,
      origin: 'detected',
    })),
  );
}

export function addedReviewAction(link: ReviewLink): ReviewAction {
  return { kind: 'compare', id: addedActionId(link.a, link.b), link, origin: 'added' };
}

export function addedActionId(a: string, b: string): string {
  return `added:${linkPairKey(a, b)}`;
}

export function actionPairKey({ link }: ReviewAction): string {
  return linkPairKey(link.a, link.b);
}

/** A linked pair as it is put under review: an entity's edges know no scores. */
export function linkOfPair({ a, b, rules }: Pick<AdjacencyPair, 'a' | 'b' | 'rules'>): ReviewLink {
  return { a, b, rules: rules.map((id) => ({ id, score: 0 })) };
}

/** Edges for the links under review that the entity doesn't have, so that they are drawn, and hold its parts together. */
export function actionLinkEdges(actions: readonly ReviewAction[], edges: readonly string[]): string[] {
  const known = new Set(pairsOf(edges).map(({ key }) => key));
  return actions.flatMap((action) => {
    const key = actionPairKey(action);
    if (known.has(key)) return [];
    known.add(key);
    return `${bareRecordId(action.link.a)}:${bareRecordId(action.link.b)}:${MANUAL_RULE}`;
  });
}

/** `canLink` tells whether a pair without an edge may be put under review. */
export function resolveProposal(
  actions: readonly ReviewAction[],
  adjacency: readonly AdjacencyPair[],
  proposed: readonly ProposedLink[],
  canLink: (a: string, b: string) => boolean = () => false,
): ProposalResolution {
  const actionIds = new Map(actions.map((action) => [actionPairKey(action), action.id]));
  const pairs = new Map(adjacency.map((pair) => [pair.key, pair]));
  const resolution: ProposalResolution = { links: [], verdicts: [] };
  const seen = new Set<string>();
  for (const { a, b, verdict } of proposed) {
    const key = linkPairKey(a, b);
    if (seen.has(key)) continue;
    seen.add(key);
    const id = actionIds.get(key);
    const pair = pairs.get(key);
    if (id === undefined) {
      if (pair) resolution.links.push(linkOfPair(pair));
      else if (canLink(a, b)) resolution.links.push({ a: bareRecordId(a), b: bareRecordId(b), rules: [] });
      else continue;
    }
    resolution.verdicts.push({ id: id ?? addedActionId(a, b), verdict });
  }
  return resolution;
}
