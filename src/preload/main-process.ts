import {
  type MainMessageKind,
  type PageMessage,
  type PagePort,
  PageText,
  type Question,
  SHELL_CHANNEL,
  VALUE_PATH,
} from '../shared/wire/messages.ts';
import { Sequence } from '../shared/wire/sequence.ts';
import { readValue, SliceReader, writeValue } from '../shared/wire/value-slices.ts';

declare global {
  interface Window {
    /** Put there by the main process before any script runs. */
    vandrelPost?: (text: string) => void;
    readonly vandrelPort?: PagePort;
  }
}

/** Slices of a long value that are on their way at the same time. */
const SLICES_AHEAD = 8;

interface Call {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** The page's line to the main process: calls and their answers, one-way messages, events. */
export class MainProcess {
  readonly #post: (text: string) => void;
  // The page's own code may replace the global one.
  readonly #fetch = window.fetch.bind(window);
  readonly #calls = new Map<number, Call>();
  readonly #listeners = new Map<string, Set<{ listener: (payload: unknown) => void }>>();
  readonly #outgoing = new Sequence();
  readonly #events = new Sequence();
  readonly #unheard = new Map<string, unknown[]>();
  readonly #questions = new Map<string, (payload: never) => unknown>();
  readonly #files = new Map<number, File[]>();
  #lastCall = 0;
  #lastFileRequest = 0;

  /** The page has one line; it is taken before the page's own code could reach for it. */
  constructor() {
    if (!window.vandrelPost) throw new Error('This page was not opened by the workbench.');
    this.#post = window.vandrelPost;
    delete window.vandrelPost;
    const port: PagePort = {
      receive: (kind, target, text) => this.#arrived(kind, target, () => readValue(text)),
      collect: (kind, target, valueId) => this.#arrived(kind, target, () => this.#collect(valueId)),
      file: (request, index) => this.#files.get(request)?.[index],
    };
    Object.defineProperty(window, 'vandrelPort', { value: Object.freeze(port) });
  }

  call(channel: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const call = ++this.#lastCall;
      this.#calls.set(call, { resolve, reject });
      this.#send({ call, channel, args }, (error) => {
        this.#calls.delete(call);
        reject(error);
      });
    });
  }

  send(channel: string, payload: unknown): void {
    this.#send({ channel, payload }, reportError);
  }

  on(event: string, listener: (payload: unknown) => void): () => void {
    const subscription = { listener };
    const subscriptions = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, subscriptions);
    subscriptions.add(subscription);
    for (const payload of this.#unheard.get(event)?.splice(0) ?? []) listener(payload);
    return () => void subscriptions.delete(subscription);
  }

  /** Keeps what comes under this name while nobody listens, as while the page begins; other events are missed then. */
  keepUnheard(event: string): void {
    this.#unheard.set(event, []);
  }

  /** Answers what the main process asks under this name. */
  answer<P>(name: string, answer: (payload: P) => unknown): void {
    this.#questions.set(name, answer);
  }

  /** The full paths of files that the user has dropped or chosen; empty for one that a script has made. */
  async filePaths(files: File[]): Promise<string[]> {
    const request = ++this.#lastFileRequest;
    this.#files.set(request, files);
    try {
      return (await this.call(`${SHELL_CHANNEL}file-paths`, [request, files.length])) as string[];
    } finally {
      this.#files.delete(request);
    }
  }

  #send(message: PageMessage, onFailure: (error: Error) => void): void {
    this.#outgoing.run(() => {
      try {
        const written = writeValue(message);
        if (typeof written === 'string') this.#post(PageText.complete + written);
        else return this.#sendSlices(written).catch(onFailure);
      } catch (error) {
        onFailure(error as Error);
      }
    });
  }

  async #sendSlices(slices: AsyncGenerator<string>): Promise<void> {
    try {
      for await (const slice of slices) this.#post(PageText.slice + slice);
    } catch (error) {
      this.#post(PageText.dropped);
      throw error;
    }
    this.#post(PageText.complete);
  }

  #arrived(kind: MainMessageKind, target: number | string, read: () => unknown): void {
    if (kind === 'event') {
      this.#events.run(() => {
        const payload = read();
        if (!(payload instanceof Promise)) return this.#dispatch(target as string, payload);
        return payload.then((value) => this.#dispatch(target as string, value), reportError);
      });
      return;
    }
    if (kind === 'question') {
      void this.#answerQuestion(target as number, read());
      return;
    }
    const call = this.#calls.get(target as number);
    this.#calls.delete(target as number);
    if (kind === 'failure') void this.#reject(call, read);
    else call?.resolve(read());
  }

  /** A busy main process may send even a short message in slices. */
  async #reject(call: Call | undefined, read: () => unknown): Promise<void> {
    try {
      call?.reject(new Error((await read()) as string));
    } catch (error) {
      call?.reject(error as Error);
    }
  }

  async #answerQuestion(answer: number, asked: unknown): Promise<void> {
    try {
      const { name, payload } = (await asked) as Question;
      const value = await this.#questions.get(name)?.(payload as never);
      this.#send({ answer, value }, reportError);
    } catch (error) {
      this.#send({ answer, failure: error instanceof Error ? error.message : String(error) }, reportError);
    }
  }

  #dispatch(event: string, payload: unknown): void {
    const listeners = [...(this.#listeners.get(event) ?? [])];
    if (listeners.length === 0) this.#unheard.get(event)?.push(payload);
    for (const { listener } of listeners) {
      try {
        listener(payload);
      } catch (error) {
        reportError(error);
      }
    }
  }

  async #collect(valueId: number): Promise<unknown> {
    const reader = new SliceReader();
    let next = 0;
    const request = () => this.#fetch(`${VALUE_PATH}${valueId}/${next++}`);
    const ahead = Array.from({ length: SLICES_AHEAD }, request);
    for (;;) {
      const response = await ahead.shift()!;
      if (response.status === 204) return reader.value;
      if (!response.ok) throw new Error(await response.text());
      ahead.push(request());
      await reader.add(await response.text());
    }
  }
}
