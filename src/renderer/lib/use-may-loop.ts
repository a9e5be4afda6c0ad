import { useSyncExternalStore } from 'react';
import { reducedMotion } from './motion.ts';

function follow(onChange: () => void): () => void {
  const motion = reducedMotion();
  document.addEventListener('visibilitychange', onChange);
  motion.addEventListener('change', onChange);
  return () => {
    document.removeEventListener('visibilitychange', onChange);
    motion.removeEventListener('change', onChange);
  };
}

/** Whether endless motion may go on: somebody sees the window, and doesn't mind. */
export function useMayLoop(): boolean {
  return useSyncExternalStore(follow, () => !document.hidden && !reducedMotion().matches);
}
