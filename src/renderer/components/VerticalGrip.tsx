import type { KeyboardEvent } from 'react';
import { classNames } from '../lib/class-names.ts';
import { useVerticalDrag, type VerticalDrag } from '../lib/use-vertical-drag.ts';
import './VerticalGrip.css';

export type VerticalGripProps = {
  label: string;
  value?: number;
  min: number;
  max: number;
  /** Called at a press; without an answer no drag begins. */
  startDrag: () => VerticalDrag | undefined;
  /** Told each press of an arrow key. */
  onStep: (direction: 'up' | 'down') => void;
  onDoubleClick?: () => void;
  className: string;
  'data-capture-hide'?: boolean;
};

/** A line between two parts of the page that is moved up and down, by pointer or keys. */
export function VerticalGrip({ label, value, min, max, startDrag, onStep, className, ...props }: VerticalGripProps) {
  const drag = useVerticalDrag();
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    event.preventDefault();
    onStep(event.key === 'ArrowUp' ? 'up' : 'down');
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="horizontal"
      aria-label={label}
      title={label}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={value}
      className={classNames('vr-vertical-grip', className)}
      onPointerDown={(event) => drag(event, startDrag)}
      onKeyDown={onKeyDown}
      {...props}
    />
  );
}
