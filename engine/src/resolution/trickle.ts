/** As many as somebody enters, or another program sends one by one; an import brings thousands. */
const PER_SECOND = 40;
const AT_ONCE = 10;

/** Tells records that come now and then from those of an import. */
export class Trickle {
  #expected = AT_ONCE;
  #lastAt = 0;

  /** Whether `count` more are no more than come now and then. */
  isOnly(count: number, now: number): boolean {
    this.#expected = Math.min(AT_ONCE, this.#expected + ((now - this.#lastAt) * PER_SECOND) / 1000);
    this.#lastAt = now;
    this.#expected = Math.max(0, this.#expected - count);
    return this.#expected > 0;
  }
}
