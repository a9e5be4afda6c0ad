import { createContext, use, useMemo } from 'react';
import type { LinkVerdict } from '../engine.ts';
import { bareRecordId, type RecordLink } from '../impact.ts';
import type { ReviewAction } from './actions.ts';
import type { DraftLink, Side, Verdicts } from './review-state.ts';
import { type ReviewSteps, reviewSteps } from './review-steps.ts';

// The case that is being decided, as all views of its entity see it: in parts, so that each view is drawn again only for
// what it shows. An entity that is merely looked at has the values that stand here.

export type LinkState = 'undecided' | 'keep' | 'reject';

/** The links under review, and what was decided of them. */
export interface ReviewedLinks {
  /** False on an entity that is only looked at. */
  reviewing: boolean;
  /** The case's own links, then those put under review. */
  actions: readonly ReviewAction[];
  actionFor: (a: string, b: string) => ReviewAction | null;
  /** Whether keeping the link joins entities. */
  keepMerges: (action: ReviewAction) => boolean;
  /** Records that no decision can join. */
  exclusions: readonly RecordLink[];
  /** Other cases ask about them. */
  openLinks: readonly RecordLink[];
  verdicts: Verdicts;
  decided: number;
  allDecided: boolean;
  /** What the decision sends. */
  linkVerdicts: readonly LinkVerdict[];
  /** Rejected or undecided: what a preview takes out. */
  unkeptLinks: readonly RecordLink[];
  firstUndecided: number | null;
  /** By record pair. */
  linkStates: ReadonlyMap<string, LinkState>;
}

export const NO_REVIEW: ReviewedLinks = {
  reviewing: false,
  actions: [],
  actionFor: () => null,
  keepMerges: () => false,
  exclusions: [],
  openLinks: [],
  verdicts: new Map(),
  decided: 0,
  allDecided: false,
  linkVerdicts: [],
  unkeptLinks: [],
  firstUndecided: null,
  linkStates: new Map(),
};

export const ReviewedLinksContext = createContext(NO_REVIEW);

export const useReviewedLinks = (): ReviewedLinks => use(ReviewedLinksContext);

/** What the reviewer looks at. */
export interface ReviewFocus {
  /** The card on screen: behind the last action is the link being drawn. */
  index: number;
  active: ReviewAction | null;
  draft: DraftLink | null;
  /** The side of the drawn link that the next click on a record fills. */
  picking: Side | null;
  /** The record whose linked records the table lists. */
  linkedRecord: string | null;
}

export const ReviewFocusContext = createContext<ReviewFocus>({
  index: 0,
  active: null,
  draft: null,
  picking: null,
  linkedRecord: null,
});

export const useReviewFocus = (): ReviewFocus => use(ReviewFocusContext);

/** The records of the link on the card, as diagrams name them. */
export function useActiveReviewLink(): RecordLink | null {
  const link = useReviewFocus().active?.link;
  const a = link && bareRecordId(link.a);
  const b = link && bareRecordId(link.b);
  return useMemo(() => (a && b ? { a, b } : null), [a, b]);
}

export const ReviewNoteContext = createContext('');

export const useReviewNote = (): string => use(ReviewNoteContext);

/** They stay the same while a case is decided, and do nothing where there is none. */
export const ReviewStepsContext = createContext(
  reviewSteps({ detected: [], setState: () => {}, cardRef: { current: null }, readNote: () => '' }),
);

export const useReviewSteps = (): ReviewSteps => use(ReviewStepsContext);
