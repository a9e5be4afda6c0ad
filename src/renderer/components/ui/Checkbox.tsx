/*
 * Draws a checkbox input; `type` stands after the spread, so passed props can't change it.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Checkbox.css';

export function Checkbox({ className, ...props }: Omit<ComponentProps<'input'>, 'type'>) {
  return <input {...props} type="checkbox" className={classNames('vr-checkbox', className)} />;
}
