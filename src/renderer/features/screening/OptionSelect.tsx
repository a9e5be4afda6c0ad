/*
 * Draws a select with its label; the caller holds the value and gets each pick through onChange.
 */
import { useId } from 'react';
import { Select } from '../../components/ui/Select.tsx';
import './OptionSelect.css';

export interface OptionSelectProps {
  label: string;
  title?: string | undefined;
  disabled?: boolean;
  /**
   * Values must be unique within the list, because they also serve as React keys.
   */
  options: readonly { value: string; label: string }[];
  value: string;
  onChange: (value: string) => void;
}

/** A choice in the row under a mapping. */
export function OptionSelect({ label, title, disabled, options, value, onChange }: OptionSelectProps) {
  // Ties the label to its select. Several of these can stand in one row, so a fixed id would
  // clash.
  const id = useId();
  return (
    <div className="vr-option-select" title={title}>
      <label htmlFor={id}>{label}</label>
      <Select id={id} disabled={disabled} value={value} onChange={(event) => onChange(event.target.value)}>
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </Select>
    </div>
  );
}
