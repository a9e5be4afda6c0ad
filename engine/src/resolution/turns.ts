/** A whole step's work. */
export const STEP_RECORDS = 200;
const TURNS_WITHOUT_STEP = 50;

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
