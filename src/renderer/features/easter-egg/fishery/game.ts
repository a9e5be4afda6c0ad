import { type Catch, TIER_BEHAVIOUR, tierOf } from './catch.ts';
import type { Point } from './drawing.ts';
import { CAST_AREA, onWater } from './layout.ts';
import { between, createMinigame, type Minigame, type Random, stepMinigame } from './minigame.ts';

const TICK_MS = 1000 / 60;
/** A window that stood still doesn't make up for it. */
const MAX_CREDIT_MS = 250;
export const CAST_TICKS = 40;
const WAIT_MIN = 90;
const WAIT_MAX = 330;
const BITE_TICKS = 70;

export type Phase = 'idle' | 'casting' | 'waiting' | 'bite' | 'reeling' | 'caught';

export interface Game {
  phase: Phase;
  /** Since the phase began. */
  ticks: number;
  /** Where the bobber comes down. */
  landing: Point;
  waitTicks: number;
  /** The ticks of the wait at which the bobber twitches, ascending: nothing has bitten yet. */
  nibbles: readonly number[];
  catch: Catch | null;
  minigame: Minigame | null;
  /** Why the last try ended. */
  message: 'too-early' | 'got-away' | null;
}

export interface Input {
  /** Seen by one tick only. */
  pressed: boolean;
  holding: boolean;
}

export interface GameEnvironment {
  readonly rng: Random;
  /** What bites. */
  readonly pick: () => Catch;
}

export function createGame(): Game {
  return {
    phase: 'idle',
    ticks: 0,
    landing: { x: CAST_AREA.left, y: CAST_AREA.bottom },
    waitTicks: 0,
    nibbles: [],
    catch: null,
    minigame: null,
    message: null,
  };
}

/** One tick on; answers the new phase if that changed. */
export function stepGame(game: Game, { pressed, holding }: Readonly<Input>, env: GameEnvironment): Phase | undefined {
  const before = game.phase;
  game.ticks++;
  switch (before) {
    case 'idle':
      if (pressed) cast(game, env.rng);
      break;
    case 'casting':
      if (game.ticks >= CAST_TICKS) enter(game, 'waiting');
      break;
    case 'waiting':
      if (pressed) {
        giveUp(game, 'too-early');
      } else if (game.ticks >= game.waitTicks) {
        game.catch = env.pick();
        enter(game, 'bite');
      }
      break;
    case 'bite':
      if (pressed && game.catch) {
        const { difficulty, motion } = TIER_BEHAVIOUR[tierOf(game.catch)];
        game.minigame = createMinigame(difficulty, motion);
        enter(game, 'reeling');
      } else if (game.ticks >= BITE_TICKS) {
        giveUp(game, 'got-away');
      }
      break;
    case 'reeling': {
      const outcome = game.minigame && stepMinigame(game.minigame, holding, env.rng);
      if (outcome === 'caught') enter(game, 'caught');
      else if (outcome === 'escaped') giveUp(game, 'got-away');
      break;
    }
    case 'caught':
      break;
  }
  return game.phase === before ? undefined : game.phase;
}

export function enter(game: Game, phase: Phase): void {
  game.phase = phase;
  game.ticks = 0;
}

export function cast(game: Game, rng: Random): void {
  game.message = null;
  game.catch = null;
  game.minigame = null;
  game.landing = landingSpot(rng);
  game.waitTicks = between(rng, WAIT_MIN, WAIT_MAX);
  const nibbles = Array.from({ length: between(rng, 0, 3) }, () => between(rng, 20, game.waitTicks - 20));
  game.nibbles = nibbles.sort((a, b) => a - b);
  enter(game, 'casting');
}

export function giveUp(game: Game, message: NonNullable<Game['message']>): void {
  game.message = message;
  game.minigame = null;
  enter(game, 'idle');
}

/** Somewhere on the water, away from the shore. */
export function landingSpot(rng: Random): Point {
  for (let tries = 0; tries < 20; tries++) {
    const x = between(rng, CAST_AREA.left, CAST_AREA.right);
    const y = between(rng, CAST_AREA.top, CAST_AREA.bottom);
    if (onWater(x, y, 0.15)) return { x, y };
  }
  return { x: 200, y: 120 };
}

/** Tells at each frame how many ticks have passed since the last one, whatever rate the display has. */
export function tickCounter(): (nowMs: number) => number {
  let last: number | undefined;
  let pendingMs = 0;
  return (nowMs) => {
    pendingMs += Math.min(MAX_CREDIT_MS, nowMs - (last ?? nowMs));
    last = nowMs;
    const ticks = Math.floor(pendingMs / TICK_MS);
    pendingMs -= ticks * TICK_MS;
    return ticks;
  };
}
