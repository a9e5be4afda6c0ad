import { useLocation } from '@tanstack/react-router';
import { useEffect } from 'react';
import { useOpenAndShow } from '../features/workspace/use-open-and-show.ts';
import { useSimpleUi } from '../providers/simple-ui/SimpleUiProvider.tsx';
import { useReviewAvailable } from '../review/availability.ts';

/** In place of the home page: the review for reviewers, as soon as there is one, and a search for all others. */
export function SimpleUiLanding() {
  const { simple, reviewer } = useSimpleUi();
  const isHome = useLocation({ select: ({ pathname }) => pathname === '/' });
  const isReviewAvailable = useReviewAvailable();
  const openAndShow = useOpenAndShow();

  useEffect(() => {
    if (!simple || !isHome || (reviewer && !isReviewAvailable)) return;
    openAndShow(({ openReviewTab, openExploreTab }) =>
      reviewer ? openReviewTab(true) : openExploreTab({ preview: true }),
    );
  }, [simple, isHome, reviewer, isReviewAvailable, openAndShow]);
  return null;
}
