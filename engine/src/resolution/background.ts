const STEP_RECORDS = 200;
const STEP_MS = 25;
const TURNS_WITHOUT_STEP = 50;
const RATE_WINDOW_MS = 10_000;

/**
 * Shares the process between requests and linking: in each turn of the event loop the requests that have arrived are
 * carried out first, then one short step of the waiting work. Two callbacks, so that the answers leave in between.
 */
export class Turns {
  readonly #parts: { requests: () => boolean; step: () => void; waiting: () => number };
  #isScheduled = false;
  #isStopped = false;
  #turnsWithoutStep = 0;

  /** `requests` tells whether there were any. */
  constructor(parts: { requests: () => boolean; step: () => void; waiting: () => number }) {
    this.#parts = parts;
  }

  wake(): void {
    if (this.#isScheduled || this.#isStopped) return;
    this.#isScheduled = true;
    let hadRequests = false;
    setImmediate(() => {
      if (!this.#isStopped) hadRequests = this.#parts.requests();
    });
    setImmediate(() => {
      this.#isScheduled = false;
      if (this.#isStopped) return;
      // While requests keep coming, a whole step's work is gathered first: a commit for each few records costs as much as
      // linking them.
      const isGathering = hadRequests && this.#parts.waiting() < STEP_RECORDS;
      if (isGathering && this.#turnsWithoutStep < TURNS_WITHOUT_STEP) {
        this.#turnsWithoutStep++;
      } else {
        this.#turnsWithoutStep = 0;
        this.#parts.step();
      }
      if (hadRequests || this.#parts.waiting()) this.wake();
    });
  }

  stop(): void {
    this.#isStopped = true;
  }
}

/** Calls `linkNext` until it gives false or the step is long enough. Gives the number of records linked. */
export function linkingStep(linkNext: () => boolean): number {
  const end = performance.now() + STEP_MS;
  let count = 0;
  while (count < STEP_RECORDS && linkNext()) {
    count++;
    if (performance.now() >= end) break;
  }
  return count;
}

/** How fast work went in the last ten seconds. */
export class WorkRate {
  #steps: { at: number; count: number }[] = [];

  add(count: number, now: number): void {
    const last = this.#steps.at(-1);
    // A sum for each tenth of a second is fine enough, and bounded.
    if (last && now - last.at < 100) last.count += count;
    else this.#steps.push({ at: now, count });
    this.#forgetOld(now);
  }

  /** Minutes that the work would take at this rate; null when nothing was done lately. */
  minutesFor(waiting: number, now: number): number | null {
    this.#forgetOld(now);
    const first = this.#steps[0];
    if (!first) return null;
    const done = this.#steps.reduce((sum, { count }) => sum + count, 0);
    const minutes = Math.max(now - first.at, 100) / 60_000;
    return (waiting / done) * minutes;
  }

  #forgetOld(now: number): void {
    while (this.#steps[0] && now - this.#steps[0].at > RATE_WINDOW_MS) this.#steps.shift();
  }
}
