import { useEffect, useRef } from 'react';
import { useWhenInView } from '../lib/use-when-in-view.ts';
import { type EntityBusValue, useEntityEvents } from './EntityEventBus.tsx';

export interface QuietChangesOptions {
  /** Which changes the view follows: all, without it. */
  matters?: (value: EntityBusValue) => boolean;
  /** For a view that changes the engine itself, and would be read again and again meanwhile. */
  isOnHold?: boolean;
}

/**
 * Calls back once the engine's changes have paused for so long: an import sends them in bursts. A view in a hidden tab
 * hears of them when it is shown again.
 */
export function useQuietChanges(
  pauseMs: number,
  onQuiet: () => void,
  { matters, isOnHold = false }: QuietChangesOptions = {},
): void {
  const changed = useWhenInView(onQuiet, { isOnHold });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEntityEvents((value) => {
    if (matters?.(value) === false) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(changed, pauseMs);
  });
  useEffect(() => () => clearTimeout(timer.current), []);
}
