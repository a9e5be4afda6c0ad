/*
 * Shows one sample file with its status text, badge, progress bar and error. Everything is derived
 * from the file's state on each render: percentOf decides on the bar, statusText on the sentence
 * and BADGES on the badge.
 */
import type { TFunction } from 'i18next';
import { Check, FileSpreadsheet, type LucideIcon, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../../../../shared/format.ts';
import { Badge, type BadgeVariant } from '../../../../components/ui/Badge.tsx';
import { ProgressBar } from '../../../../components/ui/ProgressBar.tsx';
import { Spinner } from '../../../../components/ui/Spinner.tsx';
import type { SampleFileState } from './sample-runs.ts';

export function SampleFileRow({ file }: { file: SampleFileState }) {
  const { t } = useTranslation();
  const { fileName, status, recordsFailed, error } = file;
  // A file that is done but has failed records keeps the brand tone, so green stands for a full
  // success only.
  const isClean = status === 'done' && recordsFailed === 0;
  return (
    <li className="vr-sample-file">
      <FileSpreadsheet size={18} aria-hidden />
      <div className="vr-sample-file-text">
        <b>{fileName}</b>
        <span>{statusText(file, t)}</span>
      </div>
      <StatusBadge status={status} />
      <ProgressBar
        label={fileName}
        percent={percentOf(file)}
        tone={isClean ? 'success' : status === 'already-imported' ? 'muted' : 'brand'}
      />
      {error && (
        <p role="alert">{t(`batch.sampleRow.${status === 'failed' ? 'failedError' : 'firstError'}`, { error })}</p>
      )}
    </li>
  );
}

/**
 * Here text is the last part of a translation key, which is why 'already-imported' maps to
 * alreadyImported. The Record type makes a new status without a badge a type error.
 */
const BADGES: Record<SampleFileState['status'], { text: string; variant: BadgeVariant; icon?: LucideIcon }> = {
  queued: { text: 'queued', variant: 'secondary' },
  running: { text: 'running', variant: 'brand' },
  done: { text: 'done', variant: 'success', icon: Check },
  'already-imported': { text: 'alreadyImported', variant: 'secondary', icon: Check },
  failed: { text: 'failed', variant: 'destructive', icon: TriangleAlert },
};

function StatusBadge({ status }: Pick<SampleFileState, 'status'>) {
  const { t } = useTranslation();
  // Renamed because JSX needs a capital letter for a component; queued and running have no icon,
  // and running gets a spinner instead.
  const { text, variant, icon: Icon } = BADGES[status];
  return (
    <Badge variant={variant}>
      {status === 'running' && <Spinner size={12} />}
      {Icon && <Icon size={12} aria-hidden />}
      {t(`batch.sampleRow.badge.${text}`)}
    </Badge>
  );
}

/** Null while nobody can tell. */
function percentOf({ status, phase, recordsAdded, recordsFailed, totalRecords }: SampleFileState): number | null {
  // Only submitting has counts to go by; in other phases of a running file the bar is
  // indeterminate.
  if (status === 'running' && phase !== 'submitting') return null;
  // Keeps a total of 0 away from the division below: a running or queued file shows 0, an ended
  // one 100.
  if (status === 'queued' || totalRecords === 0) return status === 'running' || status === 'queued' ? 0 : 100;
  // With 100 added and 1,100 failed of 1,386 this gives 87. Files that have ended fill the bar
  // whatever their counts.
  return status === 'running' ? Math.round(((recordsAdded + recordsFailed) / totalRecords) * 100) : 100;
}

/**
 * Builds the sentence under the file name. The numbers go through the shared formatNumber, and the
 * words through the t that the row passes in.
 */
function statusText(file: SampleFileState, t: TFunction): string {
  const { status, phase, recordsAdded: added, recordsFailed: failed, totalRecords: total } = file;
  const text = (key: string, values = {}) => t(`batch.sampleRow.status.${key}`, values);
  switch (status) {
    // These two statuses are their own translation keys; what went wrong is told in the row's
    // error paragraph.
    case 'queued':
    case 'failed':
      return text(status);
    case 'already-imported':
      return text('alreadyImported', { n: formatNumber(added) });
    case 'done':
      return failed > 0
        ? text('doneWithFailed', { added: formatNumber(added), failed: formatNumber(failed) })
        : text('done', { n: formatNumber(added) });
    case 'running': {
      // The phase serves as the translation key, with 'running' for when none is known yet.
      if (phase !== 'submitting') return text(phase ?? 'running');
      const failedSuffix = failed > 0 ? t('batch.run.failedSuffix', { n: formatNumber(failed) }) : '';
      // Failed records count as processed, so the number goes on rising when records are refused;
      // the suffix tells how many failed.
      return text('importing', { processed: formatNumber(added + failed), total: formatNumber(total), failedSuffix });
    }
  }
}
