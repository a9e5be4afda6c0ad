import { setImmediate as nextTurn } from 'node:timers/promises';

/** Reading goes on in the next turn of the event loop then: submissions, and callers who give up, come in between. */
const READING_MS = 10;

/** What takes long to read is read in order and in turns, and not at all for callers who have gone. */
export class ReadingQueue {
  readonly #waiting = new Map<number, () => void>();
  #isReading = false;
  #paused: PromiseWithResolvers<void> | null = null;

  /** `read` is called when its turn has come. */
  add(id: number, read: () => void): void {
    this.#waiting.set(id, read);
    if (this.#isReading) return;
    this.#isReading = true;
    void this.#readAll();
  }

  cancel(id: number): void {
    this.#waiting.delete(id);
  }

  pause(): void {
    this.#paused ??= Promise.withResolvers();
  }

  resume(): void {
    this.#paused?.resolve();
    this.#paused = null;
  }

  async #readAll(): Promise<void> {
    // The first one waits for the next turn, too: messages are handled in the same turn as long as more of them come, and
    // each answer may bring another request.
    let endsAt = 0;
    for (const [id, read] of this.#waiting) {
      if (this.#paused || performance.now() >= endsAt) {
        await this.#paused?.promise;
        await nextTurn();
        endsAt = performance.now() + READING_MS;
      }
      if (this.#waiting.delete(id)) read();
    }
    this.#isReading = false;
  }
}
