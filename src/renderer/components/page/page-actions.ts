import type { LinkProps } from '@tanstack/react-router';
import type { LucideIcon } from 'lucide-react';

/** The row of buttons that ends a page. */
export type PageActions = {
  save?: SaveAction;
  /** A link leaves without a question; what a click starts is asked about like any other way out. */
  cancel?: { label: string } & ({ to: LinkProps['to']; onClick?: never } | { onClick: () => void; to?: never });
  destructive?: {
    label: string;
    icon: LucideIcon;
    onClick: () => void;
    disabled?: boolean;
    disabledReason?: string;
  };
};

export type SaveAction = {
  label: string;
  /** Until something has changed: an enabled save is how a page says that it has unsaved changes. */
  disabled: boolean;
  hint?: string;
  /** Resolves whether it saved. It doesn't navigate. */
  onSave: () => Promise<boolean>;
  /** Runs after a save on the page itself; a navigation in it has to pass the guard (`ignoreBlocker`). */
  onSaved?: () => void;
  /** False: leaving asks nothing. */
  prompt?: false | { title?: string; description?: string; saveLabel?: string; stayAfterSave?: boolean };
};

/** The save of a prompt after which the user stays: what follows a save on the page follows it here too. */
export async function saveAndGoOn({ onSave, onSaved }: SaveAction): Promise<boolean> {
  const saved = await onSave();
  if (saved) onSaved?.();
  return saved;
}

/**
 * The save of a page whose fields a form library keeps: validates first, then saves the form's values. Resolves false
 * when they aren't valid.
 */
export function guardedSubmit<Values>(
  handleSubmit: (onValid: (values: Values) => Promise<void>) => () => Promise<void>,
  save: (values: Values) => Promise<boolean>,
): () => Promise<boolean> {
  return async () => {
    let saved = false;
    await handleSubmit(async (values) => {
      saved = await save(values);
    })();
    return saved;
  };
}
