import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { ExternalConnectionNotice } from '../../../components/ExternalConnectionNotice.tsx';
import { tellBegunReview } from '../../../lib/unsaved-changes.ts';
import { useReviewActor } from '../../../review/actor.ts';
import {
  clearActiveReviewState,
  consumePendingReviewCase,
  onReviewCaseRequest,
  setActiveReviewState,
} from '../../../review/decisions/controller.ts';
import type { ReviewActor, ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { useReviewEngine } from '../../../review/use-review-engine.ts';
import { useExplorationWorkspace } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { panelId } from '../../workspace/TabStrip/WorkspaceTabStrip.tsx';
import { tellTabsAtWork } from '../../workspace/tabs-at-work.ts';
import { ReviewAutoResolveView } from './AutoResolve/ReviewAutoResolveView.tsx';
import { ClaimedCase } from './ClaimedCase.tsx';
import { ReviewQueue } from './ReviewQueue.tsx';
import { type DeskState, ReviewDesk } from './review-desk.ts';

type ReviewTab = Extract<WorkspaceTab, { kind: 'review' }>;

/** The queue of doubtful links, or the case of it that is being decided. */
export function ReviewTabView({ tab }: { tab: ReviewTab }) {
  const engine = useReviewEngine();
  const actor = useReviewActor();
  const desk = useDesk(engine, actor);
  const state = useSyncExternalStore(desk.subscribe, () => desk.state);
  const reviewCase = useShownCase(state);
  usePlace(tab, state.automatic ? 'automatic' : reviewCase?.id);
  useReportedQueue(reviewCase === null, state.openCount);
  const isRunning = state.automatic && state.busy;
  useEffect(() => (isRunning ? tellBegunReview() : undefined), [isRunning]);
  if (!engine) return <ExternalConnectionNotice />;
  if (state.automatic) {
    return (
      <ReviewAutoResolveView
        key={engine.storageKey}
        engine={engine}
        actor={actor}
        isCaseWaiting={state.isCaseWaiting}
        onRunning={desk.runAutomatic}
        onBack={() => desk.endAutomatic()}
      />
    );
  }
  return reviewCase ? (
    <ClaimedCase key={reviewCase.id} desk={desk} state={state} reviewCase={reviewCase} engine={engine} />
  ) : (
    <ReviewQueue desk={desk} state={state} engine={engine} hasActor={actor !== null} />
  );
}

function useDesk(engine: ReviewEngine | null, actor: ReviewActor | null): ReviewDesk {
  const [desk] = useState(() => new ReviewDesk());
  useEffect(() => desk.enter(), [desk]);
  useEffect(() => desk.connect(engine, actor), [desk, engine, actor]);
  useEffect(() => {
    const waiting = consumePendingReviewCase();
    if (waiting) desk.request(waiting);
    return onReviewCaseRequest((request) => desk.request(request));
  }, [desk]);
  return desk;
}

const BETWEEN_CASES_MS = 1000;

/** On the way to the next case the last one stays, or the queue would flash up; but not while others hold things up. */
function useShownCase({ claimed, busy }: DeskState): ReviewCase | null {
  const [last, setLast] = useState(claimed);
  const wanted = claimed ?? (busy ? last : null);
  if (last !== wanted) setLast(wanted);
  const isBetween = !claimed && wanted !== null;
  useEffect(() => {
    if (!isBetween) return;
    const timer = setTimeout(() => setLast(null), BETWEEN_CASES_MS);
    return () => clearTimeout(timer);
  }, [isBetween]);
  return wanted;
}

/** Tells assistants of the queue while no case is claimed; a claimed one is reported where it is decided. */
function useReportedQueue(isQueue: boolean, openCount: number): void {
  useEffect(() => {
    if (!isQueue) return;
    setActiveReviewState({ caseId: null, openCount });
    return () => clearActiveReviewState(null);
  }, [isQueue, openCount]);
}

/** A tab in which work has begun stays: a case, or many of them at once. Each starts at its top. */
function usePlace({ id, preview }: ReviewTab, work: string | undefined): void {
  const { updateTab } = useExplorationWorkspace();
  const keep = useEffectEvent(() => {
    if (work && preview) updateTab(id, { preview: false });
    document.getElementById(panelId(id))?.scrollTo({ top: 0 });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever work comes or goes
  useEffect(() => keep(), [work]);
  const isAtWork = work !== undefined;
  useEffect(() => (isAtWork ? tellTabsAtWork((tabId) => tabId === id) : undefined), [isAtWork, id]);
}
