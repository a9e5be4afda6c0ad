import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { ReviewActor, ReviewCase, ReviewEngine } from '../../../lib/review-engine.ts';
import { useReviewEngine } from '../../../lib/use-review-engine.ts';
import { ExternalConnectionNotice } from '../EntityView/ExternalConnectionNotice.tsx';
import { useReviewActor } from '../review-actor.ts';
import { consumePendingReviewCase, onReviewCaseRequest } from '../review-controller.ts';
import { panelId } from '../TabStrip/WorkspaceTabStrip.tsx';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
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
  usePlace(tab, reviewCase?.id);
  if (!engine) return <ExternalConnectionNotice />;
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

/** A tab in which work has begun stays, and each case starts at its top. */
function usePlace({ id, preview }: ReviewTab, caseId: string | undefined): void {
  const { updateTab } = useExplorationWorkspace();
  const keep = useEffectEvent(() => {
    if (caseId && preview) updateTab(id, { preview: false });
    document.getElementById(panelId(id))?.scrollTo({ top: 0 });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each case that comes or goes
  useEffect(() => keep(), [caseId]);
}
