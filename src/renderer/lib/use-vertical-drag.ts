import { type PointerEvent, useEffect, useRef } from 'react';

export type VerticalDrag = {
  /** Told how far below the press the pointer is, in pixels. */
  move: (distance: number) => void;
  end?: () => void;
};

/** For a grip that is dragged up and down: follows the pointer over the whole window, wherever the grip is by then. */
export function useVerticalDrag(
  /** Called at a press; without an answer no drag begins. */
  start: () => VerticalDrag | undefined,
): (event: PointerEvent<HTMLElement>) => void {
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  return (event) => {
    const drag = event.button === 0 && start();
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
