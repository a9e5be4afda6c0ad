// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { buildAdjacency } from '../../lib/entity-graph.ts';
import type { ReviewCase } from '../engine.ts';
import { actionLinkEdges, addedReviewAction, buildReviewActions, resolveProposal } from './actions.ts';
import { useReviewedLinks, useReviewFocus, useReviewNote, useReviewSteps } from './context.ts';
import { consumePendingReviewCase, getActiveReviewState, requestReviewCase } from './controller.ts';
import { ReviewActionsProvider } from './ReviewActionsProvider.tsx';
import type { ReviewProposal } from './review-state.ts';
import type { ReviewSteps } from './review-steps.ts';

const link = (a: string, b: string) => ({ a, b, rules: [{ id: 'R1', score: 1 }] });
/**
 * The deferred candidate is there whatever links are passed, so a case made without links still
 * has one action, r1:2 with r9.
 */
const caseOf = (id: string, ...links: ReturnType<typeof link>[]): ReviewCase => ({
  id,
  status: 'CLAIMED',
  createdAt: '2024-01-01T00:00:00Z',
  recordIDs: ['r1:2'],
  entityID: 'E1',
  candidates: [
    { entityID: 'E1', deferred: false, links },
    { entityID: 'E2', deferred: true, links: [link('r1:2', 'r9')] },
  ],
});

const CASE = caseOf('c1', link('r1:2', 'r2'), link('r1:2', 'r3'));
/**
 * The ids follow the order of the candidates and their links, which makes the deferred link the
 * last, at index 2.
 */
const [first, second, deferred] = buildReviewActions(CASE).map(({ id }) => id) as [string, string, string];

/**
 * Merges the separate hooks into one object, so a test can read everything from one place.
 */
const useAll = () => ({ ...useReviewedLinks(), ...useReviewFocus(), ...useReviewSteps(), note: useReviewNote() });
type Seen = ReturnType<typeof useAll>;

/** Tells whenever it is drawn what it sees. */
function View<T>({ useSeen, onDraw }: { useSeen: () => T; onDraw: (seen: T) => void }) {
  // Called during rendering, so `onDraw` runs once for each time the view is drawn.
  onDraw(useSeen());
  return null;
}

/** Shows a case, and gives what its views would see. */
function review(reviewCase = CASE, proposal?: ReviewProposal) {
  // Filled by the view on each draw; `state()` therefore gives what was drawn last, not a copy
  // from the start.
  let seen: Seen | undefined;
  const see = (state: Seen) => {
    seen = state;
  };
  const tree = (shown: ReviewCase, handed?: ReviewProposal) => (
    <ReviewActionsProvider
      reviewCase={shown}
      proposal={handed}
      entityOf={new Map(Object.entries({ r1: 'E1', r2: 'E1', r3: 'E1', r4: 'E1', r9: 'E2', r8: 'E2' }))}
    >
      <View useSeen={useAll} onDraw={see} />
    </ReviewActionsProvider>
  );
  const { rerender, unmount } = render(tree(reviewCase, proposal));
  return {
    state: () => seen!,
    // Renders the same tree again with another case or proposal, so the provider stays mounted and
    // has to notice the change itself.
    steer: (...[shown, handed]: Parameters<typeof tree>) => rerender(tree(shown, handed)),
    unmount,
    // `act` applies the updates and effects before it returns, so the next `state()` sees the
    // result. Within one step, `seen` is still the earlier draw.
    on: (step: (state: Seen) => void) => act(() => step(seen!)),
  };
}

it('goes on to the next open link after each verdict', () => {
  const { state, on } = review();
  expect([state().decided, state().allDecided, state().unkeptLinks.length]).toEqual([0, false, 3]);
  on(({ decide }) => decide(second, true));
  // The search starts behind the link just decided: from 1 it finds 2.
  expect(state().index).toBe(2);
  on(({ decide }) => decide(deferred, false));
  // From 2 it goes round the end to 0, which was left open.
  expect(state().index).toBe(0);
  on(({ decide }) => decide(first, false));
  // With nothing left open the card stays at the link that was decided last.
  expect([state().index, state().allDecided, state().firstUndecided]).toEqual([0, true, null]);
  // In the order of the actions, not in the order in which they were decided.
  expect(state().linkVerdicts.map(({ keep }) => keep)).toEqual([false, true, false]);
  // Keys hold bare record ids, so r1:2 appears as r1.
  expect(Object.fromEntries(state().linkStates)).toEqual({ 'r1|r2': 'reject', 'r1|r3': 'keep', 'r1|r9': 'reject' });
  // Only the last one merges: its candidate is deferred, and r9 belongs to E2.
  expect(state().actions.map(state().keepMerges)).toEqual([false, false, true]);
});

