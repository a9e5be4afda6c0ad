import { useTranslation } from 'react-i18next';
import { formatAge } from '../../../lib/format-age.ts';
import { useTicker } from '../../../lib/use-ticker.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';

const REREAD_MS = 30_000; // the age counts in minutes
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** When a dataset came: how long ago on its first day, then the date. */
export function UploadedAge({ at }: { at: number }) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const age = Math.max(0, useTicker(REREAD_MS) - at);
  const text = () => {
    if (age < MINUTE_MS) return t('batch.detail.uploadedJustNow');
    if (age < DAY_MS) return t('batch.detail.uploadedAgo', { age: formatAge(t, age) });
    return t('batch.detail.uploaded', { date: formatDateTime(at, { dateStyle: 'medium' }) });
  };
  return <span title={formatDateTime(at, { dateStyle: 'medium', timeStyle: 'short' })}>{text()}</span>;
}
