/*
 * Draws a `label` whose variant picks its look; `labelVariants` gives the classes alone.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Label.css';

export type LabelVariant = 'default' | 'caps' | 'field';

export function labelVariants({ variant = 'default' }: { variant?: LabelVariant } = {}): string {
  return `vr-label vr-label-${variant}`;
}

/**
 * An omitted variant arrives in `labelVariants` as undefined and becomes `default` there.
 */
export function Label({ variant, className, ...props }: ComponentProps<'label'> & { variant?: LabelVariant }) {
  // biome-ignore lint/a11y/noLabelWithoutControl: the caller names the control or puts it inside
  return <label className={classNames(labelVariants({ variant }), className)} {...props} />;
}
