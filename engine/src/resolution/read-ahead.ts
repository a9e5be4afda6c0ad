import { type MessagePort, receiveMessageOnPort } from 'node:worker_threads';
import type { RuleBook } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';

/** A thread that is further behind would only read what has been passed, and its lists would pile up. */
const MOST_UNREAD = 4000;

/**
 * The values of records. Reading them takes a tenth of what linking does, so a thread of its own reads those that are
 * announced, and the others are read when they are asked for.
 */
export class ReadAhead {
  readonly #rules: RuleBook;
  #thread: MessagePort | undefined;
  /** What is announced, in the order in which it will be asked for, with its values as far as they have come. */
  readonly #announced = new Map<string, string | undefined>();
  /** What the thread hasn't answered yet. */
  readonly #sent: (readonly string[])[] = [];

  constructor(rules: RuleBook, thread?: MessagePort) {
    this.#rules = rules;
    this.#thread = thread;
    thread?.once('close', () => {
      this.#thread = undefined;
      this.#announced.clear();
    });
  }

  /** `contents` will be asked for soon, but not at once, and in this order. */
  announce(contents: readonly string[]): void {
    if (!this.#thread || contents.length === 0) return;
    this.#receive(this.#thread);
    if (this.#sent.reduce((count, { length }) => count + length, 0) > MOST_UNREAD) return;
    for (const content of contents) this.#announced.set(content, undefined);
    this.#sent.push(contents);
    this.#thread.postMessage(contents);
  }

  valuesOf(content: string): Values {
    const text = this.#take(content);
    return text === undefined ? this.#rules.values(JSON.parse(content)) : this.#rules.valuesIn(text);
  }

  #take(content: string): string | undefined {
    if (!this.#thread || !this.#announced.has(content)) return undefined;
    if (this.#announced.get(content) === undefined) this.#receive(this.#thread);
    const text = this.#announced.get(content);
    // Those before it have gone in the meantime, or have a new version.
    for (const passed of this.#announced.keys()) {
      this.#announced.delete(passed);
      if (passed === content) break;
    }
    return text;
  }

  #receive(thread: MessagePort): void {
    for (;;) {
      const received = receiveMessageOnPort(thread) as { message: string[] } | undefined;
      if (!received) return;
      const contents = this.#sent.shift()!;
      for (const [at, text] of received.message.entries()) {
        const content = contents[at]!;
        if (this.#announced.has(content)) this.#announced.set(content, text);
      }
    }
  }
}
