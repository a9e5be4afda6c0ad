/*
 * Puts a checkbox and its explanation into one label element, which is what makes the text
 * clickable. The parent holds the state: checked and disabled pass straight through, and the
 * change event is reduced to the new boolean.
 */
import type { ReactNode } from 'react';
import { Checkbox } from '../../components/ui/Checkbox.tsx';
import { Label } from '../../components/ui/Label.tsx';
import { SettingText } from '../../components/ui/Switch.tsx';
import './CheckboxRow.css';

export interface CheckboxRowProps {
  label: string;
  description: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** A box with what it does, to be ticked by either. */
export function CheckboxRow({ label, description, onChange, ...box }: CheckboxRowProps) {
  return (
    <Label className="vr-checkbox-row">
      <Checkbox {...box} onChange={({ target }) => onChange(target.checked)} />
      <SettingText label={label} description={description} />
    </Label>
  );
}
