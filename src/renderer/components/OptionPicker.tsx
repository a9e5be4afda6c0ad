import { ChevronDown, type LucideIcon, Pencil } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from '../lib/class-names.ts';
import { usePlacement } from '../lib/use-placement.ts';
import { triggerOf, usePopover } from '../lib/use-popover.ts';
import { ChoiceMenu, type DiagramViewItem } from './menu/ChoiceMenu.tsx';
import { focusMenu } from './menu/menu-keys.ts';
import './OptionPicker.css';
import { Button } from './ui/Button.tsx';

export type OptionPickerProps = {
  items: DiagramViewItem[];
  /** An id that no item has shows the first item and ticks none. */
  value: string;
  /** Told the id of each pick, also of the one chosen already. */
  onChange: (id: string) => void;
  headLabel?: string;
  title?: string;
  icon?: LucideIcon;
  size?: 'default' | 'sm';
  variant?: 'button' | 'inline';
  disabled?: boolean;
  /** The edge of the button that the panel lines up with, where the window has room. */
  edge?: 'left' | 'right';
  /** While its panel is open, the rest of the dialog ignores the pointer. */
  modal?: boolean;
  /** For the outermost element, such as the mark that hides it from pictures of a diagram. */
  wrapperProps?: ComponentProps<'div'> & { [attribute: `data-${string}`]: string | boolean | undefined };
  'aria-label'?: string;
};

export function OptionPicker({
  items,
  value,
  onChange,
  headLabel,
  title,
  icon: Icon,
  size = 'default',
  variant = 'button',
  disabled = false,
  edge = 'right',
  modal = false,
  wrapperProps,
  'aria-label': label,
}: OptionPickerProps) {
  const popover = usePopover(focusMenu);
  usePlacement(popover.panelRef, popover.isOpen, triggerOf, edge);
  const chosen = items.find((item) => item.id === value) ?? items[0];
  const Mark = variant === 'button' ? ChevronDown : Pencil;
  return (
    <div
      {...wrapperProps}
      className={classNames('vr-option-picker', wrapperProps?.className)}
      data-size={size}
      data-variant={variant}
    >
      <Button
        {...popover.trigger}
        variant={variant === 'button' ? 'outline' : 'link'}
        size="sm"
        disabled={disabled}
        title={title}
        aria-label={label}
      >
        {Icon && <Icon aria-hidden />}
        <span className="vr-cut">{chosen?.label}</span>
        {!disabled && <Mark aria-hidden className="vr-option-picker-mark" />}
      </Button>
      <div {...popover.panel} className="vr-popup vr-option-picker-panel" data-modal={modal || undefined}>
        {popover.isOpen && (
          <ChoiceMenu
            headLabel={headLabel}
            items={items}
            value={value}
            aria-labelledby={popover.trigger.id}
            onPick={(id) => {
              popover.close();
              onChange(id);
            }}
          />
        )}
      </div>
    </div>
  );
}
