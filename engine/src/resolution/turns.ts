const STEP_RECORDS = 200;
/** While requests keep coming: linking these takes about as long as their callers need to send the next ones. */
const SHORT_STEP_RECORDS = 16;
/** So many may wait before a step comes between two turns with requests. */
const PATIENCE = 64;
/** After so many turns without requests, no more are expected soon. */
const QUIET_TURNS = 10;

/**
 * Shares the thread between requests and linking: in each turn of the event loop the requests that have arrived are
 * carried out, and a step of the waiting work fills the turns without any. Two callbacks, so that the answers leave in
 * between.
 */
export class Turns {
  readonly #parts: { requests: () => boolean; step: (maxRecords: number) => void; waiting: () => number };
  #isScheduled = false;
  #isStopped = false;
  #turnsWithoutRequests = 0;

  /** `requests` tells whether there were any. */
  constructor(parts: { requests: () => boolean; step: (maxRecords: number) => void; waiting: () => number }) {
    this.#parts = parts;
  }

  wake(): void {
    if (this.#isScheduled || this.#isStopped) return;
    this.#isScheduled = true;
    setImmediate(() => {
      if (!this.#isStopped) this.#turnsWithoutRequests = this.#parts.requests() ? 0 : this.#turnsWithoutRequests + 1;
    });
    setImmediate(() => {
      this.#isScheduled = false;
      if (this.#isStopped) return;
      const hadRequests = this.#turnsWithoutRequests === 0;
      if (!hadRequests || this.#parts.waiting() > PATIENCE) {
        this.#parts.step(this.#turnsWithoutRequests < QUIET_TURNS ? SHORT_STEP_RECORDS : STEP_RECORDS);
      }
      // A request that was answered may have brought the next one along by now.
      if (hadRequests || this.#parts.waiting() > 0) this.wake();
    });
  }

  stop(): void {
    this.#isStopped = true;
  }
}
