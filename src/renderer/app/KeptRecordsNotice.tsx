/*
 * Waits for a report from the bridge about records that a deleted profile left behind, then shows
 * the profile's name and the folders in a dialog until it is closed.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { KeptRecords } from '../../shared/ipc-contracts/profiles.ts';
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
import { vandrelBridge } from '../lib/bridge.ts';

/** Tells what a deleted profile has left on the disk. The page on which it was deleted may be gone with it. */
export function KeptRecordsNotice() {
  const { t } = useTranslation();
  const [kept, setKept] = useState<KeptRecords | null>(null);
  // What the subscription returns becomes the effect's cleanup, so it ends when the notice is
  // unmounted.
  useEffect(() => vandrelBridge().profiles.onRecordsKept(setKept), []);
  if (!kept) return null;

  // The dialog is mounted as open, so a change can only mean closing; clearing the report removes
  // the dialog.
  const close = () => setKept(null);
  return (
    <Dialog open onOpenChange={close}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('profiles.kept.title')}</DialogTitle>
          <DialogDescription>{t('profiles.kept.body', { name: kept.profileName })}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <pre className="vr-failure-detail">{kept.folders.join('\n')}</pre>
        </DialogBody>
        <DialogFooter>
          <Button onClick={close}>{t('ui.dialog.close')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
