/*
 * Lays out labelled groups of form controls, with an optional error below them. The checkbox group
 * is built on the general one and keeps no state: each click hands the caller a whole new list of
 * ticked values.
 */
import type { ReactNode } from 'react';
import { Checkbox } from '../../../../components/ui/Checkbox.tsx';
import { Label } from '../../../../components/ui/Label.tsx';
import './ControlGroup.css';

/** Controls on one line, which are about one thing. */
export function ControlGroup({ label, error, children }: { label: string; error?: string; children: ReactNode }) {
  return (
    <fieldset className="vr-control-group">
      <legend>{label}</legend>
      <div>{children}</div>
      {error && <p role="alert">{error}</p>}
    </fieldset>
  );
}

/** The ticked values come in the order of the options. */
export function CheckboxGroup<Value extends string>({
  label,
  options,
  ticked,
  onChange,
}: {
  label: string;
  options: readonly { value: Value; label: string }[];
  ticked: readonly Value[];
  onChange: (ticked: Value[]) => void;
}) {
  // Keeps a value if exactly one holds: it was ticked, or it is the one toggled. With options a,
  // b, c and c ticked, toggling a gives a, c; toggling c gives an empty list.
  const toggle = (toggled: Value) =>
    options.map(({ value }) => value).filter((value) => ticked.includes(value) !== (value === toggled));
  return (
    <ControlGroup label={label}>
      {options.map(({ value, label: name }) => (
        <Label key={value} className="vr-tick">
          <Checkbox checked={ticked.includes(value)} onChange={() => onChange(toggle(value))} />
          {name}
        </Label>
      ))}
    </ControlGroup>
  );
}
