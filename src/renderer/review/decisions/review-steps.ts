/*
 * Builds the functions by which views change the state of a review. Steps with rules of their own
 * go through review-state.ts, together with the actions of the state they start from, while plain
 * fields are merged in directly. All of them pass an updater to `setState`, so calls in a row
 * build on one another. Adding or revealing a link also scrolls to the card, after the state
 * change has been asked for.
 */
import type { RefObject } from 'react';
import { scrollBehavior } from '../../lib/motion.ts';
import type { ReviewLink } from '../engine.ts';
import type { ReviewAction } from './actions.ts';
import type { ReviewState, Side } from './review-state.ts';
import * as steps from './review-state.ts';

export type ReviewSteps = ReturnType<typeof reviewSteps>;

/** What the reviewer can do with a case. `detected` are the case's own links. */
export function reviewSteps({
  detected,
  setState,
  cardRef,
  readNote,
}: {
  detected: readonly ReviewAction[];
  setState: (update: (before: ReviewState) => ReviewState) => void;
  /** The decision card, to scroll to. */
  cardRef: RefObject<HTMLElement | null>;
  /** For whoever needs the note only in the end. */
  readNote: () => string;
}) {
  const change = (members: (before: ReviewState) => Partial<ReviewState>) =>
    setState((before) => ({ ...before, ...members(before) }));
  const doing =
    <Rest extends unknown[]>(step: steps.Step<Rest>) =>
    (...rest: Rest) =>
      setState((before) => step(before, steps.allActions(detected, before.added), ...rest));
  // The method of the same name below calls this one and then scrolls.
  const addLink = doing(steps.addLink);
  // The card may be there only after the next render.
  const scrollToCard = () =>
    requestAnimationFrame(() => cardRef.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'start' }));
  return {
    cardRef,
    readNote,
    setIndex: (index: number) => change(() => ({ index })),
    revealAction(index: number) {
      change(() => ({ index }));
      scrollToCard();
    },
    addLink(link: ReviewLink) {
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
    toggleLinkedRecords: (recordId: string) =>
      change(({ linkedRecord }) => ({ linkedRecord: linkedRecord === recordId ? null : recordId })),
    closeLinkedRecords: () => change(() => ({ linkedRecord: null })),
    // Typing counts as the reviewer's own work. `isBegun` needs `isOwn` besides a note that isn't
    // empty, and this path goes through no step that would set it.
    setNote: (note: string) => change(() => ({ note, isOwn: true })),
  };
}
