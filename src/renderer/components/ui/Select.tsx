/*
 * Draws a native `select` with a chevron after it in one span; `className` and the other props go
 * to the `select`, not to the span.
 */
import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Input.css';
import './Select.css';

export function Select({ className, ...props }: ComponentProps<'select'>) {
  return (
    <span className="vr-select">
      <select className={classNames('vr-input', className)} {...props} />
      <ChevronDown aria-hidden />
    </span>
  );
}
