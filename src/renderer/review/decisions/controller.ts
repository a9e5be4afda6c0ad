import { makeController } from '../../lib/steering/controller.ts';
import type { ProposedLink } from './actions.ts';

/** Sends the review tab to a case, with what someone proposes for it. */
export interface ReviewCaseRequest {
  caseId: string;
  verdicts?: readonly ProposedLink[];
  note?: string;
  /** Tells two requests for the same case apart. */
  token: string;
}

/** What the review tab shows, for assistants: a claimed case or the queue. */
export type ActiveReviewState =
  | {
      caseId: string;
      links: { a: string; b: string; verdict: 'keep' | 'reject' | null; origin: 'detected' | 'added' }[];
      note: string;
      decided: number;
      total: number;
    }
  | { caseId: null; openCount: number };

const controller = makeController<ReviewCaseRequest, ActiveReviewState>();
let requests = 0;

export function requestReviewCase(preset: Omit<ReviewCaseRequest, 'token'>): ReviewCaseRequest {
  const request = { ...preset, token: `rv${++requests}` };
  controller.request(request);
  return request;
}

/** What was asked for before the tab was there. */
export function consumePendingReviewCase(): ReviewCaseRequest | null {
  return controller.consumePending()?.value ?? null;
}

export const onReviewCaseRequest = controller.subscribe;
export const setActiveReviewState = controller.setActive;
export const getActiveReviewState = controller.getActive;

/** Leaves the report of a view that shows another case by now. */
export function clearActiveReviewState(caseId: string | null): void {
  if (controller.getActive()?.caseId === caseId) controller.clearActive();
}
