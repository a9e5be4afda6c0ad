import { useBlocker } from '@tanstack/react-router';
import { createContext, useContext, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { tellUnsavedChanges } from '../lib/unsaved-changes.ts';
import { useWorkspaceTab } from '../lib/workspace-tab.ts';
import { Button } from './ui/Button.tsx';
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './ui/Dialog.tsx';
import { Spinner } from './ui/Spinner.tsx';

/** True turns off every guard below it. */
export const PromptsOffContext = createContext(false);

export type UnsavedChangesGuardProps = {
  /** Whether the page has changes that a save would keep. */
  when: boolean;
  /** Resolves whether it saved. It doesn't navigate: the guard goes on to where the user was going. */
  onSave: () => Promise<boolean>;
  canSave?: boolean;
  title?: string;
  description?: string;
  saveLabel?: string;
  /** After a save from the dialog the user stays on the page. */
  stayAfterSave?: boolean;
};

/** Asks before a changed page is left or its workspace tab is closed. */
export function UnsavedChangesGuard({
  when,
  onSave,
  canSave = true,
  title,
  description,
  saveLabel,
  stayAfterSave = false,
}: UnsavedChangesGuardProps) {
  const { t } = useTranslation();
  const [isSaving, setIsSaving] = useState(false);
  const promptsOff = useContext(PromptsOffContext);
  const departure = useDeparture(when && !promptsOff);

  const save = async () => {
    setIsSaving(true);
    const saved = await onSave().catch(() => false); // the page shows its own error
    setIsSaving(false);
    if (saved && !stayAfterSave) departure?.leave();
    else departure?.stay();
  };

  return (
    <Dialog open={departure !== null} onOpenChange={() => !isSaving && departure?.stay()}>
      <DialogContent focusesBox={!canSave}>
        <DialogHeader>
          <DialogTitle>{title ?? t('ui.unsavedChanges.title')}</DialogTitle>
          <DialogDescription>{description ?? t('ui.unsavedChanges.description')}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button variant="ghost" disabled={isSaving} onClick={() => departure?.leave()}>
            {t('ui.unsavedChanges.discard')}
          </Button>
          <Button data-safe-choice disabled={isSaving || !canSave} onClick={save}>
            {isSaving && <Spinner size={16} />}
            {saveLabel ?? t('ui.unsavedChanges.save')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

type Departure = { leave: () => void; stay: () => void };

/** The navigation or the closing of the tab that waits for the user's word, if one does. */
function useDeparture(isArmed: boolean): Departure | null {
  const tab = useWorkspaceTab();
  const navigation = useBlocker({
    disabled: !isArmed,
    enableBeforeUnload: false,
    withResolver: true,
    shouldBlockFn: ({ current, next }) => {
      const leaves = current.pathname !== next.pathname;
      if (leaves && !tab?.active) tab?.activate(); // the user sees the page that asks
      return leaves;
    },
  });

  useEffect(() => (isArmed ? tellUnsavedChanges() : undefined), [isArmed]);

  const [closing, setClosing] = useState<Departure | null>(null);
  const guardClose = tab?.guardClose;
  const activate = tab?.activate;
  useEffect(() => {
    if (!isArmed || !guardClose) return;
    return guardClose(
      () =>
        new Promise((resolve) => {
          const answer = (mayClose: boolean) => () => {
            setClosing(null);
            resolve(mayClose);
          };
          activate?.();
          setClosing({ leave: answer(true), stay: answer(false) });
        }),
    );
  }, [isArmed, guardClose, activate]);

  if (closing) return closing;
  return navigation.status === 'blocked' ? { leave: navigation.proceed, stay: navigation.reset } : null;
}
