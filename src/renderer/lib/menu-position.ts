/** Between a trigger and what hangs on it. */
const GAP = 6;
/** Kept free at the window's edges. */
export const MARGIN = 12;

export type MenuPlacement = { right: number; maxHeight: number } & ({ top: number } | { bottom: number });

/**
 * Below the trigger where the menu fits or has at least as much room as above it, else above; in pixels from the
 * window's edges. Never higher than that room, so that scrolling reaches every row.
 */
export function menuPosition(
  rect: { top: number; bottom: number; right: number },
  menuHeight: number,
  viewportWidth: number,
  viewportHeight: number,
): MenuPlacement {
  const right = viewportWidth - rect.right;
  const below = viewportHeight - rect.bottom - GAP - MARGIN;
  const above = rect.top - GAP - MARGIN;
  return menuHeight <= below || below >= above
    ? { right, top: rect.bottom + GAP, maxHeight: Math.max(below, 0) }
    : { right, bottom: viewportHeight - rect.top + GAP, maxHeight: Math.max(above, 0) };
}
