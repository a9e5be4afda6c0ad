/** One long pause may be this process's own, which was too busy to hear its callers. */
const PAUSES = 5;
const PAUSE_MS = 25;

/** Tells when an import is over: nothing has happened for some short pauses in a row. */
export class Silence {
  readonly #onSilence: () => void;
  #timer: NodeJS.Timeout | undefined;

  constructor(onSilence: () => void) {
    this.#onSilence = onSilence;
  }

  /** Something has happened: the silence begins anew. */
  restart(): void {
    this.stop();
    this.#wait(PAUSES);
  }

  stop(): void {
    clearTimeout(this.#timer);
  }

  #wait(pauses: number): void {
    this.#timer = setTimeout(() => (pauses > 1 ? this.#wait(pauses - 1) : this.#onSilence()), PAUSE_MS);
  }
}
