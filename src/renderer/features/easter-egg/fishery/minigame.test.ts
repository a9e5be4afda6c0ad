/*
 * Checks the physics of reeling in: the bar under gravity, the catch on its way to a target, and
 * the progress that ends a round. `moveBar` and `moveCatch` are also called alone, so that neither
 * the intro nor the other part disturbs the numbers. Constant random functions force a chance to
 * fail or to come true, while a seeded one lets the catch roam.
 */
import { expect, it } from 'vitest';
import { seededNumbers } from '../../../lib/seeded-random.ts';
import { TIER_BEHAVIOUR, TIER_ORDER } from './catch.ts';
import { createMinigame, type Minigame, moveBar, moveCatch, stepMinigame } from './minigame.ts';

/**
 * Must match the intro length in the minigame, which isn't exported.
 */
const INTRO = 40;
const calm = (state: Partial<Minigame> = {}): Minigame => ({ ...createMinigame(15, 'smooth'), ...state });
/** So high that nothing happens by chance. */
const never = () => 0.999;

it('lets nothing move while it begins, and the bar rise at once after that', () => {
  const game = calm();
  for (let i = 0; i < INTRO; i++) expect(stepMinigame(game, true, never)).toBeUndefined();
  // The catch starts at 500, its middle at 514, inside the bar that spans 432 to 568. So `inBar`
  // is already true while all else stands still.
  expect(game).toEqual({ ...calm(), ticks: INTRO, inBar: true });
  stepMinigame(game, true, never);
  expect(game.barPos).toBeLessThan(432);
});

it.each([
  ['a catch that stays in the bar is landed', { catchPos: 480 }, 'caught', 350],
  ['one that the bar never reaches is lost', { catchPos: 0 }, 'escaped', 100],
])('%s', (_case, state, outcome, ticks) => {
  const game = calm({ ...state, ticks: INTRO });
  let ended: string | undefined;
  while (!ended) ended = stepMinigame(game, false, never);
  expect(ended).toBe(outcome);
  expect(Math.abs(game.ticks - INTRO - ticks)).toBeLessThanOrEqual(1); // fractions add up
});

// Falling at 5.75, the bar speeds up to 6, overshoots the bottom, is set back to 432 and returns
// at two thirds, -4. With the catch in it, holding pulls by 0.15 instead of 0.25, so a speed of 1
// becomes 0.85.
it.each([
  ['rests on the bottom', { barPos: 432, barSpeed: 0 }, false, { barPos: 432 }],
  ['stays at the top while held there', { barPos: 0, barSpeed: -3 }, true, { barPos: 0 }],
  ['bounces off the bottom', { barPos: 431, barSpeed: 5.75 }, false, { barPos: 432, barSpeed: -4 }],
  ['bounces off the top', { barPos: 1, barSpeed: -5.75 }, true, { barPos: 0, barSpeed: 4 }],
  ['falls', { barPos: 200, barSpeed: 1 }, false, { barPos: 201.25, barSpeed: 1.25 }],
  ['is slower with the catch in it', { barPos: 200, barSpeed: 1, inBar: true }, true, { barPos: 200.85 }],
])('the bar %s', (_case, state, isHolding, after) => {
  const game = calm(state);
  moveBar(game, isHolding);
  expect(game).toMatchObject(after);
});

it('keeps a smooth catch to its target until it is there, and lets it coast on', () => {
  const game = calm({ catchPos: 400, target: 300 });
  const always = () => 0;
  moveCatch(game, always);
  expect(game.target).toBe(300);
  // With draws of 0 the inertia is 10 + 100 - 15 = 95, and the speed takes on a fifth of the
  // wanted change.
  expect(game.catchSpeed).toBeCloseTo(-100 / 95 / 5);
  // Within 3 of the target the catch gives it up but keeps its speed, so it still moves from 302
  // to 300.
  Object.assign(game, { catchPos: 302, catchSpeed: -2 });
  moveCatch(game, always);
  expect(game).toMatchObject({ target: -1, catchPos: 300, catchSpeed: -2 });
});

it.each(TIER_ORDER)('keeps a %s catch on the track, wherever it darts', (tier) => {
  const { difficulty, motion } = TIER_BEHAVIOUR[tier];
  const game = createMinigame(difficulty, motion);
  const random = seededNumbers(3);
  const places = new Set<number>();
  for (let i = 0; i < 5000; i++) {
    moveCatch(game, random);
    places.add(Math.round(game.catchPos));
  }
  // The lowest place is the track's 568 less the catch's own 28. The count of places rules out a
  // catch that merely stands still.
  expect(Math.min(...places)).toBeGreaterThanOrEqual(0);
  expect(Math.max(...places)).toBeLessThanOrEqual(540);
  expect(places.size).toBeGreaterThan(100);
});
