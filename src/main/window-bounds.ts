import { log } from './logger.ts';
import type { WindowBounds } from './settings.ts';

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Whether a window there could be grasped: its monitor may be gone since the last run. */
export function boundsAreVisible({ x, y, width, height }: WindowBounds, workAreas: readonly Rect[]): boolean {
  if (x === undefined || y === undefined) return true;
  return workAreas.some(
    (area) => x < area.x + area.width && x + width > area.x && y < area.y + area.height && y + height > area.y,
  );
}

export function boundsEqual(a: WindowBounds, b: WindowBounds): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height && a.isMaximized === b.isMaximized;
}

const BOUNDS_DEBOUNCE_MS = 250;
const BASELINE_DELAY_MS = 300;

/**
 * Remembers where the user put the window. Until the platform has placed a new window nothing counts as a change,
 * so a window that nobody touched leaves the stored bounds alone.
 */
export function rememberBounds(capture: () => WindowBounds, store: (bounds: WindowBounds) => void) {
  let stored: WindowBounds | undefined;
  let pendingSave: NodeJS.Timeout | undefined;
  const baseline = setTimeout(() => {
    stored = capture();
  }, BASELINE_DELAY_MS);

  const save = () => {
    clearTimeout(pendingSave);
    if (!stored) return;
    const bounds = capture();
    if (boundsEqual(bounds, stored)) return;
    try {
      store(bounds);
      stored = bounds;
    } catch (error) {
      log.warn('[window] its place could not be saved', error);
    }
  };

  return {
    movedOrResized(): void {
      clearTimeout(pendingSave);
      pendingSave = setTimeout(save, BOUNDS_DEBOUNCE_MS);
    },
    maximizedOrRestored: save,
    closed(): void {
      clearTimeout(baseline);
      save();
    },
  };
}
