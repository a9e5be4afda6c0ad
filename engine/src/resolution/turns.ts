const STEP_RECORDS = 200;
/** Linking these takes about as long as the callers of one turn need to send their next requests. */
const SHORT_STEP_RECORDS = 32;

/**
 * Shares the thread between requests and linking: in each turn of the event loop the requests that have arrived are
 * carried out first, then one step of the waiting work, a short one while requests keep coming. Two callbacks, so that
 * the answers leave in between.
 */
export class Turns {
  readonly #parts: { requests: () => boolean; step: (maxRecords: number) => void; isWaiting: () => boolean };
  #isScheduled = false;
  #isStopped = false;

  /** `requests` tells whether there were any. */
  constructor(parts: { requests: () => boolean; step: (maxRecords: number) => void; isWaiting: () => boolean }) {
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
      this.#parts.step(hadRequests ? SHORT_STEP_RECORDS : STEP_RECORDS);
      // A request that was answered may have brought the next one along by now.
      if (hadRequests || this.#parts.isWaiting()) this.wake();
    });
  }

  stop(): void {
    this.#isStopped = true;
  }
}
