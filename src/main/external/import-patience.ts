import { pause } from '../../shared/pause.ts';
import { parseRetryAfter } from '../internet/retries.ts';
import { SaasApiError } from '../saas/graphql-post.ts';
import { isThrottled } from './busy-instance.ts';
import { ClientCredentialsError } from './client-credentials.ts';

const FIRST_WAIT_MS = 500;
const LONGEST_WAIT_MS = 8_000;
/** A shorter wait is nothing to tell of. */
const TOLD_AFTER_MS = 2_000;

/** No answer, or one of a gateway that finds nobody behind it. A long import needs new tokens, too. */
const isGone = (error: unknown) =>
  (error instanceof SaasApiError || error instanceof ClientCredentialsError) &&
  ([0, 502, 503, 504].includes(error.status) || isClosing(error));

/** Our own engine says so to whoever still waits when it is restarted, as it would refuse a record. */
const isClosing = ({ message }: Error) => message.startsWith('the engine is closing');

/**
 * Lets the records of one import wait together for an instance that is silent or wants to be asked less often, and send
 * themselves again when it is back.
 */
export class ImportPatience {
  readonly #limitMs: number;
  readonly #signal: AbortSignal;
  readonly #onWait: () => void;
  #answeredAt = performance.now();
  #resumesAt = 0;
  #waitMs = FIRST_WAIT_MS;

  constructor(limitMs: number, { signal, onWait }: { signal: AbortSignal; onWait: () => void }) {
    this.#limitMs = limitMs;
    this.#signal = signal;
    this.#onWait = onWait;
  }

  /** Whether the instance has taken or refused nothing for as long as an import waits. */
  get isOver(): boolean {
    return this.#isTooLongSince(this.#answeredAt);
  }

  async ask<T>(send: () => Promise<T>): Promise<T> {
    const begun = performance.now();
    for (let failure: unknown; ; ) {
      await pause(Math.max(0, this.#resumesAt - performance.now()), this.#signal);
      if (failure && this.#signal.aborted) throw failure;
      const sent = performance.now();
      try {
        const answer = await send();
        this.#noteAnswer();
        return answer;
      } catch (error) {
        if (!isGone(error) && !isThrottled(error)) {
          this.#noteAnswer();
          throw error;
        }
        // One that alone gets no answer may not hold up the others for ever.
        const isAlone = isGone(error) && this.#answeredAt > sent && this.#isTooLongSince(begun);
        if (this.isOver || isAlone) throw error;
        this.#wait(error);
        failure = error;
      }
    }
  }

  #isTooLongSince(time: number): boolean {
    return performance.now() - time >= this.#limitMs;
  }

  #noteAnswer(): void {
    this.#answeredAt = performance.now();
    this.#waitMs = FIRST_WAIT_MS;
  }

  /** Those that were sent together fail together: that makes it one wait. */
  #wait(error: unknown): void {
    const now = performance.now();
    const wantedMs = error instanceof SaasApiError ? parseRetryAfter(error.retryAfter, Date.now()) : undefined;
    if (wantedMs === undefined && now < this.#resumesAt) return;
    // However long it was told to wait, it tries once more before it gives up.
    const leftMs = Math.max(0, this.#answeredAt + this.#limitMs - now);
    this.#resumesAt = Math.max(this.#resumesAt, now + Math.min(wantedMs ?? this.#waitMs, leftMs));
    if (this.#resumesAt - this.#answeredAt > TOLD_AFTER_MS) this.#onWait();
    if (wantedMs === undefined) this.#waitMs = Math.min(2 * this.#waitMs, LONGEST_WAIT_MS);
  }
}
