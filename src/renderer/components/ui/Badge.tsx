/*
 * Draws a badge as a `div` whose variant picks its class. `badgeVariants` gives the classes alone,
 * for an element that should only look like one; an omitted variant becomes `default`.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Badge.css';

export type BadgeVariant =
  'default' | 'secondary' | 'outline' | 'brand' | 'success' | 'warning' | 'info' | 'destructive' | 'mono';

export function badgeVariants({ variant = 'default' }: { variant?: BadgeVariant } = {}): string {
  return `vr-badge vr-badge-${variant}`;
}

export function Badge({ variant, className, ...props }: ComponentProps<'div'> & { variant?: BadgeVariant }) {
  return <div className={classNames(badgeVariants({ variant }), className)} {...props} />;
}
