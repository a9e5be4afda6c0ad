/*
 * Asks before a dataset is deleted and then follows the deletion through its states. The hook owns
 * the state and does the work; the dialog chooses texts and buttons by state.at and passes the
 * entry to the hook's functions. Closing goes through one function, which refuses while work is
 * under way. After an error the user can go on with the records or remove just the entry.
 */
import { useTranslation } from 'react-i18next';
import { liveRecordCount } from '../../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { Button } from '../../../components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../../components/ui/Dialog.tsx';
import { ProgressBar } from '../../../components/ui/ProgressBar.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { DELETE_ATTEMPTS, type DeletionProgress } from '../../../datasets/delete-batch-records.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import './DeleteDatasetDialog.css';
import { type DatasetDeletion, useDatasetDeletion } from './use-dataset-deletion.ts';

export interface DeleteDatasetDialogProps {
  profileId: string;
  /** Open while there is one. */
  entry: BatchHistoryEntry | null;
  onClose: () => void;
  /**
   * Handed to the hook and not called by the dialog itself; onClose is for leaving the dialog by
   * its button or by dismissing it.
   */
  onDeleted: () => void;
}

export function DeleteDatasetDialog({ profileId, entry, onClose, onDeleted }: DeleteDatasetDialogProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { state, reset, removeRecords, removeEntryOnly } = useDatasetDeletion(profileId, onDeleted);
  // Waiting isn't counted as busy: the cancel button stays usable then, while the destructive one
  // is disabled.
  const isBusy = state.at === 'running' || state.at === 'loading-detail';
  const close = () => {
    // Also stops other ways of dismissing the dialog, since onOpenChange leads here too.
    if (isBusy) return;
    // The state is reset before the caller clears the entry; an old error would otherwise greet
    // the next dataset that is opened in this dialog.
    reset();
    onClose();
  };
  return (
    <Dialog open={entry !== null} onOpenChange={close}>
      <DialogContent className="vr-delete-dataset" isBusy={isBusy}>
        <DialogHeader>
          <DialogTitle>{t('batch.deleteDialog.title')}</DialogTitle>
          {entry && (
            <DialogDescription>
              {t('batch.deleteDialog.bodyPrefix')}{' '}
              <span className="vr-mono">{formatNumber(liveRecordCount(entry))}</span>{' '}
              {t('batch.deleteDialog.bodySuffix', { fileName: entry.fileName || t('batch.datasets.unnamed') })}
            </DialogDescription>
          )}
        </DialogHeader>
        {state.at === 'running' && (
          <DialogBody>
            <Progress {...state} />
          </DialogBody>
        )}
        {state.at === 'error' && (
          <DialogBody>
            <Failure {...state} />
          </DialogBody>
        )}
        <DialogFooter>
          {isBusy ? (
            <Button variant="outline" disabled>
              <Spinner size={16} />
              {t(`batch.deleteDialog.${state.at === 'running' ? 'disassembling' : 'loadingRecords'}`)}
            </Button>
          ) : (
            <Button variant="outline" data-safe-choice onClick={close}>
              {t('batch.common.cancel')}
            </Button>
          )}
          {entry && state.at === 'error' && (
            <>
              <Button variant="outline" onClick={() => void removeEntryOnly(entry)}>
                {t('batch.deleteDialog.removeLocalOnly')}
              </Button>
              <Button variant="destructive" onClick={() => void removeRecords(entry)}>
                {t('batch.deleteDialog.retryFrom', { index: formatNumber(state.failedIndex + 1) })}
              </Button>
            </>
          )}
          {state.at === 'waiting' && (
            <Button variant="destructive" disabled>
              <Spinner size={16} />
              {t('batch.deleteDialog.waiting')}
            </Button>
          )}
          {entry && state.at === 'idle' && (
            <Button variant="destructive" onClick={() => void removeRecords(entry)}>
              {t('batch.deleteDialog.confirm')}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The index counts from 0 and the text from 1, while the bar shows only what is done. Index 3 of
 * 10 reads 4/10 at 30 percent. At index 10 the minimum keeps the text at 10/10 and the bar is at
 * 100. With a total of 0 it reads 0/0, and the divisor of at least 1 keeps the percentage at 0
 * instead of NaN.
 */
function Progress({ recordIndex, recordTotal, attempt }: DeletionProgress) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <div className="vr-delete-dataset-progress">
      <p>
        {t('batch.deleteDialog.recordLabel')}{' '}
        <b className="vr-mono">
          {formatNumber(Math.min(recordIndex + 1, recordTotal))}/{formatNumber(recordTotal)}
        </b>{' '}
        {t('batch.deleteDialog.attempt', { attempt, total: DELETE_ATTEMPTS })}
      </p>
      <ProgressBar
        label={t('batch.deleteDialog.disassembling')}
        percent={Math.round((recordIndex / Math.max(1, recordTotal)) * 100)}
      />
    </div>
  );
}

/**
 * Without a total there is no position among the records to name, so the message stands alone.
 * Otherwise the index is shifted by one for reading: a failedIndex of 4 among 20 is reported as
 * record 5 of 20, the same number that the retry button shows.
 */
function Failure({ failedIndex, recordTotal, message }: Extract<DatasetDeletion, { at: 'error' }>) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <p role="alert" className="vr-delete-dataset-error">
      {recordTotal === undefined
        ? message
        : t('batch.deleteDialog.failedAt', {
            index: formatNumber(failedIndex + 1),
            total: formatNumber(recordTotal),
            attempts: DELETE_ATTEMPTS,
            message,
          })}
    </p>
  );
}
