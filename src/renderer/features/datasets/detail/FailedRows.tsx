/*
 * Tells in a notice how many rows of an import are missing and for what reasons. A running import
 * gets a plain notice instead, and nothing is drawn when no row is missing or there is nothing to
 * say about it.
 */
import { useTranslation } from 'react-i18next';
import { isCutOff, missedRecordCount } from '../../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { failedRowText } from '../../../datasets/run-batch-import.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import './FailedRows.css';

/** Which rows of a file didn't get into its dataset, and why. */
export function FailedRows({ entry }: { entry: BatchHistoryEntry }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { importState, firstError, failedRows = [] } = entry;
  const count = missedRecordCount(entry);
  if (importState === 'running') return <Notice isOrdinary>{t('batch.detail.failedRows.running')}</Notice>;
  // A count above 0 isn't enough: without a first error, failed rows or an import state there
  // would be no reason to give.
  if (count === 0 || (firstError === undefined && failedRows.length === 0 && !importState)) return null;
  // The entry may hold fewer failed rows than were missed: with 50 held of 120, the notice says
  // that these are the first 50. Reasons go through a set, so one shared by many rows is listed
  // once and can serve as the React key.
  const shown = failedRows.length;
  // The engine may have gone away: that is the first error then, and no row's own.
  const reasons = new Set([...(firstError === undefined ? [] : [firstError]), ...failedRows.map(failedRowText)]);
  return (
    <Notice title={t('batch.detail.failedRows.title', { count, formatted: formatNumber(count) })}>
      {isCutOff(entry)
        ? t('batch.detail.failedRows.cutOff')
        : shown > 0 && shown < count && t('batch.detail.failedRows.first', { count: shown, shown })}
      {reasons.size > 0 && (
        <ul className="vr-failed-rows">
          {[...reasons].map((reason) => (
            <li key={reason}>{reason}</li>
          ))}
        </ul>
      )}
    </Notice>
  );
}
