import { X } from 'lucide-react';
import {
  type ComponentProps,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../lib/class-names.ts';
import './Dialog.css';
import { InDialogProvider } from './in-dialog.ts';

/** The looks that other modal boxes share: of the `dialog` element with its backdrop, of the box, of its close button. */
export const DIALOG_BACKDROP = 'vr-dialog-backdrop';
export const DIALOG_SURFACE = 'vr-dialog-surface';
export const DIALOG_CLOSE = 'vr-dialog-close';

type DialogState = { open: boolean; onOpenChange: (open: boolean) => void; titleId: string; descriptionId: string };

const DialogContext = createContext<DialogState | null>(null);

function useDialog(): DialogState {
  const dialog = useContext(DialogContext);
  if (!dialog) throw new Error('The parts of a dialog must be used inside <Dialog>');
  return dialog;
}

/** `onOpenChange` is told `false` whenever the user asks to close; whether it closes is the caller's to decide. */
export function Dialog({
  open,
  onOpenChange,
  children,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  children: ReactNode;
}) {
  const id = useId();
  return (
    <DialogContext value={{ open, onOpenChange, titleId: `${id}title`, descriptionId: `${id}description` }}>
      {children}
    </DialogContext>
  );
}

/** The open ones, the topmost last. */
const openDialogs: HTMLDialogElement[] = [];

export type DialogContentProps = {
  className?: string;
  /** For a text to read: no control takes the focus when it opens. */
  focusesBox?: boolean;
  /** Without a close button: for a dialog that stays until its work is done. */
  isBusy?: boolean;
  children: ReactNode;
};

/**
 * The first control takes the focus, unless another one is marked with `data-safe-choice`: whoever presses Enter once too
 * often must lose nothing.
 */
export function DialogContent({ className, focusesBox = false, isBusy = false, children }: DialogContentProps) {
  const { t } = useTranslation();
  const { open, onOpenChange, titleId, descriptionId } = useDialog();
  const box = useRef<HTMLDialogElement>(null);
  const pressedBackdrop = useRef(false);

  // What the box shows while it fades out: by then the caller has often forgotten what it was about.
  const [shown, setShown] = useState<ReactNode>(null);
  if (open && shown !== children) setShown(children);

  useLayoutEffect(() => {
    const dialog = box.current;
    if (!open || !dialog) return;
    dialog.showModal();
    const safeChoice = dialog.querySelector<HTMLElement>('[data-safe-choice]');
    if (focusesBox) dialog.focus();
    else safeChoice?.focus();
    openDialogs.push(dialog);
    return () => {
      dialog.close();
      openDialogs.splice(openDialogs.indexOf(dialog), 1);
      Promise.allSettled(dialog.getAnimations().map((fade) => fade.finished)).then(() => {
        if (!dialog.open) setShown(null);
      });
    };
  }, [open, focusesBox]);

  // Left to itself, the browser closes a dialog at the second Escape, also one that must stay while it saves.
  useEffect(() => {
    if (!open) return;
    const onKeyDown = (event: KeyboardEvent) => {
      const dialog = box.current;
      if (event.key !== 'Escape' || event.defaultPrevented || dialog !== openDialogs.at(-1)) return;
      if (dialog?.querySelector(':popover-open, select:open')) return; // this one is the menu's
      event.preventDefault();
      onOpenChange(false);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [open, onOpenChange]);

  if (shown === null) return null;
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: the click is on the backdrop, whose key is Escape
    <dialog
      ref={box}
      className={classNames(DIALOG_BACKDROP, DIALOG_SURFACE, 'vr-dialog', className)}
      aria-labelledby={titleId}
      aria-describedby={descriptionId}
      inert={!open} // a second click must not reach a button that is fading out
      onPointerDown={(event) => {
        pressedBackdrop.current = isOnBackdrop(event);
      }}
      onClick={(event) => {
        if (pressedBackdrop.current && isOnBackdrop(event)) onOpenChange(false);
      }}
    >
      <InDialogProvider value={true}>
        {shown}
        {!isBusy && (
          <button
            type="button"
            className={DIALOG_CLOSE}
            aria-label={t('ui.dialog.close')}
            title={t('ui.dialog.close')}
            onClick={() => onOpenChange(false)}
          >
            <X aria-hidden />
          </button>
        )}
      </InDialogProvider>
    </dialog>,
    document.body,
  );
}

function isOnBackdrop(event: React.MouseEvent<HTMLElement>): boolean {
  const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
  const { clientX: x, clientY: y } = event;
  return event.target === event.currentTarget && (x < left || x > right || y < top || y > bottom);
}

export function DialogHeader({ className, ...props }: ComponentProps<'header'>) {
  return <header className={classNames('vr-dialog-header', className)} {...props} />;
}

export function DialogBody({ className, ...props }: ComponentProps<'div'>) {
  return <div className={classNames('vr-dialog-body', className)} {...props} />;
}

export function DialogFooter({ className, ...props }: ComponentProps<'footer'>) {
  return <footer className={classNames('vr-dialog-footer', className)} {...props} />;
}

export function DialogTitle({ className, ...props }: ComponentProps<'h2'>) {
  return <h2 id={useDialog().titleId} className={classNames('vr-dialog-title', className)} {...props} />;
}

export function DialogDescription({ className, ...props }: ComponentProps<'p'>) {
  return <p id={useDialog().descriptionId} className={classNames('vr-dialog-description', className)} {...props} />;
}
