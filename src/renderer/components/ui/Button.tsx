import {
  Children,
  type ComponentProps,
  cloneElement,
  type HTMLAttributes,
  type ReactElement,
  type ReactNode,
} from 'react';
import { classNames } from '../../lib/class-names.ts';
import './Button.css';

export type ButtonLook = {
  /** One filled red button a view: the main action. */
  variant?: 'default' | 'destructive' | 'outline' | 'secondary' | 'ghost' | 'link';
  size?: 'default' | 'sm' | 'lg' | 'icon';
  className?: string;
};

export type ButtonProps = ComponentProps<'button'> &
  ButtonLook & {
    /** Draws the only child, such as a link, as the button. */
    asChild?: boolean;
  };

export function buttonVariants({ variant = 'default', size = 'default', className }: ButtonLook = {}): string {
  return classNames('vr-button', `vr-button-${variant}`, `vr-button-size-${size}`, className);
}

export function Button({ variant, size, asChild = false, className, children, ...props }: ButtonProps) {
  const look = buttonVariants({ variant, size, className });
  if (asChild) {
    const child = Children.only(children) as ReactElement<HTMLAttributes<HTMLElement>>;
    return cloneElement(child, { ...props, className: classNames(look, child.props.className) } as typeof child.props);
  }
  const lowered = size === 'sm' && !HEIGHT_CLASS.test(className ?? '');
  return (
    <button type="button" className={look} {...props}>
      {lowered ? lowerLabel(children) : children}
    </button>
  );
}

const HEIGHT_CLASS = /(^|\s)h-/;

/** Puts each run of text into one span, which the stylesheet sets on the middle line of the icons beside it. */
export function lowerLabel(children: ReactNode): ReactNode[] {
  const parts: ReactNode[] = [];
  let run = '';
  const endRun = () => {
    if (run.trim() !== '') {
      parts.push(
        <span key={`label-${parts.length}`} className="vr-button-label">
          {run}
        </span>,
      );
    } else if (run !== '') parts.push(run);
    run = '';
  };
  for (const child of Children.toArray(children)) {
    if (typeof child === 'string' || typeof child === 'number') run += child;
    else {
      endRun();
      parts.push(child);
    }
  }
  endRun();
  return parts;
}
