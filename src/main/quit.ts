import { log } from './logger.ts';

type Step = () => Promise<unknown> | unknown;

const steps: { name: string; run: Step }[] = [];
let teardown: Promise<void> | undefined;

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
