import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Input.css';

export type InputProps = ComponentProps<'input'> & {
  /** Shows a value that this user has no right to change. */
  locked?: boolean;
};

/** A field that breaks a rule carries `aria-invalid`. */
export function Input({ className, locked = false, readOnly = false, ...props }: InputProps) {
  return (
    <input
      type="text"
      className={classNames('vr-input', className)}
      readOnly={locked || readOnly}
      data-locked={locked || undefined}
      {...props}
    />
  );
}
