/**
 * Passes on the first call, and then one in each interval: enough for progress that people watch. Whoever has a last
 * word to say says it without this.
 */
export function thinned<Args extends unknown[]>(intervalMs: number, call: (...args: Args) => void) {
  let nextAt = 0;
  return (...args: Args): void => {
    const now = performance.now();
    if (now < nextAt) return;
    nextAt = now + intervalMs;
    call(...args);
  };
}
