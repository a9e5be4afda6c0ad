/*
 * Draws the dialogs that explain a failure and offer the ways out of it. `FailureDialog` is a
 * frame for title, message, detail, hint and the caller's buttons; `EngineFailureDialog` fills it
 * from a failed runtime state, and `PortConflictDialog` lays out its own. None of them keeps the
 * open state: the caller owns it through `DialogSwitch`, so the buttons here call
 * `onOpenChange(false)` themselves before they act.
 */
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { RuntimeState } from '../../../shared/ipc-contracts/profiles.ts';
import { Button } from '../../components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog.tsx';

export interface DialogSwitch {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export type EngineFailure = Extract<RuntimeState, { status: 'failed' }>;

/**
 * `open` and `onOpenChange` pass on to `Dialog` as the rest props. With neither detail nor hint
 * the whole body is left out, and an empty string counts as neither.
 */
export function FailureDialog({
  title,
  message,
  detail,
  hint,
  children,
  ...dialog
}: DialogSwitch & {
  title: string;
  message: string;
  detail: string | undefined;
  hint?: ReactNode;
  /** The ways out. */
  children: ReactNode;
}) {
  return (
    <Dialog {...dialog}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="vr-tone-destructive">{title}</DialogTitle>
          <DialogDescription>{message}</DialogDescription>
        </DialogHeader>
        {(detail || hint) && (
          <DialogBody>
            {detail && <pre className="vr-failure-detail">{detail}</pre>}
            {hint && <p className="vr-failure-hint">{hint}</p>}
          </DialogBody>
        )}
        <DialogFooter>{children}</DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Of an engine that didn't start, or ended by itself. */
export function EngineFailureDialog({
  failure,
  onRetry,
  ...dialog
}: DialogSwitch & { failure: EngineFailure; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <FailureDialog
      {...dialog}
      title={t(failure.wasReady ? 'status.failedDialog.titleStopped' : 'status.failedDialog.title')}
      message={failure.message}
      detail={failure.detail}
      hint={hintFor(failure, t)}
    >
      {/* An engine that ended by itself stays down until somebody asks for it. */}
      <Button
        onClick={() => {
          // Closes through the caller's state first; a retry that fails again can then open the
          // dialog anew.
          dialog.onOpenChange(false);
          onRetry();
        }}
      >
        {t('status.portConflict.retry')}
      </Button>
    </FailureDialog>
  );
}

/**
 * Advice for the kinds that have some. Null for the others makes `FailureDialog` leave out the
 * hint. A 'port-conflict' would end there too, but the status bar gives that kind to
 * `PortConflictDialog`.
 */
function hintFor({ kind }: EngineFailure, t: TFunction): ReactNode {
  switch (kind) {
    case 'no-engine':
      return (
        <>
          {t('status.failedDialog.hintBefore')} <code>extra-resources/vandrel/bin/</code>
          {t('status.failedDialog.hintAfter')}
        </>
      );
    case 'disk-full':
      return t('status.failedDialog.diskFull');
    case 'missing-records':
      return t('status.failedDialog.missingRecords');
    case 'damaged-records':
      return t('status.failedDialog.damagedRecords');
    default:
      return null;
  }
}

export function PortConflictDialog({
  port,
  onRetry,
  onSwitchPort,
  ...dialog
}: DialogSwitch & { port: number | undefined; onRetry: () => void; onSwitchPort: () => void }) {
  const { t } = useTranslation();
  // Builds a click handler that closes the dialog and then acts. `closeAnd()` only closes, as
  // cancelling should; `closeAnd(onRetry)` closes and goes on to call `onRetry`.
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
