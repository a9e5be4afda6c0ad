/*
 * Paints one frame of the fishing game on a canvas from three inputs: the game state, a clock and
 * the name of the lit button. Control starts in drawScene, which picks the angler, the meter, the
 * hints and the card by phase; the helpers it calls only read the game. Order matters throughout,
 * because later calls paint over earlier ones. The rod, the fishing line and the bobber hang
 * together through one tip position, worked out once a frame. Game ticks move what belongs to
 * play, while the clock adds sway, blinking and shimmer.
 */
import { seededNumbers } from '../../../lib/seeded-random.ts';
import { type Catch, type Tier, tierOf } from './catch.ts';
import { C, fillBox, lerp, line, type Point, panel, pixel, rect } from './drawing.ts';
import { drawTextCentered, fitText } from './font.ts';
import { CAST_TICKS, type Game } from './game.ts';
import { ANGLER_AT, BACK_BUTTON, type Box, CARD, CLOSE_BUTTON, METER, OPEN_BUTTON, onWater, POND } from './layout.ts';
import { BAR_LENGTH, CATCH_LENGTH, type Minigame, TRACK_LENGTH } from './minigame.ts';
import {
  ANGLER,
  ANGLER_CHEER,
  BITE_BUBBLE,
  BOBBER,
  BOBBER_SUNK,
  drawSprite,
  ENTITY_SPRITES,
  lineSprite,
  spriteHeight,
  spriteWidth,
} from './sprites.ts';

type Context = CanvasRenderingContext2D;

export type ButtonName = 'close' | 'open' | 'back';

/** One frame. The time, in milliseconds, moves only what decorates. */
export function drawScene(
  ctx: Context,
  background: CanvasImageSource,
  game: Game,
  time: number,
  lit: ButtonName | null,
  again: boolean,
): void {
  // Holds the catch itself when truthy, not just true, so the calls below get it without a null
  // check. The phase has to be tested too, since a catch is already set while it is being reeled
  // in.
  const isCaught = game.phase === 'caught' && game.catch;
  // Nothing clears the canvas first, so this picture is what wipes the last frame. It has to come
  // before everything else.
  ctx.drawImage(background, 0, 0);
  drawShimmer(ctx, time);
  if (isCaught) drawCheer(ctx, isCaught, time);
  else drawFishing(ctx, game, time);
  if (game.phase === 'reeling' && game.minigame && game.catch) {
    drawMeter(ctx, game.minigame, tierOf(game.catch), time);
    // The hint goes away after the first 150 ticks of reeling.
    if (game.ticks < 150) drawHint(ctx, 'HOLD TO REEL IN', 208, 152, C.white);
  }
  if (game.phase === 'idle') drawHints(ctx, game.message, time);
  if (isCaught) drawCard(ctx, isCaught, lit, again);
  else drawClose(ctx, lit === 'close');
}

/** Which of two pictures is shown, each for so long. */
const alternate = (time: number, ms: number): number => Math.floor(time / ms) % 2;

/** Short streaks of light on the water. */
const STREAKS = (() => {
  // A fixed seed puts the streaks in the same places each time the module loads.
  const random = seededNumbers(11);
  const streaks: { x: number; y: number; width: number }[] = [];
  // Draws places until 12 of them lie on the water, so the loop ends only if the ranges below (x
  // 112 to 279, y 68 to 159) overlap the pond well.
  while (streaks.length < 12) {
    const x = 112 + Math.floor(random() * 168);
    const y = 68 + Math.floor(random() * 92);
    // A streak is at most 5 pixels wide and moves right by at most 1, so it covers x to x + 5.
    // Testing x - 3 and x + 6 keeps both ends off the shore.
    if (onWater(x - 3, y, 0.12) && onWater(x + 6, y, 0.12)) {
      streaks.push({ x, y, width: 3 + Math.floor(random() * 3) });
    }
  }
  return streaks;
})();

