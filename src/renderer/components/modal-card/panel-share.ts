/** The panel's part of the height that it shares with the body, in percent. */
export const PANEL_START = 50;
export const PANEL_MIN = 15;
export const PANEL_MAX = 85;
/** One press of an arrow key. */
export const PANEL_STEP = 5;

export function clampShare(share: number): number {
  return Math.min(Math.max(Math.round(share), PANEL_MIN), PANEL_MAX);
}
