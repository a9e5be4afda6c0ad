/** One of so many waiting records is linked in each turn, whoever calls: the more wait, the longer do the callers. */
const PATIENCE = 500;
/** After so long without a step, a whole one follows: callers may fill every turn with their requests. */
const MAX_PAUSE_MS = 100;

interface Parts {
  /** Tells whether there were any. */
  requests: () => boolean;
  /** Links until somebody calls, but at least so many records. */
  step: (minRecords: number) => void;
  waiting: () => number;
}

/**
 * Shares the thread between requests and linking: in each turn of the event loop the requests that have arrived are
 * carried out, and a step of the waiting work fills the turns without any. Two callbacks, so that the answers leave in
 * between.
 */
export class Turns {
  readonly #parts: Parts;
  #isScheduled = false;
  #isStopped = false;
  /** Since when there has been work, but no step. */
  #pausedSince: number | null = null;

  constructor(parts: Parts) {
    this.#parts = parts;
  }

  wake(): void {
    if (this.#isScheduled || this.#isStopped) return;
    this.#isScheduled = true;
    this.#pausedSince ??= performance.now();
    let hadRequests = false;
    setImmediate(() => {
      if (!this.#isStopped) hadRequests = this.#parts.requests();
    });
    setImmediate(() => {
      this.#isScheduled = false;
      if (this.#isStopped) return;
      const isOverdue = performance.now() - this.#pausedSince! > MAX_PAUSE_MS;
      const due = isOverdue ? Number.POSITIVE_INFINITY : this.#parts.waiting() / PATIENCE;
      if (!hadRequests || due > 1) {
        this.#pausedSince = null;
        this.#parts.step(due);
      }
      // A request that was answered may have brought the next one along by now.
      if (hadRequests || this.#parts.waiting() > 0) this.wake();
    });
  }

  stop(): void {
    this.#isStopped = true;
  }
}
