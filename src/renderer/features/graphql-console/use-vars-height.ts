/*
 * Keeps the height of the variables editor, changed by dragging or by arrow keys. A height chosen
 * on this page wins over the stored one, so the view needn't wait for storage; a drag is stored
 * only at its end, a key press at once.
 */
import { useState } from 'react';
import { clamp } from '../../../shared/clamp.ts';
import { GQL_VARS_HEIGHT_MAX, GQL_VARS_HEIGHT_MIN } from '../../../shared/ipc-contracts/console.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useStoredValue } from '../../lib/use-stored-value.ts';
import type { VerticalDrag } from '../../lib/use-vertical-drag.ts';

const FIRST_HEIGHT = 30;
/** One press of an arrow key, in percent. */
const STEP = 5;

const clamped = (height: number) => clamp(height, GQL_VARS_HEIGHT_MIN, GQL_VARS_HEIGHT_MAX);

const store = {
  read: () => vandrelBridge().gqlConsole.getVarsHeight(),
  write: (height: number) => vandrelBridge().gqlConsole.setVarsHeight(height),
};

/** The height of the variables in percent of the editors' height, which outlives the page. */
export function useVarsHeight(stackHeight: () => number) {
  const [stored = FIRST_HEIGHT, keep] = useStoredValue(['console-variables-height'], store);
  const [chosen, setChosen] = useState<number>();
  const height = chosen ?? stored;

  const startDrag = (): VerticalDrag | undefined => {
    const room = stackHeight();
    // Without a measured height there is nothing to divide by, so no drag begins.
    if (room <= 0) return;
    let dragged = height;
    return {
      move: (distance) => {
        // Reckoned from the height at the start of the drag: at 30 percent, a distance of 40 in a
        // room of 400 gives 20, before the limits apply.
        dragged = clamped(height - (distance / room) * 100);
        setChosen(dragged);
      },
      end: () => keep(dragged),
    };
  };
  const onStep = (direction: 'up' | 'down') => {
    const next = clamped(height + (direction === 'up' ? STEP : -STEP));
    setChosen(next);
    keep(next);
  };
  return { height, startDrag, onStep };
}
