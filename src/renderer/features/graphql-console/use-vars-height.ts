import { useEffect, useState } from 'react';
import { GQL_VARS_HEIGHT_MAX, GQL_VARS_HEIGHT_MIN } from '../../../shared/ipc-contracts/console.ts';
import type { VerticalDrag } from '../../components/VerticalGrip.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';

const FIRST_HEIGHT = 30;
/** One press of an arrow key, in percent. */
const STEP = 5;

const clamped = (height: number) => Math.min(Math.max(height, GQL_VARS_HEIGHT_MIN), GQL_VARS_HEIGHT_MAX);

/** A failure leaves the height as it is shown. */
const store = (height: number) =>
  void vandrelBridge()
    .gqlConsole.setVarsHeight(height)
    .catch(() => {});

/** The height of the variables in percent of the editors' height, which outlives the page. */
export function useVarsHeight(stackHeight: () => number) {
  const [height, setHeight] = useState(FIRST_HEIGHT);
  useEffect(() => {
    let isWanted = true;
    vandrelBridge()
      .gqlConsole.getVarsHeight()
      .then(
        (stored) => isWanted && setHeight(stored),
        () => {},
      );
    return () => {
      isWanted = false;
    };
  }, []);

  const startDrag = (): VerticalDrag | undefined => {
    const room = stackHeight();
    if (room <= 0) return;
    let dragged = height;
    return {
      move: (distance) => {
        dragged = clamped(height - (distance / room) * 100);
        setHeight(dragged);
      },
      end: () => store(dragged),
    };
  };
  const onStep = (direction: 'up' | 'down') => {
    const next = clamped(height + (direction === 'up' ? STEP : -STEP));
    setHeight(next);
    store(next);
  };
  return { height, startDrag, onStep };
}
