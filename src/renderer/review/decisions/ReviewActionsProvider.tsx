/*
 * Keeps the state of one review and hands it to the views below through four contexts: steps,
 * links, focus and note. The steps change the state; actions, links and focus are derived from it
 * while rendering, each memoized so that a change reaches only the views that use that part.
 * Effects also publish the review outside React and report that it has begun.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { tellBegunReview } from '../../lib/unsaved-changes.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { crossesEntities, deferredLinkKeys } from '../case-entities.ts';
import type { ReviewCase } from '../engine.ts';
import { linkPairKey } from '../impact.ts';
import { actionPairKey, buildReviewActions, type ReviewAction } from './actions.ts';
import {
  type LinkState,
  type ReviewedLinks,
  ReviewedLinksContext,
  ReviewFocusContext,
  ReviewNoteContext,
  ReviewStepsContext,
} from './context.ts';
import { clearActiveReviewState, setActiveReviewState } from './controller.ts';
import {
  allActions,
  isBegun,
  type ReviewProposal,
  startReview,
  takeProposal,
  type Verdicts,
  within,
} from './review-state.ts';
import { reviewSteps } from './review-steps.ts';

/** Holds what the reviewer does with a claimed case. Another case starts afresh; nothing is stored. */
export function ReviewActionsProvider({
  reviewCase,
  proposal,
  entityOf,
  children,
}: {
  reviewCase: ReviewCase;
  proposal?: ReviewProposal | null | undefined;
  /** Where several entities are drawn as one. */
  entityOf?: ReadonlyMap<string, string> | undefined;
  children: ReactNode;
}) {
  const detected = useMemo(() => buildReviewActions(reviewCase), [reviewCase]);
  // The initializer runs on the first render only, so later cases and proposals are taken over
  // below. The new state must carry the new case id and token, or rendering would repeat without
  // end.
  const [state, setState] = useState(() => startReview(reviewCase.id, proposal));
  // While rendering: an effect would wipe what was proposed together with the case.
  if (state.caseId !== reviewCase.id) setState(startReview(reviewCase.id, proposal));
  else if (state.token !== proposal?.token) setState(takeProposal(state, detected, proposal));

  const { caseId, added, verdicts, index: wanted, draft, picking, linkedRecord, note } = state;
  const cardRef = useRef<HTMLElement>(null);
  // The steps get a function instead of the note itself, so typing doesn't rebuild them.
  const readNote = useLatestCallback(() => note);
  const steps = useMemo(() => reviewSteps({ detected, setState, cardRef, readNote }), [detected, readNote]);

  const actions = useMemo(() => allActions(detected, added), [detected, added]);
  const asked = useMemo(() => linksOf(actions, reviewCase, entityOf), [actions, reviewCase, entityOf]);
  // Kept apart from `asked`, so that a verdict leaves the lookups and the action list as they are.
  const links = useMemo(() => ({ ...asked, ...decisionsOf(asked.actions, verdicts) }), [asked, verdicts]);

  // A draft takes one more place behind the actions: with three actions it has index 3, where
  // `active` is null.
  const index = within(wanted, actions.length + (draft ? 1 : 0));
  const active = actions[index] ?? null;
  const focus = useMemo(
    () => ({ index, active, draft, picking, linkedRecord }),
    [index, active, draft, picking, linkedRecord],
  );
  usePublishedState(caseId, links, note);
  const begun = isBegun(state);
  // What `tellBegunReview` returns serves as the effect's cleanup, run when the review is no
  // longer begun or the provider unmounts.
  useEffect(() => (begun ? tellBegunReview() : undefined), [begun]);
  return (
    <ReviewStepsContext value={steps}>
      <ReviewedLinksContext value={links}>
        <ReviewFocusContext value={focus}>
          <ReviewNoteContext value={note}>{children}</ReviewNoteContext>
        </ReviewFocusContext>
      </ReviewedLinksContext>
    </ReviewStepsContext>
  );
}

function linksOf(
  actions: readonly ReviewAction[],
  reviewCase: ReviewCase,
  entityOf: ReadonlyMap<string, string> | undefined,
) {
  const byPair = new Map(actions.map((action) => [actionPairKey(action), action]));
  const deferred = deferredLinkKeys(reviewCase);
  return {
    reviewing: true,
    actions,
    actionFor: (a: string, b: string) => byPair.get(linkPairKey(a, b)) ?? null,
    // A held-back link joins entities even where `entityOf` is absent, in which case
    // `crossesEntities` is false.
    keepMerges: (action: ReviewAction) =>
      deferred.has(actionPairKey(action)) || crossesEntities(entityOf, action.link.a, action.link.b),
    exclusions: reviewCase.exclusions ?? [],
    openLinks: reviewCase.openLinks ?? [],
  };
}

function decisionsOf(actions: readonly ReviewAction[], verdicts: Verdicts) {
  // `has` comes first because a stored false means rejected, while a missing entry means
  // undecided.
  const stateOf = ({ id }: ReviewAction): LinkState =>
    verdicts.has(id) ? (verdicts.get(id) ? 'keep' : 'reject') : 'undecided';
  const linkVerdicts = actions.flatMap(({ id, link: { a, b } }) => {
    const keep = verdicts.get(id);
    return keep === undefined ? [] : { a, b, keep };
  });
  // With A kept, B rejected and C open, this is 2: two links are decided, and B and C are unkept.
  // No actions at all give -1, which counts as all decided.
  const undecided = actions.findIndex(({ id }) => !verdicts.has(id));
  return {
    verdicts,
    decided: linkVerdicts.length,
    allDecided: undecided < 0,
    firstUndecided: undecided < 0 ? null : undecided,
    linkVerdicts,
    unkeptLinks: actions.flatMap(({ id, link: { a, b } }) => (verdicts.get(id) ? [] : { a, b })),
    linkStates: new Map(actions.map((action) => [actionPairKey(action), stateOf(action)])),
  };
}

/** Tells assistants what is on screen. */
function usePublishedState(caseId: string, { actions, decided, linkStates }: ReviewedLinks, note: string): void {
  useEffect(() => {
    const links = actions.map((action) => {
      const state = linkStates.get(actionPairKey(action));
      const verdict = state === 'keep' || state === 'reject' ? state : null;
      return { a: action.link.a, b: action.link.b, verdict, origin: action.origin };
    });
    setActiveReviewState({ caseId, links, note, decided, total: actions.length });
  }, [caseId, actions, note, decided, linkStates]);
  // An effect of its own, so that a verdict or a typed note doesn't clear what is published. When
  // the case changes, React runs this cleanup with the old id before the effect above publishes
  // the new case.
  useEffect(() => () => clearActiveReviewState(caseId), [caseId]);
}
