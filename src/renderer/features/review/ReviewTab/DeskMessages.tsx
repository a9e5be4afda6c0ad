import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { refusedJoinText } from '../refused-join-text.ts';
import './DeskMessages.css';
import type { DeskNotice, DeskState } from './review-desk.ts';

/**
 * What the last action came to, and why the queue can't be read, above all else. Whoever decides a case has scrolled down
 * to its links: the first stays in sight.
 */
export function DeskMessages({
  state: { notice, error },
  records = [],
  config,
  children,
}: {
  state: Pick<DeskState, 'notice' | 'error'>;
  /** Those of the case on screen. */
  records?: readonly EntityRecord[] | undefined;
  config: SchemaConfig;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  return (
    <div className="vr-desk">
      {notice && (
        <div className="vr-desk-message">
          {'key' in notice ? (
            <p role="status">{noticeText(notice, t)}</p>
          ) : (
            <Notice>
              {'refused' in notice
                ? `${refusedJoinText(t, notice.refused, records, config)} ${t('review.apart.wayOut')}`
                : notice.message}
            </Notice>
          )}
        </div>
      )}
      {error !== null && <Notice>{t('review.error', { message: error })}</Notice>}
      {children}
    </div>
  );
}

function noticeText(notice: Extract<DeskNotice, { key: unknown }>, t: TFunction): string {
  const outcome =
    notice.key === 'nothingApart'
      ? `${t('review.impact.none')} · ${t('review.impact.noneSub')}`
      : t(`review.notice.${notice.key}`);
  // Beside the next case it would seem to be about that one.
  return notice.entityName ? `${notice.entityName} · ${outcome}` : outcome;
}
