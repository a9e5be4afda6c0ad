import { setTimeout as sleep } from 'node:timers/promises';
import { log } from './logger.ts';

type Step = () => Promise<unknown> | unknown;

const steps: { name: string; run: Step }[] = [];
let teardown: Promise<void> | undefined;

/** A folder on a network that is gone may never answer. */
const MAX_WAIT_MS = 30_000;
const unfinished = new Set<Promise<unknown>>();

/** Makes a task one that the end of the program waits for: cut off in its middle it would leave data lost or behind. */
export function finishedBeforeQuit<Args extends unknown[], T>(
  task: (...args: Args) => Promise<T>,
): (...args: Args) => Promise<T> {
  return async (...args) => {
    const running = task(...args);
    unfinished.add(running);
    try {
      return await running;
    } finally {
      unfinished.delete(running);
    }
  };
}

export async function finishTasks(): Promise<void> {
  await Promise.race([Promise.allSettled(unfinished), sleep(MAX_WAIT_MS)]);
}

/** What has to end before the program does, in the order in which it was added. */
export function beforeQuit(name: string, run: Step): void {
  steps.push({ name, run });
}

/** Ends the program once, however often it is asked to. A step that fails doesn't keep the others from their turn. */
export function quit(): Promise<void> {
  teardown ??= (async () => {
    for (const { name, run } of steps) {
      try {
        await run();
      } catch (error) {
        log.error(`[quit] ${name} failed`, error);
      }
    }
    process.exit(0);
  })();
  return teardown;
}

export const isQuitting = (): boolean => teardown !== undefined;
