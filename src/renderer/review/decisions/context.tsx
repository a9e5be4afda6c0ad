/*
 * Keeps the reviewer's work on one case in React state and hands it to the views below through a
 * context. The provider turns the case into actions, lets the pure functions of review-state.ts
 * work out the next state, and derives verdict lists, link states and the card on screen from it.
 * Views read the result with useReviewActions; with no provider above them they get INERT, whose
 * functions do nothing. The provider also reports the links, note and progress to the controller,
 * and withdraws the report when the case changes or the provider unmounts.
 */
import { createContext, type ReactNode, type RefObject, use, useEffect, useMemo, useRef, useState } from 'react';
import { scrollBehavior } from '../../lib/motion.ts';
import { crossesEntities, deferredLinkKeys } from '../case-entities.ts';
import { clearActiveReviewState, setActiveReviewState } from '../controller.ts';
import type { LinkVerdict, ReviewCase, ReviewLink } from '../engine.ts';
import { bareRecordId, linkPairKey, type RecordLink } from '../impact.ts';
import { actionPairKey, buildReviewActions, type ReviewAction } from './actions.ts';
import type { DraftLink, ReviewProposal, ReviewState, Side, Verdicts } from './review-state.ts';
import * as steps from './review-state.ts';

export type LinkState = 'undecided' | 'keep' | 'reject';

/** The case that is being decided, as all views of its entity see it. */
export interface ReviewActionsState {
  /** False on an entity that is only looked at. */
  reviewing: boolean;
  /** The case's own links, then those put under review. */
  actions: readonly ReviewAction[];
  /** The card on screen: behind the last action is the link being drawn. */
  index: number;
  /**
   * Stored as given and only clamped when `index` is derived, so a number past the end shows the
   * last page.
   */
  setIndex: (index: number) => void;
  /**
   * Null while the drawn link has the page, and when there are no actions.
   */
  active: ReviewAction | null;
  activeMerges: boolean;
  /**
   * Looks the pair up by its key, so the two records may come in either order.
   */
  actionFor: (a: string, b: string) => ReviewAction | null;
  /** Whether keeping the link joins entities. */
  keepMerges: (action: ReviewAction) => boolean;
  /** Records that no decision can join. */
  exclusions: readonly RecordLink[];
  verdicts: Verdicts;
  /**
   * Also moves the card to the next action without a verdict, so `index` can change along with it.
   */
  decide: (id: string, keep: boolean) => void;
  decided: number;
  /**
   * Also true when there are no actions.
   */
  allDecided: boolean;
  /** What the decision sends. */
  linkVerdicts: readonly LinkVerdict[];
  /** Rejected or undecided: what a preview takes out. */
  unkeptLinks: readonly RecordLink[];
  firstUndecided: number | null;
  /** The decision card, to scroll to. */
  cardRef: RefObject<HTMLElement | null>;
  revealAction: (index: number) => void;
  addLink: (link: ReviewLink) => void;
  removeAction: (id: string) => void;
  draft: DraftLink | null;
  startDraft: () => void;
  /**
   * Does nothing without a draft, and ends the picking of a side.
   */
  setDraftRecord: (side: Side, recordId: string | null) => void;
  completeDraft: (link: ReviewLink) => void;
  cancelDraft: () => void;
  picking: Side | null;
  setPicking: (side: Side | null) => void;
  /**
   * Ignored without a draft or a side to fill, and when the record is already on the other side.
   */
  pickRecord: (recordId: string) => void;
  /** By record pair. */
  linkStates: ReadonlyMap<string, LinkState>;
  /** The record whose linked records the table lists. */
  linkedRecord: string | null;
  toggleLinkedRecords: (recordId: string) => void;
  closeLinkedRecords: () => void;
  note: string;
  setNote: (note: string) => void;
}

const nothing = () => {};

/**
 * The context's default value. `actionFor` and `keepMerges` need answers of their own, as callers
 * use what they return.
 */