it('puts a pair under review once, and takes out only what was added', () => {
  const { state, on } = review();
  on(({ addLink }) => addLink({ a: 'r3', b: 'r1', rules: [] }));
  // The pair is in the case already, the other way round, so no action is added and the card turns
  // to position 1.
  expect([state().actions.length, state().index]).toEqual([3, 1]);
  on(({ addLink }) => addLink(link('r4', 'r8')));
  // r4 is in E1 and r8 in E2, so keeping this link would join them though the case doesn't list it
  // as deferred.
  expect([state().actions.length, state().index, state().keepMerges(state().active!)]).toEqual([4, 3, true]);
  // All three calls run before the next draw, so `state().active` remains the added link even
  // though `decide` moves the index on to 0. Each one still builds on the state the one before it
  // left.
  on(({ decide, removeAction }) => {
    decide(state().active!.id, true);
    removeAction(first);
    removeAction(state().active!.id);
  });
  // The case's own link stays. The added one goes together with its verdict, which leaves the map
  // empty.
  expect([state().actions.length, state().index, state().verdicts.size]).toEqual([3, 0, 0]);
});

it('draws views again only for what they show', () => {
  let steps: ReviewSteps;
  let drawn: string[] = [];
  const noting = (name: string) => () => drawn.push(name);
  render(
    <ReviewActionsProvider reviewCase={CASE}>
      <View useSeen={useReviewedLinks} onDraw={noting('links')} />
      <View useSeen={useReviewFocus} onDraw={noting('focus')} />
      <View useSeen={useReviewNote} onDraw={noting('note')} />
      <View
        useSeen={useReviewSteps}
        onDraw={(seen) => {
          steps = seen;
          drawn.push('steps');
        }}
      />
    </ReviewActionsProvider>,
  );
  // Empties the list first, so that it holds only the draws this step causes.
  const drawnBy = (step: () => void) => {
    drawn = [];
    act(step);
    return drawn;
  };
  expect(drawnBy(() => steps.setNote('two people'))).toEqual(['note']);
  // `steps` was captured before the note was written and its view wasn't drawn again, so the note
  // has to be read at the time of the call.
  expect(steps!.readNote()).toBe('two people');
  expect(drawnBy(() => steps.setIndex(1))).toEqual(['focus']);
  // A verdict changes the links, and also the focus, as the card moves on from 1 to 2.
  expect(drawnBy(() => steps.decide(second, true))).toEqual(['links', 'focus']);
});

it('draws a link by clicks on two records, and keeps it', () => {
  const { state, on } = review();
  on(({ startDraft }) => startDraft());
  // The draft has the page behind the three actions, where there is no active one.
  expect([state().index, state().active]).toEqual([3, null]);
  on(({ setPicking }) => setPicking('a'));
  on(({ pickRecord }) => pickRecord('r4'));
  // The same record again: it can't be linked to itself, so this click changes nothing.
  on(({ pickRecord }) => pickRecord('r4'));
  expect([state().draft, state().picking]).toEqual([{ a: 'r4', b: null }, 'b']);
  on(({ pickRecord }) => pickRecord('r2'));
  // Both sides are filled, which ends the picking.
  expect([state().draft, state().picking]).toEqual([{ a: 'r4', b: 'r2' }, null]);
  on(({ completeDraft }) => completeDraft({ a: 'r4', b: 'r2', rules: [] }));
  expect(state().active?.origin).toBe('added');
  expect(state().linkVerdicts).toEqual([{ a: 'r4', b: 'r2', keep: true }]);
  on(({ startDraft }) => startDraft());
  on(({ cancelDraft }) => cancelDraft());
  // The second draft was at 4. Without it there are four actions, so the index falls back to 3.
  expect([state().draft, state().index]).toEqual([null, 3]);
});

