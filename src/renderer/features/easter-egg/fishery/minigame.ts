import { clamp } from '../../../../shared/clamp.ts';
/** Numbers from 0 up to 1. */
export type Random = () => number;

/** A whole number from `min` to below `max`, for whole bounds. */
export const between = (random: Random, min: number, max: number): number => Math.floor(min + random() * (max - min));

/** A smooth catch keeps to one way until it is there, a mixed one changes its mind, a dart darts off as well. */
export type Motion = 'smooth' | 'mixed' | 'dart';

// Along the track, 0 is at the top. The positions are those of a thing's upper end.
export const TRACK_LENGTH = 568;
export const BAR_LENGTH = 136;
export const CATCH_LENGTH = 28;
const BAR_BOTTOM = TRACK_LENGTH - BAR_LENGTH;
const CATCH_BOTTOM = TRACK_LENGTH - CATCH_LENGTH;
/** The catch's middle must be so far inside the bar. */
const BAR_EDGE = 4;

/** Nothing moves while the player finds out what to do. */
const INTRO_TICKS = 40;
const GAIN = 0.002;
const LOSS = 0.003;
const GRAVITY = 0.25;
const NO_TARGET = -1;

/** One round of reeling in; speeds are in units a tick, downwards. */
export interface Minigame {
  readonly difficulty: number;
  readonly motion: Motion;
  barPos: number;
  barSpeed: number;
  catchPos: number;
  catchSpeed: number;
  /** Where the catch is heading. */
  target: number;
  /** At 1 the catch is landed, at 0 it is lost. */
  progress: number;
  inBar: boolean;
  ticks: number;
}

export function createMinigame(difficulty: number, motion: Motion): Minigame {
  return {
    difficulty,
    motion,
    barPos: BAR_BOTTOM,
    barSpeed: 0,
    catchPos: 500,
    catchSpeed: 0,
    target: NO_TARGET,
    progress: 0.3,
    inBar: false,
    ticks: 0,
  };
}

export function stepMinigame(game: Minigame, isHolding: boolean, random: Random): 'caught' | 'escaped' | undefined {
  game.ticks++;
  if (game.ticks <= INTRO_TICKS) {
    game.inBar = catchInBar(game);
    return;
  }
  moveCatch(game, random);
  game.inBar = catchInBar(game);
  moveBar(game, isHolding);
  game.progress = clamp(game.progress + (game.inBar ? GAIN : -LOSS), 0, 1);
  if (game.progress >= 1) return 'caught';
  if (game.progress <= 0) return 'escaped';
}

export function catchInBar({ catchPos, barPos }: Minigame): boolean {
  const middle = catchPos + CATCH_LENGTH / 2;
  return middle >= barPos + BAR_EDGE && middle <= barPos + BAR_LENGTH - BAR_EDGE;
}

export function moveBar(game: Minigame, isHolding: boolean): void {
  // Held against an end, the bar stays there and doesn't bounce.
  if (isHolding && (game.barPos === 0 || game.barPos === BAR_BOTTOM)) game.barSpeed = 0;
  const gravity = isHolding ? -GRAVITY : GRAVITY;
  game.barSpeed += game.inBar ? gravity * 0.6 : gravity; // the catch weighs on it
  game.barPos += game.barSpeed;
  if (game.barPos >= 0 && game.barPos <= BAR_BOTTOM) return;
  game.barPos = clamp(game.barPos, 0, BAR_BOTTOM);
  game.barSpeed *= -2 / 3;
}

export function moveCatch(game: Minigame, random: Random): void {
  const { difficulty, motion } = game;
  const eagerness = (difficulty * (motion === 'smooth' ? 20 : 1)) / 4000;
  if (random() < eagerness && (motion !== 'smooth' || game.target === NO_TARGET)) {
    const reach = Math.min(99, difficulty + between(random, 10, 45)) / 100;
    game.target = game.catchPos + between(random, -game.catchPos, CATCH_BOTTOM - game.catchPos) * reach;
  }

  if (game.target !== NO_TARGET && Math.abs(game.target - game.catchPos) > 3) {
    const inertia = between(random, 10, 30) + 100 - Math.min(100, difficulty);
    const acceleration = (game.target - game.catchPos) / inertia;
    game.catchSpeed += (acceleration - game.catchSpeed) / 5;
  } else if (motion !== 'smooth' && random() < difficulty / 2000) {
    game.target = game.catchPos + hop(random, 0);
  } else {
    game.target = NO_TARGET; // it coasts on
  }
  if (motion === 'dart' && random() < difficulty / 1000) {
    game.target = game.catchPos + hop(random, 2 * difficulty);
  }
  game.target = clamp(game.target, NO_TARGET, CATCH_BOTTOM);
  game.catchPos = clamp(game.catchPos + game.catchSpeed, 0, CATCH_BOTTOM);
}

/** Up or down by 50 to 100, and up to so much further. */
const hop = (random: Random, further: number): number =>
  random() < 0.5 ? between(random, -100 - further, -51) : between(random, 50, 101 + further);
