/*
 * Defines the review tab, of which one is enough: the opener offers a new tab to openOne and
 * returns the id of the one active afterwards.
 */
import { ShieldQuestionMark } from 'lucide-react';
import { asPreview, newTab, plainly, tabKind } from './tab-kind.ts';

export const reviewTabs = tabKind('review')({
  present: (_tab, t) =>
    plainly(ShieldQuestionMark, t('exploration.tabStrip.review'), t('exploration.tabStrip.reviewTitle')),
  openers: (opening) => ({
    openReviewTab: (preview?: boolean) =>
      opening.openOne({
        ...newTab('review'),
        kind: 'review',
        ...(opening.useCaseId && { useCaseId: opening.useCaseId }),
        ...asPreview(preview),
      }),
  }),
});
