import type { EventEmitter } from 'node:events';

/** A client that is there opens its stream of events again within seconds. */
const GONE_MS = 30_000;

/**
 * Whether the agent of a session is still there. One that is killed says nothing: its search of hours would keep everybody
 * else from searching, and nobody would hear the answer.
 */
export class Presence {
  #calls = new AbortController();
  #connections = 0;
  #absence: NodeJS.Timeout | undefined;

  /** For a call that begins now: aborted once the agent has gone. */
  get signal(): AbortSignal {
    return this.#calls.signal;
  }

  /** Counts a response until its connection is done. */
  follow(response: Pick<EventEmitter, 'once'>): void {
    clearTimeout(this.#absence);
    this.#connections++;
    response.once('close', () => {
      if (--this.#connections > 0) return;
      this.#absence = setTimeout(() => {
        this.#calls.abort();
        this.#calls = new AbortController();
      }, GONE_MS).unref();
    });
  }
}
