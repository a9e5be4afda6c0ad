/*
 * Shows the failure held by the late-failure module in a dialog, with the page's name and the
 * detail, until it is dismissed.
 */
import { useTranslation } from 'react-i18next';
import { FailureLine } from '../components/FailureLine.tsx';
import { Button } from '../components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../components/ui/Dialog.tsx';
import { useLateFailure } from '../lib/late-failure.ts';

/** Tells what could not be saved when its page is no longer there to do so. */
export function LateFailureNotice() {
  const { t } = useTranslation();
  // The failure is not held here, because other code drops it too: `SaasCacheReset` calls
  // `forgetLateFailures` when the account changes.
  const [failure, forget] = useLateFailure();
  if (!failure) return null;
  // `open` is constant, so a change can only be a closing.
  return (
    <Dialog open onOpenChange={forget}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('ui.lateFailure.title')}</DialogTitle>
          <DialogDescription>{t('ui.lateFailure.description', { page: failure.page })}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <FailureLine>{failure.detail}</FailureLine>
        </DialogBody>
        <DialogFooter>
          <Button onClick={forget}>{t('ui.dialog.close')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
