import type { EventEmitter } from 'node:events';

/** A client that is there opens its stream of events again within seconds. */
const GONE_MS = 30_000;
/** One that has no stream is heard only when it calls: it may be thinking, but not for ever. */
const SILENT_MS = 10 * 60_000;

/**
 * Whether the agent of a session is still there. One that is killed says nothing: its search of hours would keep everybody
 * else from searching, and nobody would hear the answer.
 */
export class Presence {
  #calls = new AbortController();
  #connections = 0;
  #absence: NodeJS.Timeout | undefined;
  #hasStream = false;
  #isGivenUp = false;
  readonly #onGivenUp: () => void;

  constructor(onGivenUp = () => {}) {
    this.#onGivenUp = onGivenUp;
  }

  /** For a call that begins now: aborted once nobody would hear its answer. */
  get signal(): AbortSignal {
    return this.#calls.signal;
  }

  /** Until it is heard again. */
  get isGivenUp(): boolean {
    return this.#isGivenUp;
  }

  /** Counts a response until its connection is done. */
  follow(response: Pick<EventEmitter, 'once'>, { isStream = false } = {}): void {
    clearTimeout(this.#absence);
    this.#isGivenUp = false;
    this.#hasStream ||= isStream;
    this.#connections++;
    response.once('close', () => {
      if (--this.#connections > 0) return;
      this.#absence = setTimeout(() => this.#miss(), GONE_MS).unref();
    });
  }

  #miss(): void {
    this.#calls.abort();
    this.#calls = new AbortController();
    if (this.#hasStream) this.giveUp();
    else this.#absence = setTimeout(() => this.giveUp(), SILENT_MS).unref();
  }

  /** Its session has ended, or its connection long ago. */
  giveUp(): void {
    this.#isGivenUp = true;
    this.#onGivenUp();
  }
}
