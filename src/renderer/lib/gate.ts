const GATE_MAX_HOLD_MS = 30_000;

/**
 * Lets at most `limit` tasks run at once. A task that takes longer than `maxHoldMs` gives its place up and goes on:
 * one call that is never answered must not block all later ones.
 */
export function createGate(limit: number, maxHoldMs = GATE_MAX_HOLD_MS): <T>(task: () => Promise<T>) => Promise<T> {
  let running = 0;
  const waiting: (() => void)[] = [];

  return async (task) => {
    while (running >= limit) await new Promise<void>((wake) => waiting.push(wake));
    running++;
    let isHeld = true;
    const release = () => {
      if (!isHeld) return;
      isHeld = false;
      running--;
      waiting.shift()?.();
    };
    const deadline = setTimeout(release, maxHoldMs);
    try {
      return await task();
    } finally {
      clearTimeout(deadline);
      release();
    }
  };
}