export const INERT: ReviewActionsState = {
  reviewing: false,
  actions: [],
  index: 0,
  setIndex: nothing,
  active: null,
  activeMerges: false,
  actionFor: () => null,
  keepMerges: () => false,
  exclusions: [],
  verdicts: new Map(),
  decide: nothing,
  decided: 0,
  allDecided: false,
  linkVerdicts: [],
  unkeptLinks: [],
  firstUndecided: null,
  cardRef: { current: null },
  revealAction: nothing,
  addLink: nothing,
  removeAction: nothing,
  draft: null,
  startDraft: nothing,
  setDraftRecord: nothing,
  completeDraft: nothing,
  cancelDraft: nothing,
  picking: null,
  setPicking: nothing,
  pickRecord: nothing,
  linkStates: new Map(),
  linkedRecord: null,
  toggleLinkedRecords: nothing,
  closeLinkedRecords: nothing,
  note: '',
  setNote: nothing,
};

export const ReviewActionsContext = createContext(INERT);

export function useReviewActions(): ReviewActionsState {
  return use(ReviewActionsContext);
}

/** The records of the link on the card, as diagrams name them. */
export function useActiveReviewLink(): RecordLink | null {
  const link = useReviewActions().active?.link;
  const a = link && bareRecordId(link.a);
  const b = link && bareRecordId(link.b);
  // Depends on the two strings, not on the link object, so the result keeps its identity for as
  // long as the card shows the same pair.
  return useMemo(() => (a && b ? { a, b } : null), [a, b]);
}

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
  // The initializer runs on the first render only; later cases and proposals come in through the
  // checks below.
  const [state, setState] = useState(() => steps.startReview(reviewCase.id, proposal));
  // While rendering: an effect would wipe what was proposed together with the case.
  if (state.caseId !== reviewCase.id) setState(steps.startReview(reviewCase.id, proposal));
  else if (state.token !== proposal?.token) setState(steps.takeProposal(state, detected, proposal));

  const cardRef = useRef<HTMLElement>(null);
  const operations = useOperations(detected, setState, cardRef);
  // In steps: with a large entity, a letter typed into the note must not have its graph worked out anew.
  const { added, verdicts } = state;
  // Neither `added` nor `verdicts` changes identity when only the note or the index does, so this
  // list and what is derived from it are reused.
  const actions = useMemo(() => steps.allActions(detected, added), [detected, added]);
  const links = useMemo(() => linksOf(actions, reviewCase, entityOf), [actions, reviewCase, entityOf]);
  const decisions = useMemo(() => decisionsOf(actions, verdicts), [actions, verdicts]);
  const value = useMemo(() => {
    const { index: wanted, draft, picking, linkedRecord, note } = state;
    // A draft takes one page behind the actions. With 3 actions and a draft there are 4 pages, and
    // index 3 is the draft.
    const pages = actions.length + (draft ? 1 : 0);
    // The state may hold an index that no longer exists: 3 with 3 actions and no draft becomes 2.
    // The outer max gives 0 when there are no pages.
    const index = Math.max(0, Math.min(wanted, pages - 1));
    const active = actions[index] ?? null;
    return {
      ...{ reviewing: true, actions, verdicts, index, active, draft, picking, linkedRecord, note, cardRef },
      ...links,
      ...decisions,
      ...operations,
      activeMerges: active !== null && links.keepMerges(active),
    };
  }, [state, actions, verdicts, links, decisions, operations]);
  usePublishedState(state.caseId, value);
  return <ReviewActionsContext value={value}>{children}</ReviewActionsContext>;
}

