/*
 * Offers everything or a typed number, as a select beside a number input. It keeps no state: each
 * edit sends a whole new value with the other half unchanged, so the number survives switching to
 * "all" and back.
 */
import { useId } from 'react';
import { Input } from '../../../components/ui/Input.tsx';
import { Label } from '../../../components/ui/Label.tsx';
import { Select } from '../../../components/ui/Select.tsx';
import type { AmountChoice } from './export-form.ts';
import './NumberChoice.css';

export interface NumberChoiceProps {
  label: string;
  /** What the two choices are called. */
  all: string;
  limited: string;
  /**
   * `amount` is the text as typed, which lets the field hold unfinished input; `exportOptions`
   * turns it into a number.
   */
  value: AmountChoice;
  onChange: (value: AmountChoice) => void;
}

/** All, or so many. */
export function NumberChoice({ label, all, limited, value, onChange }: NumberChoiceProps) {
  // Ties the label to the select; the input has its own `aria-label`.
  const id = useId();
  const { isLimited, amount } = value;
  return (
    <div className="vr-number-choice">
      <Label variant="field" htmlFor={id}>
        {label}
      </Label>
      <Select
        id={id}
        value={isLimited ? 'limited' : 'all'}
        onChange={({ target }) => onChange({ amount, isLimited: target.value === 'limited' })}
      >
        <option value="all">{all}</option>
        <option value="limited">{limited}</option>
      </Select>
      <Input
        type="number"
        min={1}
        aria-label={`${label}: ${limited}`}
        disabled={!isLimited}
        value={amount}
        onChange={({ target }) => onChange({ isLimited, amount: target.value })}
      />
    </div>
  );
}
