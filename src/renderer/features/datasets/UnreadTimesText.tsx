import { useTranslation } from 'react-i18next';
import type { UnreadTimes } from '../../../shared/ipc-contracts/common.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';

/** What an import says of records whose time of recording nobody can read. */
export function UnreadTimesText({ count, example }: UnreadTimes) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return t('batch.import.unreadTimes', { count, formatted: formatNumber(count), example });
}
