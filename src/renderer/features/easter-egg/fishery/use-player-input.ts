import { useEffect, useRef } from 'react';
import type { Game, Input } from './game.ts';

export const isSpace = ({ code, key }: Pick<KeyboardEvent, 'code' | 'key'>): boolean => code === 'Space' || key === ' ';

/** Half a second: whoever taps the space bar to reel in taps on for a moment when the card comes up. */
const STILL_TAPPING_TICKS = 30;

/** The space bar and the pointer are one button, which is let go anywhere. */
export function usePlayerInput(game: Readonly<Game>): { input: Input; press: () => void } {
  const { current: input } = useRef<Input>({ pressed: false, holding: false });
  const { current: press } = useRef(() => {
    input.pressed = true;
    input.holding = true;
  });
  useEffect(() => {
    const release = () => {
      input.holding = false;
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isSpace(event)) return;
      const isOnButton = event.target instanceof HTMLButtonElement;
      const isStillPlaying = event.repeat || (game.phase === 'caught' && game.ticks < STILL_TAPPING_TICKS);
      // The button that gets the focus with the card must not be pressed by what was meant for the game.
      if (!isOnButton || isStillPlaying) event.preventDefault();
      if (!isOnButton && !event.repeat) press();
    };
    const onKeyUp = (event: KeyboardEvent) => {
      if (isSpace(event)) release();
    };
    window.addEventListener('keydown', onKeyDown);
    window.addEventListener('keyup', onKeyUp);
    window.addEventListener('pointerup', release);
    window.addEventListener('pointercancel', release);
    window.addEventListener('blur', release);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('keyup', onKeyUp);
      window.removeEventListener('pointerup', release);
      window.removeEventListener('pointercancel', release);
      window.removeEventListener('blur', release);
    };
  }, [game, input, press]);
  return { input, press };
}
