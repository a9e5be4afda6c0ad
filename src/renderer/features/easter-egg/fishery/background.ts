/*
 * Paints the scenery of the game on a canvas of its own, from back to front: sky, forest, meadow,
 * pond, sign, rabbit and frame. Later layers cover parts of earlier ones, so the order of the
 * calls matters. Positions are fixed or computed, and the scattered plants come from a seeded
 * generator.
 */
import { seededNumbers } from '../../../lib/seeded-random.ts';
import { C, panel, pixel, rect } from './drawing.ts';
import { drawText, drawTextCentered, textWidth } from './font.ts';
import { HEIGHT, onWater, POND, pondDistance, RABBIT_AT, SIGN, WIDTH } from './layout.ts';
import { drawSprite, RABBIT } from './sprites.ts';

type Context = CanvasRenderingContext2D;

/** What never changes, drawn once; null where the browser can't draw. */
export function buildBackground(): HTMLCanvasElement | null {
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const ctx = canvas.getContext('2d');
  if (!ctx) return null;
  drawSky(ctx);
  drawForest(ctx);
  drawMeadow(ctx);
  drawPond(ctx);
  drawSign(ctx);
  drawSprite(ctx, RABBIT, RABBIT_AT.x, RABBIT_AT.y);
  drawFrame(ctx);
  return canvas;
}

function drawSky(ctx: Context): void {
  rect(ctx, 0, 0, WIDTH, HEIGHT, C.sky);
  const clouds = [
    [26, 9, 16],
    [40, 13, 10],
    [148, 8, 20],
    [226, 12, 14],
  ] as const;
  // Each cloud is four rows high. The first, 16 wide, has rows of 12, 16, 16 and 14 pixels.
  for (const [x, y, width] of clouds) {
    rect(ctx, x + 2, y, width - 4, 1, C.white);
    rect(ctx, x, y + 1, width, 2, C.white);
    rect(ctx, x + 1, y + 3, width - 2, 1, C.cloudUnderside);
  }
}

function drawForest(ctx: Context): void {
  for (let x = 0; x < WIDTH; x++) {
    // Two sine waves of different lengths make an uneven treetop line between y 21 and 31; each
    // column is filled from there down to y 50.
    const top = Math.round(26 + 3 * Math.sin(0.35 * x) + 2 * Math.sin(0.13 * x + 1.3));
    rect(ctx, x, top, 1, 50 - top, C.forest);
    if (x % 5 < 3) pixel(ctx, x, top, C.forestLight);
  }
  rect(ctx, 0, 44, WIDTH, 6, C.forestDark);
}

function drawMeadow(ctx: Context): void {
  // Starts at 48 and so covers the last two rows of the dark band, which runs from 44 to 49.
  rect(ctx, 0, 48, WIDTH, HEIGHT - 48, C.grass);
  // The fixed seed gives the same meadow each time. The order of the scatter calls is part of
  // that, as they share one sequence.
  const random = seededNumbers(7);
  const isFree = (x: number, y: number) => !onWater(x, y, -0.2) && y > 50 && y < 162;
  /** Every plant takes its two numbers, whether there is room for it or not. */
  const scatter = (count: number, top: number, height: number, draw: (x: number, y: number, i: number) => void) => {
    for (let i = 0; i < count; i++) {
      const x = Math.floor(random() * WIDTH);
      const y = top + Math.floor(random() * height);
      // The numbers are already drawn here, so changing where plants may stand doesn't move the
      // others.
      if (isFree(x, y)) draw(x, y, i);
    }
  };
  scatter(120, 52, 112, (x, y) => {
    pixel(ctx, x, y, C.grassDark);
    pixel(ctx, x + 2, y, C.grassDark);
    pixel(ctx, x + 1, y + 1, C.grassDark);
  });
  scatter(50, 52, 112, (x, y) => pixel(ctx, x, y, C.grassLight));
  const petals = [C.yellow, C.white, C.pink];
  scatter(14, 54, 108, (x, y, i) => {
    pixel(ctx, x, y, petals[i % petals.length]!);
    pixel(ctx, x, y + 1, C.stem);
  });
  const initials = 'VA';
  // Aligned to the right: a wider text starts further left and still ends at 282.
  drawText(ctx, initials, 282 - textWidth(initials), 155, C.grassMark);
}

