/*
 * Frames a page: header, content, a row of actions and a guard for unsaved changes. Saving runs
 * through `runSave`, started by the save button or, with `form`, by the form's submit event. It
 * blocks a second save, turns a failure into `false`, and calls `onSaved` only after a success on
 * a page that is still mounted. The guard saves by its own path and is off while a save runs.
 */
import { Link } from '@tanstack/react-router';
import { isValidElement, type ReactElement, type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { UnsavedChangesGuard } from '../UnsavedChangesGuard.tsx';
import { Button } from '../ui/Button.tsx';
import { PageHeader, type PageHeaderSpec } from './PageHeader.tsx';
import './PageLayout.css';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { lateFailureTeller } from '../../lib/late-failure.ts';
import { useTakesLong } from '../../lib/use-takes-long.ts';
import { useWorkspaceTab } from '../../lib/workspace-tab.ts';
import { type PageActions, type SaveAction, saveAndGoOn } from './page-actions.ts';

export type PageLayoutProps = {
  /** A page whose header has a shape of its own draws it itself. */
  header: PageHeaderSpec | ReactElement;
  children: ReactNode;
  actions?: PageActions;
  /** Enter in a field saves. */
  form?: boolean;
};

export function PageLayout({ header, children, actions = {}, form = false }: PageLayoutProps) {
  const tab = useWorkspaceTab();
  const [isSaving, setIsSaving] = useState(false);
  const { save } = actions;
  // A ref rather than state: `runSave` reads it after waiting, when a value from its own render
  // would be out of date.
  const isOpen = useRef(false);
  useEffect(() => {
    // Set here and not only as the initial value, because React's Strict Mode runs the cleanup and
    // then the effect again on mounting in development; without this line it would stay false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const runSave = async () => {
    // A form's submit event arrives without a click on the button, so the button's state is
    // checked again here.
    if (!save || save.disabled || isSaving) return;
    setIsSaving(true);
    const tellLate = lateFailureTeller();
    // A rejection becomes `false`, so the lines after it still run: the button is freed and
    // `onSaved` is left out. Resolving with a falsy value has the same effect.
    const saved = await save.onSave().catch((error) => {
      // The page shows its own error, as long as it is there.
      const page = isValidElement(header) ? save.label : (header as PageHeaderSpec).title;
      if (!isOpen.current) tellLate({ page, detail: ipcErrorMessage(error) });
      return false;
    });
    // Before `onSaved`, which may lead away from the page.
    setIsSaving(false);
    // Whoever has gone on meanwhile isn't taken away from there, and from what they edit.
    if (saved && isOpen.current) save.onSaved?.();
  };

  const content = (
    <>
      {isValidElement(header) ? header : <PageHeader {...(header as PageHeaderSpec)} />}
      {children}
      {(save || actions.cancel || actions.destructive) && (
        <ActionRow actions={actions} isSaving={isSaving} onSave={form ? undefined : runSave} />
      )}
      {save && save.prompt !== false && <SaveGuard save={save} isArmed={!save.disabled && !isSaving} />}
    </>
  );
  // `undefined` leaves the attribute out altogether, so CSS can test for its mere presence.
  const look = { className: 'vr-page', 'data-in-tab': tab ? true : undefined };
  if (!form) return <div {...look}>{content}</div>;
  return (
    <form
      {...look}
      noValidate
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself, which would reload the window's page.
        event.preventDefault();
        // The form of a dialog that this page opened arrives here too.
        if (event.target === event.currentTarget) runSave();
      }}
    >
      {content}
    </form>
  );
}

/**
 * Armed means that leaving now would lose changes: the save is enabled and not already running.
 */
function SaveGuard({ save, isArmed }: { save: SaveAction; isArmed: boolean }) {
  // `|| {}` covers a missing prompt, and `false` for the type's sake, since the caller draws no
  // guard then. The prompt's own `saveLabel` wins over the button's label.
  const { saveLabel = save.label, ...prompt } = save.prompt || {};
  return (
    <UnsavedChangesGuard
      {...prompt}
      when={isArmed}
      saveLabel={saveLabel}
      onSave={() => (prompt.stayAfterSave ? saveAndGoOn(save) : save.onSave())}
    />
  );
}

/** Without `onSave` the save button submits the form that the row stands in. */
function ActionRow({
  actions: { save, cancel, destructive },
  isSaving,
  onSave,
}: {
  actions: PageActions;
  isSaving: boolean;
  onSave?: () => void;
}) {
  const { t } = useTranslation();
  const takesLong = useTakesLong(isSaving);
  // While a save drags on, the notice about it takes the place of the usual hint; they share one
  // status element, which screen readers announce.
  const hint = takesLong ? t('ui.takesLong.page') : save?.hint;
  // A cancel link carries `ignoreBlocker`, so it passes the router's blockers, whereas a cancel
  // button only calls its handler. The reason for a disabled destructive button sits on the span
  // around it, as a disabled button may not show a title.
  return (
    <div className="vr-page-actions">
      {save && (
        <Button type={onSave ? 'button' : 'submit'} disabled={save.disabled || isSaving} onClick={onSave}>
          {save.label}
        </Button>
      )}
      {cancel &&
        (cancel.to !== undefined ? (
          <Button variant="ghost" asChild>
            <Link to={cancel.to} ignoreBlocker>
              {cancel.label}
            </Link>
          </Button>
        ) : (
          <Button variant="ghost" onClick={cancel.onClick}>
            {cancel.label}
          </Button>
        ))}
      {hint && (
        <span role="status" className="vr-page-actions-hint">
          {hint}
        </span>
      )}
      {destructive && (
        <span
          className="vr-page-actions-destructive"
          title={destructive.disabled ? destructive.disabledReason : undefined}
        >
          <Button variant="ghost" disabled={destructive.disabled} onClick={destructive.onClick}>
            <destructive.icon aria-hidden />
            {destructive.label}
          </Button>
        </span>
      )}
    </div>
  );
}
