/*
 * Shows a notice with the number of rows that failed and the reasons known for them, or nothing
 * when no row failed or no first error was stored. The reasons come from the entry's failed rows,
 * each put into words by the import code.
 */
import { useTranslation } from 'react-i18next';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { failedRowText } from '../../../datasets/run-batch-import.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import './FailedRows.css';

/** Which rows of a file didn't get into its dataset, and why. */
export function FailedRows({ entry }: { entry: BatchHistoryEntry }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { recordsFailed: count, firstError, failedRows } = entry;
  if (count === 0 || firstError === undefined) return null;
  // Earlier imports kept only the first.
  const reasons = failedRows?.map(failedRowText) ?? [firstError];
  // The extra sentence appears when fewer reasons are known than rows failed: 5 failures with just
  // the first error stored give one reason, and 1 < 5.
  return (
    <Notice title={t('batch.detail.failedRows.title', { count, formatted: formatNumber(count) })}>
      {reasons.length < count && t('batch.detail.failedRows.first', { count: reasons.length, shown: reasons.length })}
      <ul className="vr-failed-rows">
        {reasons.map((reason) => (
          <li key={reason}>{reason}</li>
        ))}
      </ul>
    </Notice>
  );
}