function drawPond(ctx: Context): void {
  // Four pixels beyond the radii leave room for the sand around the water.
  const [left, right] = [POND.x - POND.radiusX - 4, POND.x + POND.radiusX + 4];
  for (let y = POND.y - POND.radiusY - 4; y <= POND.y + POND.radiusY + 4; y++) {
    const colorAt = (x: number) => pondColor(y, pondDistance(x, y));
    for (let x = left, end = left; x <= right; x = end) {
      const color = colorAt(x);
      // Joins neighbours of one colour into a single rectangle. The pixel at x matches itself, so
      // `end` moves on by at least one and the loop finishes. Runs without a colour leave the
      // meadow visible.
      while (end <= right && colorAt(end) === color) end++;
      if (color) rect(ctx, x, y, end - x, 1, color);
    }
  }
  drawLilyPad(ctx, 252, 128);
  pixel(ctx, 252, 127, C.pink);
  drawLilyPad(ctx, 170, 146);
  drawLilyPad(ctx, 236, 94);
  drawReed(ctx, 150, 12);
  drawReed(ctx, 153, 9);
  drawReed(ctx, 262, 11);
  drawRock(ctx, 58, 150);
  drawRock(ctx, 116, 154);
}

/**
 * Tested from the outside in, with 1 as the water's edge. A distance of 1.1 gives dark sand and
 * 1.05 light sand; 0.9 is shaded above the pond's centre and plain water below it.
 */
function pondColor(y: number, distance: number): string | null {
  if (distance > 1.13) return null;
  if (distance > 1.07) return C.sandDark;
  if (distance > 1) return C.sand;
  if (distance <= 0.35) return C.waterDeep;
  return y < POND.y && distance > 0.8 ? C.waterShade : C.water;
}

function drawLilyPad(ctx: Context, x: number, y: number): void {
  rect(ctx, x - 2, y - 1, 5, 3, C.pad);
  rect(ctx, x - 3, y, 7, 1, C.pad);
  pixel(ctx, x - 1, y - 1, C.padLight);
  // Drawn last, to cut a notch into the right side of the pad.
  pixel(ctx, x + 2, y, C.water);
}

/** Stands on the lower shore. */
function drawReed(ctx: Context, x: number, height: number): void {
  // The ellipse's half height at this x: 0.6 of the radius away from the centre it is 0.8 of
  // radiusY. Without the max, an x beyond the pond would give NaN.
  const halfPond = POND.radiusY * Math.sqrt(Math.max(0, 1 - ((x - POND.x) / POND.radiusX) ** 2));
  const top = POND.y + Math.round(halfPond) - height;
  rect(ctx, x, top, 1, height, C.stem);
  rect(ctx, x, top, 1, 3, C.cattail);
}

function drawRock(ctx: Context, x: number, y: number): void {
  rect(ctx, x, y, 4, 2, C.rock);
  rect(ctx, x, y + 2, 4, 1, C.rockDark);
  pixel(ctx, x + 1, y, C.white);
}

function drawSign(ctx: Context): void {
  // Two posts, each three pixels wide, start at the lower edge of the board.
  for (const x of [SIGN.x + 6, SIGN.x + 39]) {
    rect(ctx, x, SIGN.y + SIGN.height, 3, 9, C.woodDark);
    rect(ctx, x, SIGN.y + SIGN.height, 1, 9, C.cattail);
  }
  panel(ctx, SIGN, C.woodLight);
  drawTextCentered(ctx, 'FISHERY', SIGN.x + SIGN.width / 2, SIGN.y + 3, C.text);
}

function drawFrame(ctx: Context): void {
  // Four nested rings, each one pixel thick; the index is the distance from the edge, so the first
  // colour is outermost.
  for (const [inset, color] of [C.woodDark, C.wood, C.wood, C.woodLight].entries()) {
    const [width, height] = [WIDTH - 2 * inset, HEIGHT - 2 * inset];
    rect(ctx, inset, inset, width, 1, color);
    rect(ctx, inset, HEIGHT - 1 - inset, width, 1, color);
    rect(ctx, inset, inset, 1, height, color);
    rect(ctx, WIDTH - 1 - inset, inset, 1, height, color);
  }
}
