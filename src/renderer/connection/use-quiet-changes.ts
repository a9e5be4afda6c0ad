import { useEffect, useRef } from 'react';
import { useWhenInView } from '../lib/use-when-in-view.ts';
import { type EntityBusValue, useEntityEvents } from './EntityEventBus.tsx';

export interface QuietChangesOptions {
  /** Which changes the view follows: all, without it. */
  matters?: (value: EntityBusValue) => boolean;
  /** For a view that changes the engine itself, and would be read again and again meanwhile. */
  isOnHold?: boolean;
  /** Without it, a view that is cheap to read would stand still for as long as an import runs. */
  longestWaitMs?: number;
}

/**
 * Calls back once the engine's changes have paused for so long: an import sends them in bursts. A view in a hidden tab
 * hears of them when it is shown again.
 */
export function useQuietChanges(
  pauseMs: number,
  onQuiet: () => void,
  { matters, isOnHold = false, longestWaitMs = Infinity }: QuietChangesOptions = {},
): void {
  const changed = useWhenInView(onQuiet, { isOnHold });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const waitsSince = useRef<number>(undefined);
  useEntityEvents((value) => {
    if (matters?.(value) === false) return;
    clearTimeout(timer.current);
    waitsSince.current ??= performance.now();
    const leftMs = Math.max(0, waitsSince.current + longestWaitMs - performance.now());
    timer.current = setTimeout(
      () => {
        waitsSince.current = undefined;
        changed();
      },
      Math.min(pauseMs, leftMs),
    );
  });
  useEffect(() => () => clearTimeout(timer.current), []);
}
