import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Input.css';

/** A field that breaks a rule carries `aria-invalid`. */
export function Input({ className, ...props }: ComponentProps<'input'>) {
  return <input type="text" className={classNames('vr-input', className)} {...props} />;
}
