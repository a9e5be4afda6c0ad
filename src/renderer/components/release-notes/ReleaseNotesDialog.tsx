/*
 * Shows the changelog in a dialog, with a choice in its footer whether it appears after an
 * upgrade. The caller reads the entries and owns whether the dialog is open; the choice is read
 * and stored here, over the bridge. Entries go through three states: null shows loading, an empty
 * array a notice, and anything else one foldable release each, the first unfolded.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChangelogEntry } from '../../../shared/changelog.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { Checkbox } from '../ui/Checkbox.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '../ui/Dialog.tsx';
import { ViewState } from '../ui/ViewState.tsx';
import './ReleaseNotesDialog.css';

interface ReleaseNotesDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Null while they are read. */
  entries: readonly ChangelogEntry[] | null;
}

export function ReleaseNotesDialog({ open, onOpenChange, entries }: ReleaseNotesDialogProps) {
  const { t } = useTranslation();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent focusesBox>
        <DialogHeader>
          <DialogTitle>{t('preferences.releaseNotes.dialogTitle')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="vr-release-notes">
          {entries === null && <ViewState kind="loading">{t('preferences.releaseNotes.loading')}</ViewState>}
          {entries?.length === 0 && <ViewState kind="empty">{t('preferences.releaseNotes.empty')}</ViewState>}
          {entries?.map((entry, at) => (
            <Release key={entry.title} entry={entry} isFirst={at === 0} />
          ))}
        </DialogBody>
        <DialogFooter>
          <ShowOnUpgrade />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Opening one closes the others: they share a name. */
function Release({ entry: { version, date, body }, isFirst }: { entry: ChangelogEntry; isFirst: boolean }) {
  // A version that begins with a digit gets a "v", so "1.4.0" reads "v1.4.0"; one that begins with
  // a letter stays as it is.
  return (
    <details name="vr-release" open={isFirst}>
      <summary>
        {/^\d/.test(version) ? `v${version}` : version}
        {date && <time dateTime={date}>{date}</time>}
      </summary>
      <pre>{body}</pre>
    </details>
  );
}

function ShowOnUpgrade() {
  const { t } = useTranslation();
  // Null until the stored choice has been read. The checkbox is disabled until then, and stays so
  // if reading fails.
  const [isShown, setIsShown] = useState<boolean | null>(null);

  useEffect(() => {
    vandrelBridge()
      .releaseLog.getOnUpgrade()
      .then(setIsShown, () => {});
  }, []);

  // The checkbox says the opposite of what is stored: ticking it passes true here and stores
  // false.
  const change = (isHidden: boolean) => {
    setIsShown(!isHidden);
    // The tick is shown before it is stored. If storing fails, it goes back: after ticking,
    // `isHidden` is true, so `isShown` becomes true again and the box is unticked.
    vandrelBridge()
      .releaseLog.setOnUpgrade(!isHidden)
      .catch(() => setIsShown(isHidden));
  };
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is one of ours
    <label className="vr-release-notes-choice">
      <Checkbox
        disabled={isShown === null}
        checked={isShown === false}
        onChange={(event) => change(event.target.checked)}
      />
      {t('preferences.releaseNotes.dontShowOnUpgrade')}
    </label>
  );
}
