const MAX_BYTES = 64 * 1024 * 1024;
const PATIENCE_MS = 10_000;

interface Answer {
  bytes: number;
  sentAt: number;
  hangUp: () => void;
}

/**
 * What callers have been sent and not read yet. Nothing large is read from the engine while that is much: a caller who
 * never reads would fill the memory.
 */
export class UntakenAnswers {
  readonly #answers = new Set<Answer>();
  #bytes = 0;
  #waiting: (() => void)[] = [];
  #timer: NodeJS.Timeout | undefined;

  /** Gives what is to be called when the answer has been taken, or its caller has gone. */
  add(bytes: number, hangUp: () => void): () => void {
    const answer = { bytes, sentAt: performance.now(), hangUp };
    this.#answers.add(answer);
    this.#bytes += bytes;
    return () => {
      if (!this.#answers.delete(answer)) return;
      this.#bytes -= bytes;
      this.#goOn();
    };
  }

  /** Calls back as soon as there are few. Callers who take too long until then are hung up on. */
  whenFew(goOn: () => void): void {
    this.#waiting.push(goOn);
    this.#goOn();
  }

  #goOn(): void {
    if (this.#bytes <= MAX_BYTES) {
      clearInterval(this.#timer);
      this.#timer = undefined;
      for (const goOn of this.#waiting.splice(0)) goOn();
    } else if (this.#waiting.length > 0) {
      this.#timer ??= setInterval(() => this.#hangUpOnIdle(), PATIENCE_MS / 10);
    }
  }

  #hangUpOnIdle(): void {
    const latest = performance.now() - PATIENCE_MS;
    for (const { sentAt, hangUp } of this.#answers) if (sentAt < latest) hangUp();
  }
}
