// @vitest-environment jsdom
import { cleanup, render, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { createGame, type Game } from './game.ts';
import { usePlayerInput } from './use-player-input.ts';

// Unmounting takes the hook's listeners off the window; otherwise those of an earlier case would
// react to the next key press.
afterEach(cleanup);

// Each row gives the case, what differs from a new game, whether the key goes to a button, whether
// it is a repeat, and what should come of it.
it.each<[string, Partial<Game>, boolean, boolean, { plays: boolean; pressesButton: boolean }]>([
  ['plays', {}, false, false, { plays: true, pressesButton: false }],
  ['plays once while it is held', {}, false, true, { plays: false, pressesButton: false }],
  ['presses the close button that has the focus', {}, true, false, { plays: false, pressesButton: true }],
  [
    'leaves the card alone while the player taps on',
    { phase: 'caught', ticks: 29 },
    true,
    false,
    { plays: false, pressesButton: false },
  ],
  [
    'leaves the card alone while it is still held',
    { phase: 'caught', ticks: 90 },
    true,
    true,
    { plays: false, pressesButton: false },
  ],
  ['presses a button of the card', { phase: 'caught', ticks: 30 }, true, false, { plays: false, pressesButton: true }],
])('the space bar %s', (_case, state, isOnButton, repeat, { plays, pressesButton }) => {
  const game = { ...createGame(), ...state };
  const { input } = renderHook(() => usePlayerInput(game)).result.current;
  const button = render(<button type="button">Close</button>).getByRole('button');
  // It has to bubble to reach the listeners on the window, and be cancelable for preventDefault to
  // show.
  const event = new KeyboardEvent('keydown', { code: 'Space', repeat, bubbles: true, cancelable: true });
  // False once a listener has called preventDefault, so true means the browser may still press the
  // button.
  const reachesButton = (isOnButton ? button : document.body).dispatchEvent(event);
  expect(reachesButton).toBe(pressesButton);
  expect(input).toEqual({ pressed: plays, holding: plays });
  // Losing the window lets go of the space bar even though no keyup comes.
  window.dispatchEvent(new Event('blur'));
  expect(input.holding).toBe(false);
});