it('takes a proposal in with its case, and later ones without what they leave open', () => {
  const proposal = (token: string, members: Partial<ReviewProposal>): ReviewProposal => ({
    token,
    links: [],
    verdicts: [],
    ...members,
  });
  const { state, steer, unmount } = review(
    CASE,
    proposal('rv1', { note: 'checked', verdicts: [{ id: first, verdict: 'keep' }] }),
  );
  expect([state().note, state().decided]).toEqual(['checked', 1]);
  steer(
    CASE,
    proposal('rv2', {
      links: [link('r1', 'r2'), link('r4', 'r2')],
      verdicts: [
        { id: first, verdict: 'undecided' },
        { id: second, verdict: 'reject' },
      ],
    }),
  );
  // r1 with r2 is known and left out; r4 with r2 is new and comes to position 3, where the card
  // goes. The proposal has no note, so the old one stays.
  expect([state().note, state().index, state().actions.length]).toEqual(['checked', 3, 4]);
  // "undecided" takes away the verdict from the first proposal instead of storing one.
  expect([...state().verdicts]).toEqual([[second, false]]);

  steer(caseOf('c2'), proposal('rv3', { note: 'new' }));
  // Another case drops the earlier links and verdicts, and takes its note from the proposal that
  // comes with it.
  expect([state().note, state().index, state().actions.length, state().decided]).toEqual(['new', 0, 1, 0]);
  expect(getActiveReviewState()).toEqual({
    caseId: 'c2',
    links: [{ a: 'r1:2', b: 'r9', verdict: null, origin: 'detected' }],
    note: 'new',
    decided: 0,
    total: 1,
  });
  unmount();
  // Unmounting withdraws the report, as it is still the one for this case.
  expect(getActiveReviewState()).toBeNull();
});

it('maps proposed pairs onto the links of the case', () => {
  const proposed = [
    { a: 'r2', b: 'r1', verdict: 'keep' },
    { a: 'r1:2', b: 'r2', verdict: 'reject' }, // named before
    { a: 'r4', b: 'r2', verdict: 'reject' },
    { a: 'r3:2', b: 'r2', verdict: 'undecided' },
    { a: 'r3', b: 'elsewhere', verdict: 'keep' },
  ] as const;
  const adjacency = buildAdjacency(['r2:r4:R7', 'r2:r4:R5']);
  // The last argument decides which pairs without an edge may be added: r3 with r2 may, r3 with
  // "elsewhere" may not.
  const resolved = resolveProposal(buildReviewActions(CASE), adjacency, proposed, (_a, b) => b === 'r2');
  // The two edges between r2 and r4 become one link with both rules, sorted by id. The pair
  // without an edge gets no rules.
  expect(resolved.links).toEqual([
    {
      a: 'r2',
      b: 'r4',
      rules: [
        { id: 'R5', score: 0 },
        { id: 'R7', score: 0 },
      ],
    },
    { a: 'r3', b: 'r2', rules: [] },
  ]);
  // The first verdict for a pair counts, so the later "reject" for r1 and r2 is ignored.
  expect(resolved.verdicts).toEqual([
    { id: first, verdict: 'keep' },
    { id: 'added:r2|r4', verdict: 'reject' },
    { id: 'added:r2|r3', verdict: 'undecided' },
  ]);
});

it('draws a link under review that the entity has no edge for', () => {
  const actions = [...buildReviewActions(CASE), addedReviewAction(link('r9', 'r1'))];
  // The edge for r1 and r2 exists, in the other direction. r1 with r9 comes from the case and from
  // the added link, yet is drawn once.
  expect(actionLinkEdges(actions, ['r2:r1:R1'])).toEqual(['r1:r3:MANUAL', 'r1:r9:MANUAL']);
});

it('keeps the last request for a tab that is not there yet', () => {
  requestReviewCase({ caseId: 'c1' });
  // Replaces the request that is still waiting; only this one is handed out.
  const { token } = requestReviewCase({ caseId: 'c2', note: 'look' });
  expect(consumePendingReviewCase()).toEqual({ caseId: 'c2', note: 'look', token });
});
