/*
 * Draws a cog button that opens a menu of attributes, and reports the pick to the parent, which
 * holds the chosen value. The panel is a manual popover, which the browser doesn't close on a
 * press elsewhere, so a listener here does that while it is open. A pick is recorded as a usage
 * event if it changes something, then goes to the parent, closes the menu and gives the focus back
 * to the button.
 */
import { Cog } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../lib/class-names.ts';
import { track } from '../../lib/track.ts';
import { usePopover } from '../../lib/use-popover.ts';
import { ChoiceMenu } from '../menu/ChoiceMenu.tsx';
import { focusMenu } from '../menu/menu-keys.ts';
import './AttributePicker.css';
import { DiagramActionButton } from './DiagramActionButton.tsx';

export type AttributePickerProps = {
  options: { id: string; label: string; hint?: string }[];
  value: string;
  /** Told each pick, also of the attribute chosen already. */
  onChange: (id: string) => void;
  /** The diagram, as usage events name it. */
  surface: string;
  attributeRole: 'group' | 'color';
  heading: string;
  title?: string;
  /** Places the button elsewhere than in the diagram's top right corner. */
  className?: string;
};

/** Chooses the attribute by which a diagram groups or colours its records. */
export function AttributePicker({
  options,
  value,
  onChange,
  surface,
  attributeRole,
  heading,
  title,
  className,
}: AttributePickerProps) {
  const { t } = useTranslation();
  const { trigger, panel, panelRef, isOpen, close } = usePopover(focusMenu);
  const button = useRef<HTMLButtonElement>(null);

  // Listens in the capture phase, so a press is noticed even where an element stops it from
  // bubbling. The button counts as inside: otherwise the press would close the menu and the click
  // that follows would open it again.
  useEffect(() => {
    if (!isOpen) return;
    const onPress = ({ target }: MouseEvent) => {
      const isInside = [panelRef.current, button.current].some((part) => part?.contains(target as Node));
      if (!isInside) close();
    };
    document.addEventListener('mousedown', onPress, true);
    return () => document.removeEventListener('mousedown', onPress, true);
  }, [isOpen, panelRef, close]);

  // Stands below the hooks, which have to run on every render.
  if (options.length <= 1) return null;
  // A value that no option has falls back to the first one, which the check above guarantees to
  // exist.
  const current = options.find(({ id }) => id === value) ?? options[0]!;
  return (
    <div className={classNames('vr-attribute-picker', className)} data-capture-hide>
      <DiagramActionButton
        {...trigger}
        triggerRef={button}
        icon={Cog}
        label={`${heading} ${current.label}`.trim()}
        title={title ?? t('exploration.chartCard.configure')}
        active={isOpen}
        expanded={isOpen}
        chevron
      />
      {/* Stays open at Escape, which belongs to the diagram. */}
      <div {...panel} popover="manual" className="vr-popup vr-attribute-picker-panel">
        {isOpen && (
          <ChoiceMenu
            headLabel={heading}
            items={options.map(({ id, label, hint = '' }) => ({ id, label, hint }))}
            value={current.id}
            aria-labelledby={trigger.id}
            onPick={(id) => {
              // Compared with the attribute shown, not with `value`: picking the first option
              // while it stands in for an unknown value records no event, but `onChange` still
              // gets it.
              if (id !== current.id) {
                track('Diagram Attribute Changed', { surface, role: attributeRole, attribute: id });
              }
              onChange(id);
              close();
              button.current?.focus();
            }}
          />
        )}
      </div>
    </div>
  );
}
