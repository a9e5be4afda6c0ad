import { type PointerEvent, useEffect, useRef } from 'react';

export type VerticalDrag = {
  /** Told how far below the press the pointer is, in pixels. */
  move: (distance: number) => void;
  /** Told once, also when what is dragged goes away. */
  end?: () => void;
};

/**
 * Gives what a press calls on the thing to drag; it answers with a drag, or with none when nothing is to move. The
 * pointer is followed over the whole window, wherever the thing is by then.
 */
export function useVerticalDrag(): (
  event: PointerEvent<HTMLElement>,
  startDrag: () => VerticalDrag | undefined,
) => void {
  const stop = useRef<() => void>(undefined);
  useEffect(() => () => stop.current?.(), []);

  return (event, startDrag) => {
    const drag = event.button === 0 && startDrag();
    if (!drag) return;
    event.preventDefault();
    stop.current?.();
    const listening = new AbortController();
    const { signal } = listening;
    const pressedAt = event.clientY;
    const end = () => {
      if (signal.aborted) return;
      listening.abort();
      drag.end?.();
    };
    stop.current = end;
    window.addEventListener('pointermove', ({ clientY }) => drag.move(clientY - pressedAt), { signal });
    window.addEventListener('pointerup', end, { signal });
    window.addEventListener('pointercancel', end, { signal });
  };
}
