/*
 * Compares a file's row count with what is left below the capacity limit, and turns the result
 * into a flag and at most one notice. A full installation gets a danger notice, a file that is too
 * long a neutral one that says how many rows fit.
 */
import { useTranslation } from 'react-i18next';
import { CAPACITY_LIMIT } from '../../../../../shared/capacity.ts';
import type { FileProfile } from '../../../../../shared/file-profile.ts';
import type { MappingNotice } from '../../../../components/mapping-table/MappingTable.tsx';
import { useCapacityUsed } from '../../../../datasets/capacity.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';

/** Whether the installation is full, and what to say of a file that doesn't fit whole. */
export function useRoom({ totalRows, truncatedAt100k }: FileProfile, isLimited: boolean) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const used = useCapacityUsed();
  const none: { isFull: boolean; notices: MappingNotice[] } = { isFull: false, notices: [] };
  // While the use isn't known, nothing is claimed about it.
  if (!isLimited || used === null) return none;

  // Use above the limit counts as full, not as negative room.
  const room = Math.max(0, CAPACITY_LIMIT - used);
  if (room === 0) {
    const content = (
      <>
        <b>{t('batch.capacity.fullTitle')}</b> {t('batch.capacity.fullBody', { limit: formatNumber(CAPACITY_LIMIT) })}
      </>
    );
    return { isFull: true, notices: [{ key: 'full', tone: 'danger' as const, content }] };
  }
  // With 300 left, a file of 300 rows passes without notice and one of 1,000 is told that 300 fit.
  // A truncated count gets the notice even if it fits, and is shown with a plus.
  if (!truncatedAt100k && totalRows <= room) return none;
  const rows = `${formatNumber(totalRows)}${truncatedAt100k ? '+' : ''}`;
  const content = (
    <>
      {t('batch.capacity.truncatePrefix')} <b>{formatNumber(Math.min(totalRows, room))}</b>{' '}
      {t('batch.capacity.truncateSuffix', { rows, remaining: formatNumber(room) })}
    </>
  );
  return { isFull: false, notices: [{ key: 'room', tone: 'neutral' as const, isUrgent: true as const, content }] };
}