function drawShimmer(ctx: Context, time: number): void {
  // Each streak is hidden for one step in three and shifts by a pixel in between. Streak 0 is
  // hidden at step 0, drawn at x + 1 at step 1, at x at step 2 and hidden again at step 3; the
  // index puts its neighbours out of step with it.
  const step = Math.floor(time / 700);
  for (const [i, { x, y, width }] of STREAKS.entries()) {
    if ((step + i) % 3 !== 0) rect(ctx, x + ((step + i) % 2), y, width, 1, C.shimmer);
  }
}

function drawCheer(ctx: Context, caught: Catch, time: number): void {
  // Keeps the feet on the same ground when the pictures swap: the cheering figure is 21 rows high
  // and the fishing one 20, so it starts one row higher.
  const top = ANGLER_AT.y + spriteHeight(ANGLER) - spriteHeight(ANGLER_CHEER);
  drawSprite(ctx, ANGLER_CHEER, ANGLER_AT.x, top);
  const entity = ENTITY_SPRITES[tierOf(caught)];
  const left = ANGLER_AT.x + (spriteWidth(ANGLER_CHEER) - spriteWidth(entity)) / 2;
  // The catch's lowest row lies on the top row of the raised hands, and every other half second it
  // hops to just above them.
  drawSprite(ctx, entity, left, top - spriteHeight(entity) + 1 - alternate(time, 500));
}

function drawFishing(ctx: Context, game: Game, time: number): void {
  const hand = { x: ANGLER_AT.x + 11, y: ANGLER_AT.y + 10 };
  // The rod and the line share this one tip; working it out twice could pull them apart.
  const tip = rodTip(game, time);
  drawSprite(ctx, ANGLER, ANGLER_AT.x, ANGLER_AT.y);
  line(ctx, hand, tip, C.rod);
  pixel(ctx, hand.x - 1, hand.y + 1, C.rock);
  drawLineAndBobber(ctx, game, tip, time);
  if (game.phase === 'bite') drawSprite(ctx, BITE_BUBBLE, 75, 90);
}

const TIP_AT_REST: Point = { x: 93, y: 94 };
const TIP_BACK: Point = { x: 71, y: 96 };
const TIP_OUT: Point = { x: 101, y: 98 };

const pointBetween = (a: Point, b: Point, k: number): Point => ({ x: lerp(a.x, b.x, k), y: lerp(a.y, b.y, k) });

/**
 * While casting, the tip swings back for 12 ticks, then forward by a fifth of the way per tick: at
 * tick 6 it is halfway back, at (82, 95), and at tick 16 it has done four fifths of the way out. A
 * bite pulls it 3 pixels below its waiting place, and reeling bends it further and shakes it.
 * Phases without a case show the rod at rest.
 */
function rodTip({ phase, ticks }: Game, time: number): Point {
  switch (phase) {
    case 'casting':
      return ticks < 12
        ? pointBetween(TIP_AT_REST, TIP_BACK, ticks / 12)
        : pointBetween(TIP_BACK, TIP_OUT, (ticks - 12) / 5);
    case 'waiting':
      return TIP_OUT;
    case 'bite':
      return { x: 101, y: 101 };
    case 'reeling': {
      const shake = alternate(time, 90);
      return { x: 102 + shake, y: 105 + shake };
    }
    default:
      return TIP_AT_REST;
  }
}

const NIBBLE_TICKS = 8;

/**
 * The landing point is where the bobber meets the water. When idle no case matches, so neither
 * line nor bobber is drawn.
 */
