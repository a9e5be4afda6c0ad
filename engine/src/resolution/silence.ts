/** One long pause may be this process's own, which was too busy to hear its callers. */
const PAUSES = 5;
const MOST_PAUSES = 40;
const PAUSE_MS = 25;
/** Longer than most imports of all the records that there can be; callers wait a minute until theirs are linked. */
const PATIENCE_MS = 40_000;
/** Far longer than any work: the computer slept, and the callers with it. */
const SLEEP_MS = 5000;

/**
 * Tells when an import is over: nothing has happened for some short pauses in a row. Where records never stop coming,
 * nobody waits for that any longer, and each moment counts as one.
 */
export class Silence {
  readonly #onSilence: (isOver: boolean) => void;
  readonly #isAtRest: () => boolean;
  #timer: NodeJS.Timeout | undefined;
  #pauses = PAUSES;
  /** Undefined while all is done. */
  #busySince: number | undefined;
  #restartedAt = 0;

  constructor(parts: { onSilence: (isOver: boolean) => void; isAtRest: () => boolean }) {
    this.#onSilence = parts.onSilence;
    this.#isAtRest = parts.isAtRest;
  }

  /** Something has happened: the silence begins anew. */
  restart(): void {
    this.stop();
    this.#wait(this.#pauses);
    const now = performance.now();
    const sinceLastMs = now - this.#restartedAt;
    this.#restartedAt = now;
    this.#busySince ??= now;
    if (sinceLastMs > SLEEP_MS) this.#busySince = Math.min(this.#busySince + sinceLastMs, now);
    // Once records come without end, a moment without work isn't the end of them.
    if (now - this.#busySince > PATIENCE_MS) this.#onSilence(false);
    else if (this.#isAtRest()) this.end();
  }

  /** It was no end: the import goes on. On a busy machine, it may pause again and again. */
  wasInterrupted(): void {
    this.#pauses = Math.min(2 * this.#pauses, MOST_PAUSES);
    this.begin();
  }

  /** Something is left to do, whoever calls meanwhile. */
  begin(): void {
    if (this.#timer === undefined) this.restart();
  }

  /** All is done. */
  end(): void {
    this.#busySince = undefined;
    this.#pauses = PAUSES;
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  #wait(pauses: number): void {
    this.#timer = setTimeout(() => {
      if (pauses > 1) return this.#wait(pauses - 1);
      this.#timer = undefined;
      if (this.#isAtRest()) this.end();
      this.#onSilence(true);
    }, PAUSE_MS);
  }
}
