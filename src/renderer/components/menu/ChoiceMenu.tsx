import { Check } from 'lucide-react';
import { moveThroughMenu } from './menu-keys.ts';
import './ChoiceMenu.css';
import './popup.css';

/** One option of a picker. */
export type DiagramViewItem = { id: string; label: string; hint: string; disabled?: boolean };

export type ChoiceMenuProps = {
  /** A small heading over the rows. */
  headLabel?: string;
  items: DiagramViewItem[];
  value: string;
  onPick: (id: string) => void;
  'aria-label'?: string;
  'aria-labelledby'?: string;
};

/** The rows of a popup that chooses one of a few options; the popup itself belongs to the picker that opens it. */
export function ChoiceMenu({ headLabel, items, value, onPick, ...name }: ChoiceMenuProps) {
  return (
    <div role="menu" tabIndex={-1} className="vr-menu" onKeyDown={moveThroughMenu} {...name}>
      {headLabel && <p className="vr-overline vr-choice-head">{headLabel}</p>}
      {items.map((item) => (
        <button
          key={item.id}
          type="button"
          role="menuitemradio"
          aria-checked={item.id === value && !item.disabled}
          disabled={item.disabled}
          className="vr-menu-row vr-choice-row"
          onClick={() => onPick(item.id)}
        >
          <span className="vr-menu-row-text">
            <b>{item.label}</b>
            {item.hint && <span>{item.hint}</span>}
          </span>
          <Check aria-hidden />
        </button>
      ))}
    </div>
  );
}