function useOperations(
  detected: readonly ReviewAction[],
  setState: (update: (before: ReviewState) => ReviewState) => void,
  cardRef: RefObject<HTMLElement | null>,
) {
  // React keeps `setState` and the ref the same between renders, so the operations change only
  // when the detected actions do.
  return useMemo(() => {
    // For plain field changes. The updater form builds on the newest state, so several calls
    // before a render don't overwrite each other.
    const change = (members: (before: ReviewState) => Partial<ReviewState>) =>
      setState((before) => ({ ...before, ...members(before) }));
    // Binds a step of review-state.ts to the state. The actions are worked out from
    // `before.added`, not taken from the last render, so a step sees a link that was added just
    // before it.
    const doing =
      <Rest extends unknown[]>(step: steps.Step<Rest>) =>
      (...rest: Rest) =>
        setState((before) => step(before, steps.allActions(detected, before.added), ...rest));
    const addLink = doing(steps.addLink);
    // The card may be there only after the next render.
    const scrollToCard = () =>
      requestAnimationFrame(() => cardRef.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'start' }));
    return {
      setIndex: (index: number) => change(() => ({ index })),
      revealAction(index: number) {
        change(() => ({ index }));
        scrollToCard();
      },
      addLink(link: ReviewLink) {
        // Calls the constant above, not this method: a method's name is not in scope in its own
        // body.
        addLink(link);
        scrollToCard();
      },
      decide: doing(steps.decide),
      removeAction: doing(steps.removeAction),
      startDraft: doing(steps.startDraft),
      setDraftRecord: doing(steps.setDraftRecord),
      completeDraft: doing(steps.completeDraft),
      cancelDraft: doing(steps.cancelDraft),
      pickRecord: doing(steps.pickRecord),
      setPicking: (picking: Side | null) => change(() => ({ picking })),
      // A second call with the same record closes the list; another record replaces it.
      toggleLinkedRecords: (recordId: string) =>
        change(({ linkedRecord }) => ({ linkedRecord: linkedRecord === recordId ? null : recordId })),
      closeLinkedRecords: () => change(() => ({ linkedRecord: null })),
      setNote: (note: string) => change(() => ({ note })),
    };
  }, [detected, setState, cardRef]);
}

function linksOf(
  actions: readonly ReviewAction[],
  reviewCase: ReviewCase,
  entityOf: ReadonlyMap<string, string> | undefined,
) {
  // Keyed by `actionPairKey` and read by `linkPairKey`, so both must give the same key for the
  // same pair.
  const byPair = new Map(actions.map((action) => [actionPairKey(action), action]));
  const deferred = deferredLinkKeys(reviewCase);
  return {
    actionFor: (a: string, b: string) => byPair.get(linkPairKey(a, b)) ?? null,
    // Either reason is enough: the case marks the link as deferred, or its records belong to
    // different entities in `entityOf`.
    keepMerges: (action: ReviewAction) =>
      deferred.has(actionPairKey(action)) || crossesEntities(entityOf, action.link.a, action.link.b),
    exclusions: reviewCase.exclusions ?? [],
  };
}

function decisionsOf(actions: readonly ReviewAction[], verdicts: Verdicts) {
  // Needs `has` before `get`, as a rejected link is stored as false and an undecided one isn't
  // stored at all.
  const stateOf = ({ id }: ReviewAction): LinkState =>
    verdicts.has(id) ? (verdicts.get(id) ? 'keep' : 'reject') : 'undecided';
  // Goes by the actions, not by the map, so a verdict whose action is not in the list is neither
  // counted nor sent. With keep, reject and undecided in that order, this gives two verdicts,
  // `unkeptLinks` holds the last two links, and `firstUndecided` is 2.
  const linkVerdicts = actions.flatMap(({ id, link: { a, b } }) => {
    const keep = verdicts.get(id);
    return keep === undefined ? [] : { a, b, keep };
  });
  const undecided = actions.findIndex(({ id }) => !verdicts.has(id));
  return {
    decided: linkVerdicts.length,
    allDecided: undecided < 0,
    firstUndecided: undecided < 0 ? null : undecided,
    linkVerdicts,
    unkeptLinks: actions.flatMap(({ id, link: { a, b } }) => (verdicts.get(id) ? [] : { a, b })),
    linkStates: new Map(actions.map((action) => [actionPairKey(action), stateOf(action)])),
  };
}

/** Tells assistants what is on screen. */
function usePublishedState(caseId: string, { actions, note, decided, linkStates }: ReviewActionsState): void {
  // Depends on the single fields, so paging through the cards reports nothing new.
  useEffect(() => {
    const links = actions.map((action) => {
      const state = linkStates.get(actionPairKey(action));
      const verdict = state === 'keep' || state === 'reject' ? state : null;
      return { a: action.link.a, b: action.link.b, verdict, origin: action.origin };
    });
    setActiveReviewState({ caseId, links, note, decided, total: actions.length });
  }, [caseId, actions, note, decided, linkStates]);
  // Separate from the effect above so that clearing hangs on the case alone; as that effect's
  // cleanup it would clear the report at each letter of the note. React runs the cleanup for the
  // old case before the effects of the new one, so the new report stays.
  useEffect(() => () => clearActiveReviewState(caseId), [caseId]);
}
