/*
 * Dialogs for an engine that failed to start and for a port that is taken. Their open state
 * belongs to the caller, who hands in `open` and `onOpenChange`, and both pass on to `Dialog`. The
 * startup dialog fills the general failure dialog with the failure's message and detail and adds a
 * hint; the port dialog offers actions instead.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { RuntimeState } from '../../../shared/ipc-contracts/profiles.ts';
import { Button } from '../ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../ui/Dialog.tsx';

export interface DialogSwitch {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Narrowed to the failed state, so `message` and `detail` can be read without checking the status
 * first.
 */
type EngineFailure = Extract<RuntimeState, { status: 'failed' }>;

/**
 * An undefined or empty `detail` leaves out the body; `children` follow below it.
 */
export function FailureDialog({
  title,
  message,
  detail,
  children,
  ...dialog
}: DialogSwitch & { title: string; message: string; detail: string | undefined; children?: ReactNode }) {
  return (
    <Dialog {...dialog}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="vr-tone-destructive">{title}</DialogTitle>
          <DialogDescription>{message}</DialogDescription>
        </DialogHeader>
        {detail && (
          <DialogBody>
            <pre className="vr-failure-detail">{detail}</pre>
          </DialogBody>
        )}
        {children}
      </DialogContent>
    </Dialog>
  );
}

export function StartupErrorDialog({ failure, ...dialog }: DialogSwitch & { failure: EngineFailure }) {
  const { t } = useTranslation();
  return (
    <FailureDialog {...dialog} title={t('status.failedDialog.title')} message={failure.message} detail={failure.detail}>
      <p className="vr-failure-hint">
        {t('status.failedDialog.hintBefore')} <code>extra-resources/vandrel/bin/</code>
        {t('status.failedDialog.hintAfter')}
      </p>
    </FailureDialog>
  );
}

export function PortConflictDialog({
  port,
  onRetry,
  onSwitchPort,
  ...dialog
}: DialogSwitch & { port: number | undefined; onRetry: () => void; onSwitchPort: () => void }) {
  const { t } = useTranslation();
  // Builds a click handler that asks the caller to close first and then acts, so an action that
  // opens the dialog again has the last word. Without `act` it only closes, as for cancel.
  const closeAnd = (act?: () => void) => () => {
    dialog.onOpenChange(false);
    act?.();
  };
  return (
    <Dialog {...dialog}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('status.portConflict.title')}</DialogTitle>
          <DialogDescription>{t('status.portConflict.body', { port })}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button variant="outline" onClick={closeAnd()}>
            {t('status.portConflict.cancel')}
          </Button>
          <Button variant="outline" onClick={closeAnd(onRetry)}>
            {t('status.portConflict.retry')}
          </Button>
          <Button onClick={closeAnd(onSwitchPort)}>{t('status.portConflict.switchPort')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
