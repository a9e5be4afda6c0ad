/*
 * Holds the palette of the scene and the shapes it is painted with. Every shape comes down to
 * `rect`, which fills a rectangle and leaves its colour set on the context, so no caller may count
 * on an earlier `fillStyle`. Later fills cover earlier ones, which is how a panel gets its edges.
 */
import type { Box } from './layout.ts';

/** The scene's colours by their role. */
export const C = {
  ink: '#2b2d33',
  white: '#ffffff',
  yellow: '#ffe066',
  pink: '#ff9ec4',
  sky: '#9ad8ff',
  cloudUnderside: '#e3f4ff',
  forest: '#2e6b39',
  forestLight: '#3f8a45',
  forestDark: '#275c31',
  grass: '#72c04a',
  grassDark: '#5aa83c',
  grassLight: '#8fd65e',
  grassMark: '#6bb946',
  sand: '#d9b77e',
  sandDark: '#c49a5e',
  water: '#3b86d6',
  waterDeep: '#3274c7',
  waterShade: '#2f6db8',
  shimmer: '#8cc6ff',
  pad: '#4f9a3a',
  padLight: '#6cc24a',
  stem: '#3d7a2f',
  cattail: '#7a4a24',
  rock: '#9aa0a6',
  rockDark: '#6b7075',
  woodDark: '#3b2412',
  wood: '#8a5a2b',
  woodLight: '#c78c4a',
  paper: '#f6d99b',
  button: '#e9b96e',
  buttonLit: '#ffd88a',
  text: '#3b2412',
  textSoft: '#5a3414',
  gold: '#c9941a',
  red: '#e5302c',
  closeRed: '#b8352c',
  track: '#214a80',
  trackLight: '#2d5c98',
  bar: '#5fb847',
  barLit: '#7ed957',
  barEdge: '#c2f5a0',
  halfWay: '#f5c542',
  fishingLine: '#f0f0f0',
  rod: '#7a4a24',
} as const;

type Context = CanvasRenderingContext2D;

export interface Point {
  readonly x: number;
  readonly y: number;
}

export function rect(ctx: Context, x: number, y: number, width: number, height: number, color: string): void {
  ctx.fillStyle = color;
  ctx.fillRect(x, y, width, height);
}

export const fillBox = (ctx: Context, { x, y, width, height }: Box, color: string): void =>
  rect(ctx, x, y, width, height, color);

export const pixel = (ctx: Context, x: number, y: number, color: string): void => rect(ctx, x, y, 1, 1, color);

/** One pixel wide, with both ends (Bresenham). */
export function line(ctx: Context, from: Point, to: Point, color: string): void {
  // The loop below ends only when it meets the end point exactly, so both ends must be whole
  // numbers.
  let [x, y] = [Math.round(from.x), Math.round(from.y)];
  const [endX, endY] = [Math.round(to.x), Math.round(to.y)];
  const [distanceX, distanceY] = [Math.abs(endX - x), -Math.abs(endY - y)];
  const [stepX, stepY] = [Math.sign(endX - x), Math.sign(endY - y)];
  // With the vertical distance negative, one error term serves all directions. From (0, 0) to (2,
  // 1) it starts at 1, and the pixels are (0, 0), (1, 1) and (2, 1).
  let error = distanceX + distanceY;
  pixel(ctx, x, y, color);
  while (x !== endX || y !== endY) {
    // Taken once before either step: both conditions must see the same error, or diagonal steps go
    // wrong.
    const doubled = 2 * error;
    if (doubled >= distanceY) {
      error += distanceY;
      x += stepX;
    }
    if (doubled <= distanceX) {
      error += distanceX;
      y += stepY;
    }
    pixel(ctx, x, y, color);
  }
}

/** A box with a border in a dark outline. */
export function panel(ctx: Context, { x, y, width, height }: Box, fill: string, border: string = C.wood): void {
  // From the outside in, each fill leaves one pixel of the last: a box 15 high keeps 11 rows for
  // its content.
  rect(ctx, x, y, width, height, C.woodDark);
  rect(ctx, x + 1, y + 1, width - 2, height - 2, border);
  rect(ctx, x + 2, y + 2, width - 4, height - 4, fill);
}

/**
 * Beyond 0 and 1, `k` counts as the nearer of them, so the result never leaves the span from `a`
 * to `b`.
 */
export const lerp = (a: number, b: number, k: number): number => a + (b - a) * Math.min(1, Math.max(0, k));
