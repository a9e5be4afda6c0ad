import { useLocation, useNavigate } from '@tanstack/react-router';
import { useEffect } from 'react';
import { useExplorationWorkspace } from '../../features/exploration/workspace/ExplorationWorkspaceProvider.tsx';
import { useReviewAvailable } from '../../features/review/review-availability.ts';
import type { SimpleUiDecision } from './simple-ui-decision.ts';

/** In place of the home page: the review for reviewers, as soon as there is one, and a search for all others. */
export function SimpleUiLanding({ decision: { simple, reviewer } }: { decision: SimpleUiDecision }) {
  const isHome = useLocation({ select: ({ pathname }) => pathname === '/' });
  const navigate = useNavigate();
  const isReviewAvailable = useReviewAvailable();
  const { openReviewTab, openExploreTab } = useExplorationWorkspace();

  useEffect(() => {
    if (!simple || !isHome || (reviewer && !isReviewAvailable)) return;
    if (reviewer) openReviewTab(true);
    else openExploreTab({ preview: true });
    void navigate({ to: '/exploration', search: {} });
  }, [simple, isHome, reviewer, isReviewAvailable, openReviewTab, openExploreTab, navigate]);
  return null;
}
