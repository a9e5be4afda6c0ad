/**
 * Runs a task for all who ask for it: at most one run is under way and one waiting, which serves everybody who asks
 * before it starts. Between two runs lies a rest, so that a task that is always wanted leaves time for others.
 */
export function sharedRun<T>(task: () => Promise<T>, restMs = 0) {
  let last: Promise<unknown> = Promise.resolve();
  let waiting: Promise<T> | undefined;
  return {
    /** Settles with the run that serves this call. */
    ask(): Promise<T> {
      if (!waiting) {
        waiting = last.then(() => {
          waiting = undefined;
          return task();
        });
        last = waiting.catch(() => {}).then(() => new Promise((rested) => setTimeout(rested, restMs)));
      }
      return waiting;
    },
    /** When all that was asked for has been done. */
    idle: () => last,
  };
}

/** When to try again what failed, for instance because the disk was full. */
export const TRY_AGAIN_MS = 10_000;

/** Runs a task once for all who ask for it within a time, which begins with the first of them. */
export function gathered(withinMs: number, task: () => void) {
  let timer: NodeJS.Timeout | undefined;
  return {
    ask(afterMs = withinMs): void {
      timer ??= setTimeout(() => {
        timer = undefined;
        task();
      }, afterMs);
    },
    cancel(): void {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}
