/** Does one thing after the other, in the order asked for: at once where nothing is under way. */
export class Sequence {
  readonly #waiting: (() => void | Promise<void>)[] = [];
  #isBusy = false;

  /** A task deals with its own failures. */
  run(task: () => void | Promise<void>): void {
    this.#waiting.push(task);
    if (!this.#isBusy) this.#work();
  }

  #work(): void {
    this.#isBusy = true;
    for (let task = this.#waiting.shift(); task; task = this.#waiting.shift()) {
      const unfinished = task();
      if (unfinished) {
        unfinished.then(() => this.#work());
        return;
      }
    }
    this.#isBusy = false;
  }
}
