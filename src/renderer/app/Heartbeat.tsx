import { useEffect } from 'react';
import { useMayLoop } from '../lib/use-may-loop.ts';

const BEAT_MS = 2400;

/**
 * What is alive moves while the document has `data-beat`, and rests as long again: motion without a pause would keep the
 * processor busy all day.
 */
export function Heartbeat() {
  const mayLoop = useMayLoop();
  useEffect(() => {
    if (!mayLoop) return;
    const { documentElement: root } = document;
    const timer = setInterval(() => root.toggleAttribute('data-beat'), BEAT_MS);
    return () => {
      clearInterval(timer);
      root.removeAttribute('data-beat');
    };
  }, [mayLoop]);
  return null;
}
