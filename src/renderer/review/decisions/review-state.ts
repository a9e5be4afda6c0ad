import type { ReviewLink } from '../engine.ts';
import { linkPairKey } from '../impact.ts';
import {
  actionPairKey,
  addedActionId,
  addedReviewAction,
  type ProposalResolution,
  type ReviewAction,
} from './actions.ts';

/** What an assistant or a menu hands over with a case, or later for the one on screen. */
export interface ReviewProposal extends ProposalResolution {
  token: string;
  note?: string | undefined;
}

/** A link that is drawn by hand. */
export interface DraftLink {
  a: string | null;
  b: string | null;
}

export type Side = keyof DraftLink;

/** By the ids of the actions: true keeps the link. Undecided ones have none. */
export type Verdicts = ReadonlyMap<string, boolean>;

/** What the reviewer of a case has done so far. */
export interface ReviewState {
  caseId: string;
  /** Of the last proposal that was taken in. */
  token: string | undefined;
  added: readonly ReviewLink[];
  /** The card on screen. */
  index: number;
  verdicts: Verdicts;
  note: string;
  /** The reviewer has changed what was proposed, or began without a proposal. */
  isOwn: boolean;
  linkedRecord: string | null;
  draft: DraftLink | null;
  /** The side of the drawn link that the next click on a record fills. */
  picking: Side | null;
}

/** The case's own links, then those put under review, without the ones that it asks about itself by now. */
export function allActions(detected: readonly ReviewAction[], added: readonly ReviewLink[]): ReviewAction[] {
  const asked = new Set(detected.map(actionPairKey));
  return [...detected, ...added.filter(({ a, b }) => !asked.has(linkPairKey(a, b))).map(addedReviewAction)];
}

export function applyProposedVerdicts(verdicts: Verdicts, proposal: Pick<ReviewProposal, 'verdicts'>): Verdicts {
  const applied = new Map(verdicts);
  for (const { id, verdict } of proposal.verdicts) {
    if (verdict === 'undecided') applied.delete(id);
    else applied.set(id, verdict === 'keep');
  }
  return applied;
}

/** The next action without a verdict, round the end; the same position when there is none. */
export function nextUndecided(actions: readonly ReviewAction[], verdicts: Verdicts, from: number): number {
  for (let step = 1; step < actions.length; step++) {
    const at = (from + step) % actions.length;
    if (!verdicts.has(actions[at]!.id)) return at;
  }
  return from;
}

/** Whether something of the reviewer's own would be lost with the case. */
export const isBegun = ({ isOwn, verdicts, added, note }: ReviewState): boolean =>
  isOwn && (verdicts.size > 0 || added.length > 0 || note !== '');

/** The state of a case that has just come on screen. */
export function startReview(caseId: string, proposal: ReviewProposal | null | undefined): ReviewState {
  return {
    caseId,
    token: proposal?.token,
    added: proposal?.links ?? [],
    index: 0,
    verdicts: applyProposedVerdicts(new Map(), { verdicts: proposal?.verdicts ?? [] }),
    note: proposal?.note ?? '',
    isOwn: false,
    linkedRecord: null,
    draft: null,
    picking: null,
  };
}

/** Takes a later proposal in. What it doesn't name stays as the reviewer left it. */
export function takeProposal(
  state: ReviewState,
  detected: readonly ReviewAction[],
  proposal: ReviewProposal | null | undefined,
): ReviewState {
  const next = { ...state, token: proposal?.token, linkedRecord: null };
  if (!proposal) return next;
  const known = new Set(allActions(detected, state.added).map(actionPairKey));
  const added = proposal.links.filter(({ a, b }) => !known.has(linkPairKey(a, b)));
  return {
    ...next,
    added: [...state.added, ...added],
    verdicts: applyProposedVerdicts(state.verdicts, proposal),
    note: proposal.note ?? state.note,
    index: added.length > 0 ? known.size : 0,
  };
}

// Each step of the reviewer gives the next state. `actions` are those of the state before.

export type Step<Rest extends unknown[]> = (
  state: ReviewState,
  actions: readonly ReviewAction[],
  ...rest: Rest
) => ReviewState;

const positionOf = (actions: readonly ReviewAction[], { a, b }: Pick<ReviewLink, 'a' | 'b'>) => {
  const key = linkPairKey(a, b);
  return actions.findIndex((action) => actionPairKey(action) === key);
};

/** The position, or the nearest one that there is. */
export const within = (index: number, count: number) => Math.max(0, Math.min(index, count - 1));

export const decide: Step<[id: string, keep: boolean]> = (state, actions, id, keep) => {
  const verdicts = new Map(state.verdicts).set(id, keep);
  const at = actions.findIndex((action) => action.id === id);
  return { ...state, isOwn: true, verdicts, index: at < 0 ? state.index : nextUndecided(actions, verdicts, at) };
};

/** Puts a link under review and shows it, or shows it where it is already. */
export const addLink: Step<[link: ReviewLink]> = (state, actions, link) => {
  const at = positionOf(actions, link);
  if (at >= 0) return { ...state, index: at };
  return { ...state, isOwn: true, added: [...state.added, link], index: actions.length };
};

/** Only what was added can be taken out: the case's own links need a verdict. */
export const removeAction: Step<[id: string]> = (state, actions, id) => {
  const action = actions.find((known) => known.id === id);
  if (action?.origin !== 'added') return state;
  const key = actionPairKey(action);
  const verdicts = new Map(state.verdicts);
  verdicts.delete(id);
  return {
    ...state,
    isOwn: true,
    verdicts,
    added: state.added.filter(({ a, b }) => linkPairKey(a, b) !== key),
    index: within(state.index, actions.length - 1),
  };
};

export const startDraft: Step<[]> = (state, actions) => ({
  ...state,
  draft: { a: null, b: null },
  picking: null,
  index: actions.length,
});

export const setDraftRecord: Step<[side: Side, recordId: string | null]> = (state, _actions, side, recordId) =>
  state.draft ? { ...state, draft: { ...state.draft, [side]: recordId }, picking: null } : state;

/** A click on a record while a side is to be picked. */
export const pickRecord: Step<[recordId: string]> = (state, _actions, recordId) => {
  const { draft, picking } = state;
  if (!draft || !picking) return state;
  const other = picking === 'a' ? 'b' : 'a';
  if (draft[other] === recordId) return state;
  return { ...state, draft: { ...draft, [picking]: recordId }, picking: draft[other] === null ? other : null };
};

/** Both sides are there: the reviewer drew the link to keep it. */
export const completeDraft: Step<[link: ReviewLink]> = (state, actions, link) => {
  if (!state.draft) return state;
  const { added, index } = addLink(state, actions, link);
  const id = actions[index]?.id ?? addedActionId(link.a, link.b);
  const verdicts = new Map(state.verdicts).set(id, true);
  return { ...state, isOwn: true, added, index, verdicts, draft: null, picking: null };
};

export const cancelDraft: Step<[]> = (state, actions) => ({
  ...state,
  draft: null,
  picking: null,
  index: within(state.index, actions.length),
});
