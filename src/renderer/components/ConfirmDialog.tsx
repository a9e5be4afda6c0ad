/*
 * Asks for confirmation, runs the caller's action and deals with how it ends. The action starts
 * only when the choice is made and the typed text is right, and while it runs neither closing nor
 * submitting has an effect. Success leads to `onDone` and failure to a message in the dialog, both
 * only if the address is still the one it started from. `open` belongs to the caller, and success
 * calls `onDone` but not `onClose`.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ipcErrorMessage } from '../lib/ipc-error-message.ts';
import { lateFailureTeller } from '../lib/late-failure.ts';
import { useTakesLong } from '../lib/use-takes-long.ts';
import { Button } from './ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from './ui/Dialog.tsx';
import { Field } from './ui/Field.tsx';
import { Input } from './ui/Input.tsx';
import { Spinner } from './ui/Spinner.tsx';
import './ConfirmDialog.css';
import { FailureLine } from './FailureLine.tsx';

export interface ConfirmDialogProps {
  open: boolean;
  title: string;
  body: string;
  /** What softens it. */
  note?: string;
  /** What has to be chosen first, and whether it is. */
  choice?: { control: ReactNode; isMade: boolean };
  /** What has to be typed before anything happens. */
  typed?: { label: string; isRight: (text: string) => boolean };
  labels: { cancel: string; confirm: string; running: string };
  /** Does it. When it rejects, the dialog stays and says why. */
  onConfirm: () => Promise<unknown>;
  /** Leaves the page afterwards, unless the user has done so meanwhile: they may be editing something else. */
  onDone?: () => void;
  failureText: (detail: string) => string;
  onClose: () => void;
}

/** Asks before something is taken away for good. It can't be closed while that runs. */
export function ConfirmDialog({ open, title, body, note, choice, typed, labels, ...does }: ConfirmDialogProps) {
  const [text, setText] = useState('');
  const [isRunning, setIsRunning] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const { t } = useTranslation();
  const takesLong = useTakesLong(isRunning);
  // What isn't asked for counts as fulfilled: with neither `choice` nor `typed` the dialog can be
  // confirmed at once.
  const isConfirmed = (choice?.isMade ?? true) && (!typed || typed.isRight(text));

  // Serves the cancel button and `onOpenChange` alike. Text and failure live as long as this
  // component, not just while the dialog is open, so they are cleared here for the next opening.
  const close = () => {
    if (isRunning) return;
    setText('');
    setFailure(null);
    does.onClose();
  };
  const confirm = async (event: FormEvent) => {
    // The browser would otherwise submit the form itself and load a page.
    event.preventDefault();
    if (!isConfirmed || isRunning) return;
    setIsRunning(true);
    setFailure(null);
    // Copied before the wait, because `location` itself changes when the user goes elsewhere
    // meanwhile.
    const { href } = location;
    const tellLate = lateFailureTeller();
    try {
      await does.onConfirm();
      // What was typed confirmed this one action and must not confirm the next.
      setText('');
      if (location.href === href) does.onDone?.();
    } catch (error) {
      const detail = ipcErrorMessage(error);
      // On the same address the dialog can still show the reason. Elsewhere `tellLate` gets it,
      // with the title to say what it belongs to.
      if (location.href === href) setFailure(does.failureText(detail));
      else tellLate({ page: title, detail });
    } finally {
      // Needed after a failure as well as after success: until it is reset, `close` returns early
      // and the buttons stay disabled.
      setIsRunning(false);
    }
  };

  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent isBusy={isRunning}>
        <form className="vr-confirm-form" onSubmit={confirm}>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription>{body}</DialogDescription>
          </DialogHeader>
          {(note || choice || typed || takesLong || failure !== null) && (
            <DialogBody>
              {note && <p className="vr-confirm-note">{note}</p>}
              {choice?.control}
              {typed && (
                <Field label={typed.label}>
                  <Input
                    autoComplete="off"
                    spellCheck={false}
                    value={text}
                    onChange={({ target }) => setText(target.value)}
                  />
                </Field>
              )}
              {takesLong && (
                <p role="status" className="vr-confirm-note">
                  {t('ui.takesLong.dialog')}
                </p>
              )}
              {failure !== null && <FailureLine>{failure}</FailureLine>}
            </DialogBody>
          )}
          <DialogFooter>
            <Button variant="outline" disabled={isRunning} onClick={close}>
              {labels.cancel}
            </Button>
            <Button type="submit" variant="destructive" disabled={!isConfirmed || isRunning}>
              {isRunning && <Spinner size={16} />}
              {isRunning ? labels.running : labels.confirm}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
