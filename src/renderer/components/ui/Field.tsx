import { cloneElement, type ReactElement, type ReactNode, useId } from 'react';
import './Field.css';
import { Label } from './Label.tsx';

export type FieldProps = {
  label: string;
  /** Says beside the label that it can stay empty. */
  optional?: string;
  /** What to know before filling it in. */
  hint?: ReactNode;
  /** The rule to meet, while it isn't met. */
  error?: ReactNode;
  /** The control: it is named and described by the texts round it. */
  children: ReactElement<{ id?: string; 'aria-invalid'?: boolean; 'aria-describedby'?: string }>;
};

export function Field({ label, optional, hint, error, children }: FieldProps) {
  const ownId = useId();
  const id = children.props.id ?? ownId;
  const note = error || hint;
  return (
    <div className="vr-field">
      <Label variant="field" htmlFor={id}>
        {label}
        {optional && <em> {optional}</em>}
      </Label>
      {cloneElement(children, {
        id,
        'aria-invalid': error ? true : undefined,
        'aria-describedby': note ? `${id}note` : undefined,
      })}
      {note && (
        <p id={`${id}note`} className="vr-field-note" data-error={error ? true : undefined}>
          {note}
        </p>
      )}
    </div>
  );
}
