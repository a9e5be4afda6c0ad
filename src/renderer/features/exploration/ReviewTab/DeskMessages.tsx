import type { TFunction } from 'i18next';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import './DeskMessages.css';
import type { DeskNotice, DeskState } from './review-desk.ts';

/** What the last action came to, and why the queue can't be read. */
export function DeskMessages({ state: { notice, error } }: { state: Pick<DeskState, 'notice' | 'error'> }) {
  const { t } = useTranslation();
  const message = useRef<HTMLParagraphElement>(null);
  // Whoever decides a case has scrolled down to its links.
  useEffect(() => {
    if (notice) message.current?.scrollIntoView({ block: 'nearest' });
  }, [notice]);
  return (
    <>
      {notice && (
        <p ref={message} role="status" className="vr-desk-message">
          {noticeText(notice, t)}
        </p>
      )}
      {error !== null && (
        <p role="alert" className="vr-desk-message">
          {t('review.error', { message: error })}
        </p>
      )}
    </>
  );
}

function noticeText(notice: DeskNotice, t: TFunction): string {
  if ('message' in notice) return notice.message;
  // Beside the next case it would seem to be about that one.
  if (notice.key === 'nothingApart') {
    return [notice.entityName, t('review.impact.none'), t('review.impact.noneSub')].join(' · ');
  }
  return t(`review.notice.${notice.key}`);
}
