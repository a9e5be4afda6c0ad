import { monitorEventLoopDelay } from 'node:perf_hooks';

export async function duration(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The longest time for which the process answered nobody meanwhile. */
export async function longestBlock(work: () => Promise<unknown>): Promise<number> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  await work();
  delay.disable();
  return delay.max / 1e6;
}

declare global {
  interface Window {
    /** Gives what ends the watch and tells the longest time for which the page answered nobody meanwhile. */
    watchAnswers: () => () => number;
  }
}

/** To be run in a page. */
export function addWatchAnswers(): void {
  window.watchAnswers = () => {
    let longestMs = 0;
    let last = performance.now();
    const beat = setInterval(() => {
      const now = performance.now();
      longestMs = Math.max(longestMs, now - last);
      last = now;
    }, 5);
    return () => {
      clearInterval(beat);
      return longestMs;
    };
  };
}
