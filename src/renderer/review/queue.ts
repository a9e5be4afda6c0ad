import { track } from '../lib/track.ts';
import {
  NO_ANSWER,
  type ReviewCase,
  type ReviewCasesInput,
  type ReviewCasesPage,
  type ReviewDecisionsPage,
  type ReviewEngine,
} from './engine.ts';
import { bareRecordId } from './impact.ts';

// What everyone who reviews reads of the queue and puts into it, people and assistants alike.

/** Of the cases that are looked through for one. */
export const LOOKUP_PAGE_SIZE = 100;
const LOOKUP_MAX_PAGES = 50;

const MANUAL_JOIN_REFUSED = 'This instance cannot review two entities together. It needs a newer Vandrel version.';

const listeners = new Set<() => void>();

/** Calls back after each case that was made, claimed, released or decided here. */
export function onReviewChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function notifyReviewChanged(): void {
  for (const listener of [...listeners]) listener();
}

export async function listReviewCases(
  engine: ReviewEngine,
  { status, cursor, limit }: ReviewCasesInput = {},
): Promise<ReviewCasesPage> {
  const page = await engine.listCases({
    ...(status && { status }),
    ...(cursor && { cursor }),
    ...(limit && { limit }),
  });
  if (!page) throw new Error(NO_ANSWER);
  return page;
}

/** Looks among the open cases, then among the claimed ones, or only among those of the given status. */
export async function findReviewCase(
  engine: ReviewEngine,
  caseId: string,
  statuses: readonly ReviewCase['status'][] = ['OPEN', 'CLAIMED'],
): Promise<ReviewCase | null> {
  for (const status of statuses) {
    let cursor: string | null | undefined;
    for (let page = 0; page < LOOKUP_MAX_PAGES; page++) {
      const { cases, nextCursor } = await listReviewCases(engine, {
        status,
        limit: LOOKUP_PAGE_SIZE,
        ...(cursor && { cursor }),
      });
      const found = cases.find(({ id }) => id === caseId);
      if (found) return found;
      if (!nextCursor) break;
      cursor = nextCursor;
    }
  }
  return null;
}

/** Decisions about any of the records: these keep their ids, while entities come and go. */
export async function listReviewDecisions(
  engine: ReviewEngine,
  { recordIds, limit, cursor }: { recordIds: readonly string[]; limit?: number; cursor?: string },
): Promise<ReviewDecisionsPage> {
  const recordIDs = [...new Set(recordIds.map(bareRecordId))].filter((id) => id !== '');
  if (recordIDs.length === 0) return { decisions: [], nextCursor: null };
  const page = await engine.listDecisions({ recordIDs, ...(limit && { limit }), ...(cursor && { cursor }) });
  return page ?? { decisions: [], nextCursor: null };
}

export interface CreateResult {
  caseId: string;
  /** False when such a case was waiting already. */
  created: boolean;
  status: ReviewCase['status'];
}

/** Puts an entity, or two that may belong together, into the queue. */
export async function createReviewCase(request: {
  engine: ReviewEngine;
  entityId: string;
  otherEntityId?: string | undefined;
}): Promise<CreateResult> {
  const { engine, entityId, otherEntityId } = request;
  if (otherEntityId && !engine.manualJoin) throw new Error(MANUAL_JOIN_REFUSED);
  const answer = await engine.createCase(entityId, otherEntityId);
  track('Review Case Created');
  if (!answer?.case) throw new Error('Opening a review returned no case.');
  notifyReviewChanged();
  return { caseId: answer.case.id, created: answer.created, status: answer.case.status };
}