function drawLineAndBobber(ctx: Context, { phase, ticks, landing, nibbles }: Game, tip: Point, time: number): void {
  const { x, y } = landing;
  // The bobber is 3 wide and 5 high, so this centres it on the point and puts its lowest row
  // there.
  const drawBobber = (at: Point) => drawSprite(ctx, BOBBER, at.x - 1, at.y - 4);
  switch (phase) {
    case 'casting': {
      // Until this tick the rod is still swinging and no line is shown.
      const leaves = 16;
      if (ticks < leaves) return;
      const k = (ticks - leaves) / (CAST_TICKS - leaves);
      // A straight way from the tip to the landing point, lifted by half a sine wave: 0 at both
      // ends and 30 pixels halfway. With k at 1 it ends on the landing point, where the waiting
      // picture goes on.
      const flying = { x: lerp(tip.x, x, k), y: lerp(tip.y, y, k) - 30 * Math.sin(Math.PI * k) };
      line(ctx, tip, flying, C.fishingLine);
      drawBobber(flying);
      return;
    }
    case 'waiting': {
      // Nibbles are start ticks on the same count as the phase: one at 40 shows from tick 40 to
      // 47.
      const isNibbled = nibbles.some((start) => ticks >= start && ticks < start + NIBBLE_TICKS);
      line(ctx, tip, { x, y: y - 2 }, C.fishingLine);
      drawBobber({ x, y: y + alternate(time, 450) + (isNibbled ? 2 : 0) });
      // The splash of the landing widens through radius 2, 3 and 4, for four ticks each. It takes
      // precedence over the ripple of a nibble.
      if (ticks < 12) drawRipple(ctx, x, y, 2 + Math.floor(ticks / 4));
      else if (isNibbled) drawRipple(ctx, x, y, 2);
      return;
    }
    case 'bite':
      line(ctx, tip, landing, C.fishingLine);
      drawSprite(ctx, BOBBER_SUNK, x - 1 + alternate(time, 80), y - 1);
      drawRipple(ctx, x, y + 1, 3 + alternate(time, 120));
      return;
    case 'reeling': {
      // The end of the line sways up to 2 pixels to either side, and the ripple goes with it. No
      // bobber is drawn, as it is under water by now.
      const pulled = x + Math.round(2 * Math.sin(time / 110));
      line(ctx, tip, { x: pulled, y }, C.fishingLine);
      drawRipple(ctx, pulled, y, 2 + alternate(time, 150));
    }
  }
}

/**
 * The front half of a flat ring: with radius 2, a row of 5 pixels below y and one pixel at each
 * side, 3 away from the middle.
 */
function drawRipple(ctx: Context, x: number, y: number, radius: number): void {
  pixel(ctx, x - radius - 1, y, C.shimmer);
  pixel(ctx, x + radius + 1, y, C.shimmer);
  rect(ctx, x - radius, y + 1, 2 * radius + 1, 1, C.shimmer);
}

function drawMeter(ctx: Context, { barPos, catchPos, progress, inBar }: Minigame, tier: Tier, time: number): void {
  const { frame, track, progress: strip } = METER;
  // The minigame counts in its own units along the track; this turns them into pixels.
  const scale = track.height / TRACK_LENGTH;
  panel(ctx, frame, C.woodLight);
  fillBox(ctx, track, C.track);
  for (let y = track.y + 6; y < track.y + track.height; y += 12) {
    rect(ctx, track.x + 2, y, track.width - 4, 1, C.trackLight);
  }

  const barTop = track.y + Math.round(barPos * scale);
  // Rounded apart from the position, so the bar keeps its height while it moves.
  const barHeight = Math.round(BAR_LENGTH * scale);
  rect(ctx, track.x, barTop, track.width, barHeight, inBar ? C.barLit : C.bar);
  rect(ctx, track.x, barTop, track.width, 1, C.barEdge);
  rect(ctx, track.x, barTop + barHeight - 1, track.width, 1, C.barEdge);

  const entity = lineSprite(tier);
  // Trembles by -1, 0 or 1 pixel while the bar covers the catch, and stands still otherwise.
  const jitter = inBar ? (Math.floor(time / 60) % 3) - 1 : 0;
  const left = track.x + (track.width - spriteWidth(entity)) / 2 + jitter;
  // The position is the upper edge of the catch, so half its length leads to the middle. The
  // sprite is centred there whatever its own height.
  const middle = (catchPos + CATCH_LENGTH / 2) * scale;
  drawSprite(ctx, entity, left, track.y + Math.round(middle - spriteHeight(entity) / 2));

  // The strip fills from the bottom up, hence the start at its lower end minus the filled part.
  const filled = Math.round(progress * strip.height);
  fillBox(ctx, strip, C.woodDark);
  rect(ctx, strip.x, strip.y + strip.height - filled, strip.width, filled, progressColor(progress));
}

