const RATE_WINDOW_MS = 10_000;

/** How fast work went in the last ten seconds. */
export class WorkRate {
  #steps: { at: number; count: number }[] = [];

  add(count: number, now: number): void {
    const last = this.#steps.at(-1);
    // A sum for each tenth of a second is fine enough, and bounded.
    if (last && now - last.at < 100) last.count += count;
    else this.#steps.push({ at: now, count });
    this.#forgetOld(now);
  }

  /** Minutes that the work would take at this rate; null when nothing was done lately. */
  minutesFor(waiting: number, now: number): number | null {
    this.#forgetOld(now);
    const first = this.#steps[0];
    if (!first) return null;
    const done = this.#steps.reduce((sum, { count }) => sum + count, 0);
    const minutes = Math.max(now - first.at, 100) / 60_000;
    return (waiting / done) * minutes;
  }

  #forgetOld(now: number): void {
    while (this.#steps[0] && now - this.#steps[0].at > RATE_WINDOW_MS) this.#steps.shift();
  }
}
