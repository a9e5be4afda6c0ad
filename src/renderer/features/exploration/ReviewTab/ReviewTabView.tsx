import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { ReviewActor, ReviewEngine } from '../../../lib/review-engine.ts';
import { useReviewEngine } from '../../../lib/use-review-engine.ts';
import { ExternalConnectionNotice } from '../EntityView/ExternalConnectionNotice.tsx';
import { useReviewActor } from '../review-actor.ts';
import { consumePendingReviewCase, onReviewCaseRequest } from '../review-controller.ts';
import { panelId } from '../TabStrip/WorkspaceTabStrip.tsx';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { ClaimedCase } from './ClaimedCase.tsx';
import { ReviewQueue } from './ReviewQueue.tsx';
import { ReviewDesk } from './review-desk.ts';

type ReviewTab = Extract<WorkspaceTab, { kind: 'review' }>;

/** The queue of doubtful links, or the case of it that is being decided. */
export function ReviewTabView({ tab }: { tab: ReviewTab }) {
  const engine = useReviewEngine();
  const actor = useReviewActor();
  const desk = useDesk(engine, actor);
  const state = useSyncExternalStore(desk.subscribe, () => desk.state);
  usePlace(tab, state.claimed?.id);
  if (!engine) return <ExternalConnectionNotice />;
  return state.claimed ? (
    <ClaimedCase key={state.claimed.id} desk={desk} state={state} reviewCase={state.claimed} engine={engine} />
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