function progressColor(progress: number): string {
  if (progress < 0.33) return C.red;
  return progress < 0.66 ? C.halfWay : C.bar;
}

const drawHint = (ctx: Context, text: string, cx: number, y: number, color: string): void =>
  drawTextCentered(ctx, text, cx, y, color, C.ink);

/**
 * Typed over every message the game can have, so a new one doesn't compile until it has a text
 * here.
 */
const MESSAGES: Record<NonNullable<Game['message']>, string> = {
  'too-early': 'TOO EARLY!',
  'got-away': 'IT GOT AWAY...',
};

function drawHints(ctx: Context, message: Game['message'], time: number): void {
  if (message) drawHint(ctx, MESSAGES[message], POND.x, 140, C.yellow);
  // Blinks: shown for 1000 of every 1400 milliseconds.
  if (time % 1400 < 1000) drawHint(ctx, 'CLICK TO CAST', POND.x, 152, C.white);
}

const TIER_LINE: Record<Tier, string> = {
  calm: 'A SMALL ONE',
  mixed: 'A NICE ONE',
  dart: 'A BIG ONE!',
  legendary: 'LEGENDARY!',
};

function drawCard(ctx: Context, caught: Catch, lit: ButtonName | null, again: boolean): void {
  const cx = CARD.x + CARD.width / 2;
  const tier = tierOf(caught);
  const entity = ENTITY_SPRITES[tier];
  panel(ctx, CARD, C.paper);
  drawTextCentered(ctx, 'YOU CAUGHT AN ENTITY!', cx, 26, C.textSoft);
  // Centres the entity in a band of 15 rows from y 38, the height of the largest one. The smallest
  // has 9 rows and starts at 41.
  drawSprite(ctx, entity, cx - spriteWidth(entity) / 2, 38 + Math.round((15 - spriteHeight(entity)) / 2));
  drawTextCentered(ctx, caught.label === null ? '...' : fitText(caught.label, 136), cx, 58, C.text);
  drawTextCentered(ctx, `${caught.size} ${caught.size === 1 ? 'RECORD' : 'RECORDS'}`, cx, 70, C.textSoft);
  drawTextCentered(ctx, TIER_LINE[tier], cx, 84, tier === 'legendary' ? C.gold : C.textSoft);
  // Names, boxes and labels all come from catchButtons, so the card draws just the buttons which
  // that function lists.
  for (const { name, box, label } of catchButtons(caught, again)) {
    panel(ctx, box, lit === name ? C.buttonLit : C.button);
    drawTextCentered(ctx, label.toUpperCase(), box.x + box.width / 2, box.y + 4, C.text);
  }
}

interface CardButton {
  name: 'open' | 'back';
  box: Box;
  label: string;
}

/** The first one is what most want next. */
export function catchButtons({ id }: Catch, again: boolean): CardButton[] {
  const label = again ? 'Play again' : 'Back to work';
  // Without an id there is no entity to open, so the way back takes the first button's place and
  // no gap is left.
  if (id === null) return [{ name: 'back', box: OPEN_BUTTON, label }];
  return [
    { name: 'open', box: OPEN_BUTTON, label: 'Open entity' },
    { name: 'back', box: BACK_BUTTON, label },
  ];
}

function drawClose(ctx: Context, isLit: boolean): void {
  const { x, y, width, height } = CLOSE_BUTTON;
  fillBox(ctx, CLOSE_BUTTON, C.woodDark);
  rect(ctx, x + 1, y + 1, width - 2, height - 2, isLit ? C.red : C.closeRed);
  // Two diagonals of 5 pixels that cross at offset (5, 5), the middle of a button 11 pixels wide.
  for (let i = 0; i < 5; i++) {
    pixel(ctx, x + 3 + i, y + 3 + i, C.white);
    pixel(ctx, x + 7 - i, y + 3 + i, C.white);
  }
}
