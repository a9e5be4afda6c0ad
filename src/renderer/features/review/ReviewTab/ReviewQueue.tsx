/*
 * Connects the review desk to the queue page. The desk's state flows down into the header menu,
 * the messages and the table, and what the user does there flows back as calls on the desk. It
 * holds no state itself, so the screen changes with the next `state`.
 */
import { useTranslation } from 'react-i18next';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { useQuietChanges } from '../../../connection/use-quiet-changes.ts';
import type { ReviewEngine } from '../../../review/engine.ts';
import { DeskMessages } from './DeskMessages.tsx';
import { ReviewQueueTable } from './ReviewQueueTable.tsx';
import type { DeskState, ReviewDesk } from './review-desk.ts';
import { useReviewHeaderMenu } from './use-review-header-menu.tsx';

const REFRESH_PAUSE_MS = 600;

/** The review tab while no case is claimed. */
export function ReviewQueue({
  desk,
  state,
  engine,
  hasActor,
}: {
  desk: ReviewDesk;
  state: DeskState;
  engine: ReviewEngine;
  hasActor: boolean;
}) {
  const { t } = useTranslation();
  const { busy, loading, loadedAt } = state;
  // Put on hold while the desk is busy, so that following outside changes doesn't cut across an
  // action under way.
  useQuietChanges(REFRESH_PAUSE_MS, () => desk.follow(), { isOnHold: busy });
  // `loading` bars resolving many only as long as nothing has been read: during a later refresh
  // `loadedAt` is set, and the entry stays usable.
  const action = useReviewHeaderMenu({
    ...state,
    onRefresh: () => desk.refresh(),
    resolveMany: {
      disabled: busy || !hasActor || (loading && loadedAt === null),
      onOpen: () => desk.startAutomatic(),
    },
  });
  const header = {
    overline: t('review.kicker'),
    title: t('review.heading'),
    description: t('review.description'),
    action,
  };
  return (
    <PageLayout header={header}>
      <DeskMessages state={state} config={engine.config}>
        <ReviewQueueTable
          queue={state}
          engine={engine}
          disabled={busy || !hasActor}
          onLoadMore={() => void desk.load({ more: true })}
          onOpen={(reviewCase) => void desk.open(reviewCase)}
          onAbandon={(caseIds) => void desk.abandon(caseIds)}
        />
      </DeskMessages>
    </PageLayout>
  );
}
