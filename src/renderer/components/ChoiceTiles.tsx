/*
 * Draws options as tiles, each a label round a native radio button, so that a click on the tile's
 * text or preview chooses it too. The selection isn't kept here: the caller has to pass the new
 * value back after `onChange`.
 */
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import './ChoiceTiles.css';

export type ChoiceTile<Value extends string> = {
  value: Value;
  label: string;
  icon?: LucideIcon;
  description?: string;
  /** Drawn at the top of the tile. */
  preview?: ReactNode;
  title?: string;
  disabled?: boolean;
  /** What a disabled choice needs. */
  hint?: string;
};

export type ChoiceTilesProps<Value extends string> = {
  label: string;
  value: Value;
  options: ChoiceTile<Value>[];
  onChange: (value: Value) => void;
  /**
   * Left out, it follows the number of options, held between 2 and 4: one option gives 2, three
   * give 3, six give 4.
   */
  columns?: number;
};

/** Radio buttons with room to say what each choice means. */
export function ChoiceTiles<Value extends string>({
  label,
  value,
  options,
  onChange,
  columns = Math.min(Math.max(options.length, 2), 4),
}: ChoiceTilesProps<Value>) {
  // Radio buttons exclude each other by name. With a shared name, two groups in the same form
  // would have one selection between them.
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="vr-choice-tiles" data-columns={columns}>
      {options.map(({ icon: Icon, ...option }) => (
        <label key={option.value} className="vr-choice-tile" title={option.title}>
          {option.preview}
          <span className="vr-choice-tile-line">
            {Icon && <Icon aria-hidden />}
            <b>{option.label}</b>
            <input
              type="radio"
              name={name}
              value={option.value}
              checked={option.value === value}
              disabled={option.disabled}
              onChange={() => onChange(option.value)}
            />
          </span>
          {option.description && <span className="vr-choice-tile-description">{option.description}</span>}
          {option.hint && <span className="vr-choice-tile-hint">{option.hint}</span>}
        </label>
      ))}
    </div>
  );
}
