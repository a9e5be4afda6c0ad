/*
 * Turns the action descriptions of a header into controls: single buttons, a pair of buttons, a
 * segmented switch or a pager. The views keep no state; labels, flags and handlers all come from
 * the action object. The pair and the pager's extra buttons end in the same button view, so
 * disabled, busy and invisible look alike in both.
 */
import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonLook } from '../ui/Button.tsx';
import '../ui/Spinner.css';
import './ActionViews.css';
import type { ActionButton, DefaultAction, PagerAction, SwitchAction } from './header-action.ts';
import { Pager } from './Pager.tsx';
import { SegmentedControl } from './SegmentedControl.tsx';

export type ActionButtonViewProps = {
  button: ActionButton;
  variant: ButtonLook['variant'];
  size?: ButtonLook['size'];
  fallbackIcon?: LucideIcon;
};

export function ActionButtonView({ button, variant, size, fallbackIcon }: ActionButtonViewProps) {
  // The button's own icon wins over the fallback. Busy is shown by spinning that icon, so a button
  // with neither icon gives no sign of it.
  const Icon = button.icon ?? fallbackIcon;
  return (
    <Button
      variant={variant}
      size={size}
      disabled={button.disabled}
      title={button.title}
      className={button.invisible ? 'vr-action-invisible' : undefined}
      onClick={button.onClick}
    >
      {Icon && <Icon aria-hidden className={button.busy ? 'vr-spin' : undefined} />}
      {button.label}
    </Button>
  );
}

/** The main button stands at the right, where the eye ends. */
export function DefaultActionView({ action: { buttons } }: { action: DefaultAction }) {
  // The list begins with the main button, but the drawing is turned round: [save, reset] appears
  // as reset, save.
  const [first, second] = buttons;
  return (
    <div className="vr-action-buttons">
      {second && <ActionButtonView button={second} variant="outline" size="sm" />}
      <ActionButtonView button={first} variant="outline" size="sm" />
    </div>
  );
}

export function SwitchActionView({ action }: { action: SwitchAction }) {
  return (
    <div className="vr-action-switch">
      <SegmentedControl
        ariaLabel={action.label}
        value={action.value}
        options={action.options}
        onChange={action.onChange}
      />
      {action.hint && <p>{action.hint}</p>}
    </div>
  );
}

/**
 * `kind` is taken out so that only the pager's own props are spread into `Pager`. With `buttons`,
 * they are wrapped as a default action and stand before the pager.
 */
export function PagerActionView({ action: { kind: _kind, buttons, ...pager } }: { action: PagerAction }) {
  if (!buttons) return <Pager {...pager} />;
  return (
    <div className="vr-action-buttons">
      <DefaultActionView action={{ kind: 'default', buttons }} />
      <Pager {...pager} />
    </div>
  );
}
