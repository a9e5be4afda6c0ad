import { type KeyboardEvent, type PointerEvent, useEffect, useRef } from 'react';
import { classNames } from '../lib/class-names.ts';
import './VerticalGrip.css';

export type VerticalDrag = {
  /** Told how far below the press the pointer is, in pixels. */
  move: (distance: number) => void;
  end?: () => void;
};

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
  const onPointerDown = useVerticalDrag(startDrag);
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
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
      {...props}
    />
  );
}

/** Follows the pointer over the whole window, wherever the grip is by then. */
function useVerticalDrag(startDrag: () => VerticalDrag | undefined): (event: PointerEvent<HTMLElement>) => void {
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  return (event) => {
    const drag = event.button === 0 && startDrag();
    if (!drag) return;
    event.preventDefault();
    running.current?.abort();
    const listening = new AbortController();
    running.current = listening;
    const { signal } = listening;
    const pressedAt = event.clientY;
    const end = () => {
      listening.abort();
      drag.end?.();
    };
    window.addEventListener('pointermove', ({ clientY }) => drag.move(clientY - pressedAt), { signal });
    window.addEventListener('pointerup', end, { signal });
    window.addEventListener('pointercancel', end, { signal });
  };
}
