/*
 * Drives the game's phases one tick at a time, without a display or a clock. The table puts a game
 * right before a change, steps it once and checks both the new state and the phase that is
 * answered. The other tests cover the chances taken in a cast, and the conversion of frame times
 * to ticks. The random numbers are seeded or fixed, so each run sees the same ones.
 */
import { expect, it } from 'vitest';
import { seededNumbers } from '../../../lib/seeded-random.ts';
import type { Catch } from './catch.ts';
import { createGame, type Game, landingSpot, stepGame, tickCounter } from './game.ts';
import { createMinigame } from './minigame.ts';

/**
 * Size 12 makes it a dart, hence the 62 and 'dart' of the minigames below.
 */
const carp: Catch = { id: 'carp', size: 12, label: null };
const env = { rng: seededNumbers(1), pick: () => carp };
const PRESS = { pressed: true, holding: true };
const NOTHING = { pressed: false, holding: false };

/**
 * At 40 ticks the intro is just over, so the next step already moves things and changes the
 * progress.
 */
const reeling = (progress: number) => ({ ...createMinigame(62, 'dart'), ticks: 40, progress });

// A step counts its tick before it looks at the phase, so a limit is met from one below: 39
// becomes the 40 of a cast, 69 the 70 of a bite. Reeling gains 0.002 or loses 0.003 a tick, enough
// to finish from 0.999 or 0.001.
it.each<[string, Partial<Game>, typeof PRESS, Partial<Game>]>([
  ['a press casts', { message: 'got-away' }, PRESS, { phase: 'casting', ticks: 0, message: null }],
  ['the bobber comes down', { phase: 'casting', ticks: 39 }, PRESS, { phase: 'waiting', ticks: 0 }],
  ['it is still on its way', { phase: 'casting', ticks: 38 }, NOTHING, { phase: 'casting', ticks: 39 }],
  ['something bites', { phase: 'waiting', ticks: 99, waitTicks: 100 }, NOTHING, { phase: 'bite', catch: carp }],
  [
    'a press on the very tick of the bite is too early',
    { phase: 'waiting', ticks: 99, waitTicks: 100 },
    PRESS,
    { phase: 'idle', message: 'too-early', catch: null },
  ],
  [
    'a press on the last tick of the bite still strikes',
    { phase: 'bite', ticks: 69, catch: carp },
    PRESS,
    { phase: 'reeling', minigame: createMinigame(62, 'dart') },
  ],
  [
    'without a press it lets go then',
    { phase: 'bite', ticks: 69, catch: carp },
    NOTHING,
    { phase: 'idle', message: 'got-away' },
  ],
  ['it is landed', { phase: 'reeling', catch: carp, minigame: reeling(0.999) }, NOTHING, { phase: 'caught' }],
  [
    'it escapes',
    { phase: 'reeling', catch: carp, minigame: { ...reeling(0.001), catchPos: 0 } },
    NOTHING,
    { phase: 'idle', message: 'got-away', minigame: null },
  ],
  ['a caught one stays', { phase: 'caught', ticks: 9, catch: carp }, PRESS, { phase: 'caught', ticks: 10 }],
])('%s', (_case, before, input, after) => {
  const game = { ...createGame(), ...before };
  const entered = stepGame(game, input, env);
  expect(game).toMatchObject(after);
  // A phase is answered only on the tick that enters it; staying in one gives undefined.
  expect(entered).toBe(after.phase === (before.phase ?? 'idle') ? undefined : after.phase);
});

it('casts onto the water, and waits for a bite that some nibbles may precede', () => {
  for (let i = 0; i < 200; i++) {
    const game = createGame();
    stepGame(game, PRESS, env);
    const { landing, waitTicks, nibbles } = game;
    // The pond's ellipse, less the margin of 0.15 that keeps the bobber off the shore.
    expect(((landing.x - 196) / 84) ** 2 + ((landing.y - 114) / 46) ** 2).toBeLessThanOrEqual(0.85);
    expect(waitTicks).toBeGreaterThanOrEqual(90);
    expect(waitTicks).toBeLessThan(330);
    expect(nibbles.length).toBeLessThan(3);
    // Compared with its own filtered and sorted copy, the list shows its range and order at once;
    // an empty one passes too.
    expect(nibbles).toEqual(nibbles.filter((at) => at >= 20 && at < waitTicks - 20).sort((a, b) => a - b));
  }
  let draws = 0;
  // Alternates x and y: (146, 147) lies at about 0.87, beyond the 0.85 allowed. All 20 tries fail
  // after two draws each, and the fixed spot is taken.
  const corner = () => (draws++ % 2 === 0 ? 0 : 0.999); // which is no water
  expect(landingSpot(corner)).toEqual({ x: 200, y: 120 });
  expect(draws).toBe(40);
});

it('counts ticks by the clock, however often frames come, and forgives a stall', () => {
  const ticksPassed = tickCounter();
  expect(ticksPassed(1000)).toBe(0);
  // A tick is 16.67 ms and the rest is carried over: 10 ms give none, 20 give one and leave 3.33.
  // The long gap after that counts as 250 ms, which makes 15 ticks.
  expect([1010, 1020, 1030, 1040, 1051].map(ticksPassed)).toEqual([0, 1, 0, 1, 1]);
  expect(ticksPassed(9000)).toBe(15);
  expect(ticksPassed(9017)).toBe(1);
});
