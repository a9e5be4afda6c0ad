/** One long pause may be this process's own, which was too busy to hear its callers. */
const PAUSES = 5;
const PAUSE_MS = 25;
/** Longer than an import of all the records that there can be; callers wait a minute until theirs are linked. */
const PATIENCE_MS = 40_000;

/**
 * Tells when an import is over: nothing has happened for some short pauses in a row. Where records never stop coming,
 * nobody waits for that any longer, and each moment counts as one.
 */
export class Silence {
  readonly #onSilence: () => void;
  #timer: NodeJS.Timeout | undefined;
  #busySince = performance.now();

  constructor(onSilence: () => void) {
    this.#onSilence = onSilence;
  }

  /** Something has happened: the silence begins anew. */
  restart(): void {
    const isFirst = !this.#timer;
    this.stop();
    if (isFirst) this.#busySince = performance.now();
    this.#wait(PAUSES);
    if (performance.now() - this.#busySince > PATIENCE_MS) this.#onSilence();
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  #wait(pauses: number): void {
    this.#timer = setTimeout(() => {
      if (pauses > 1) return this.#wait(pauses - 1);
      this.#timer = undefined;
      this.#onSilence();
    }, PAUSE_MS);
  }
}
