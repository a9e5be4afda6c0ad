import { useTranslation } from 'react-i18next';
import { missedRecordCount } from '../../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { failedRowText } from '../../../datasets/run-batch-import.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import './FailedRows.css';

/** Which rows of a file didn't get into its dataset, and why. */
export function FailedRows({ entry }: { entry: BatchHistoryEntry }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { firstError, failedRows = [] } = entry;
  const count = missedRecordCount(entry);
  if (count === 0 || firstError === undefined) return null;
  const shown = failedRows.length;
  // The engine may have gone away: that is the first error then, and no row's own.
  const reasons = new Set([firstError, ...failedRows.map(failedRowText)]);
  return (
    <Notice title={t('batch.detail.failedRows.title', { count, formatted: formatNumber(count) })}>
      {shown > 0 && shown < count && t('batch.detail.failedRows.first', { count: shown, shown })}
      <ul className="vr-failed-rows">
        {[...reasons].map((reason) => (
          <li key={reason}>{reason}</li>
        ))}
      </ul>
    </Notice>
  );
}
