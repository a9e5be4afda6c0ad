import { type CoherenceTier, defaultAxisIds } from '../../../../../../shared/fingerprint.ts';
import { mapWithPool } from '../../../../../../shared/pool.ts';
import { loadReviewEntity, type ReviewEntity } from '../../../../../review/case-entities.ts';
import { type ReviewCaseFacts, reviewCaseFacts } from '../../../../../review/case-facts.ts';
import type { ReviewCase, ReviewEngine } from '../../../../../review/engine.ts';
import type { ReviewImpact } from '../../../../../review/impact.ts';
import { listReviewCases } from '../../../../../review/queue.ts';

/** What rejecting a case may do to its entity. Cases that ask about a join are made by hand, and left to people. */
export const IMPACT_KINDS = ['separate', 'split', 'peel', 'none'] as const satisfies readonly ReviewImpact['kind'][];
export const COHERENCE_TIERS = ['strong', 'moderate', 'weak'] as const satisfies readonly CoherenceTier[];

/** The cases that a run may handle. */
export interface AutoResolveFilters {
  /** Of the entity, in records; null for no bound. */
  minSize: number | null;
  maxSize: number | null;
  impacts: readonly (typeof IMPACT_KINDS)[number][];
  coherence: readonly CoherenceTier[];
}

export interface ScannedCase {
  reviewCase: ReviewCase;
  /** Null when it can't be read or its records are gone. */
  entity: ReviewEntity | null;
  facts: ReviewCaseFacts;
  lastOfPage: boolean;
}

export const SCAN_PAGE_SIZE = 20;
const SCAN_CONCURRENCY = 6;

export function matchesFilters(
  { stale, linkCount, impact, size, tier }: ReviewCaseFacts,
  { minSize, maxSize, impacts, coherence }: AutoResolveFilters,
): boolean {
  if (stale || linkCount === 0 || !impact) return false;
  const isSizeWanted = size >= (minSize ?? 0) && size <= (maxSize ?? Number.POSITIVE_INFINITY);
  return isSizeWanted && impacts.some((kind) => kind === impact.kind) && coherence.includes(tier);
}

/** The open cases, the oldest first. An abort ends it quietly; a queue that can't be read, with the error. */
export async function* scanOpenCases({
  engine,
  pageSize = SCAN_PAGE_SIZE,
  signal,
  isOutdated = () => false,
}: {
  engine: ReviewEngine;
  pageSize?: number | undefined;
  signal: AbortSignal;
  /** Whether the entity may have changed since its page was read: the case is read again before it is given. */
  isOutdated?: (entity: ReviewEntity) => boolean;
}): AsyncGenerator<ScannedCase, void, void> {
  const axisIds = defaultAxisIds(engine.config);
  const readEntity = (reviewCase: ReviewCase) =>
    loadReviewEntity(engine, reviewCase).catch((error) => {
      console.error('[review] could not read the entity of case', reviewCase.id, error);
      return null;
    });
  let cursor: string | null | undefined;
  do {
    if (signal.aborted) return;
    const request = { status: 'OPEN', limit: pageSize, ...(cursor && { cursor }) } as const;
    const page = await listReviewCases(engine, request);
    const entities = await mapWithPool(page.cases, SCAN_CONCURRENCY, readEntity, { signal });
    const readAgain = async (caseId: string) => {
      const reviewCase = (await listReviewCases(engine, request)).cases.find(({ id }) => id === caseId);
      return reviewCase && { reviewCase, entity: await readEntity(reviewCase) };
    };
    for (const [at, listed] of page.cases.entries()) {
      if (signal.aborted) return;
      const read = { reviewCase: listed, entity: entities[at] ?? null };
      const current = read.entity && isOutdated(read.entity) ? await readAgain(listed.id) : read;
      if (!current) continue; // another decision has settled it
      const facts = reviewCaseFacts(current.reviewCase, current.entity, engine.config, axisIds);
      yield { ...current, facts, lastOfPage: at === page.cases.length - 1 };
    }
    cursor = page.nextCursor;
  } while (cursor); // a page may be empty and still have a next one
}
