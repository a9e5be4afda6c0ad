import { on, once } from 'node:events';
import { MessageChannel, type MessagePort, parentPort, Worker } from 'node:worker_threads';
import { SliceReader, WrittenValue, writeValue } from '../shared/wire/value-slices.ts';
import { log } from './logger.ts';

/** What a thread does for the others. */
export type ThreadCalls = { readonly [call: string]: (...args: never[]) => unknown };

type Answer<Calls extends ThreadCalls, Call extends keyof Calls> = Awaited<ReturnType<Calls[Call]>>;

interface ThreadRequest {
  call: string;
  args: unknown[];
  /** Takes the answer: a slice for each message that comes from there. */
  answers: MessagePort;
}

/** A slice of the answer as it crosses to the page; none behind the last. */
type AnswerPart = { slice: string | undefined } | { error: unknown };

/** What a thread asks back, in the middle of its work. */
interface ThreadQuestion {
  question: unknown;
  /** Takes a `QuestionAnswer`. */
  answers: MessagePort;
}

type QuestionAnswer = { value: unknown } | { error: unknown };

interface ThreadOptions {
  /** For the log. */
  name: string;
  /** What a caller reads when the thread ends in the middle of its work: so far only memory has ended one. */
  outOfMemory: string;
  /** After so long without a call the thread ends, and frees the memory of what it kept. */
  idleMs: number;
  /** Whether what it keeps is still needed. */
  isNeeded?: () => boolean;
  /** Takes what it tells without being asked. */
  onMessage?: (message: unknown) => void;
  /** Answers what it asks with `askMainProcess`. */
  onQuestion?: (question: unknown) => Promise<unknown>;
  onEnd?: () => void;
}

/** A thread that answers calls, for work that would hold up the main process. It starts with the first of them. */
export class CallThread<Calls extends ThreadCalls> {
  readonly #program: URL;
  readonly #options: ThreadOptions;
  #thread: Worker | undefined;
  #openCalls = 0;
  #ending: NodeJS.Timeout | undefined;

  constructor(program: URL, options: ThreadOptions) {
    this.#program = program;
    this.#options = options;
  }

  /** The same thread for whoever gives it more to do: its program has to know those calls. */
  knowing<More extends ThreadCalls>(): CallThread<More> {
    return this as unknown as CallThread<More>;
  }

  /**
   * The answer as the page gets it. A hundred thousand records would hold up this thread for longer than anybody should
   * wait for it, even if they only passed through.
   */
  async forPage<Call extends keyof Calls & string>(
    call: Call,
    ...args: Parameters<Calls[Call]>
  ): Promise<WrittenValue<Answer<Calls, Call>>> {
    const slices = this.#slicesOf(call, args);
    const first = await slices.next();
    return new WrittenValue(
      (async function* () {
        if (!first.done) yield first.value;
        yield* slices;
      })(),
    );
  }

  /** The answer for whoever works with it in this process. */
  async ask<Call extends keyof Calls & string>(
    call: Call,
    ...args: Parameters<Calls[Call]>
  ): Promise<Answer<Calls, Call>> {
    const reader = new SliceReader();
    for await (const slice of this.#slicesOf(call, args)) await reader.add(slice);
    return reader.value as Answer<Calls, Call>;
  }

  #running(): Worker {
    this.#endLater();
    if (this.#thread) return this.#thread;
    const { name, onMessage, onQuestion, onEnd } = this.#options;
    const thread = new Worker(this.#program);
    thread.on('error', (error) => log.error(`[${name}] stopped:`, error));
    thread.on('message', (message: ThreadQuestion | object) => {
      if (!('answers' in message)) return onMessage?.(message);
      const answer = (given: QuestionAnswer) => message.answers.postMessage(given);
      onQuestion?.(message.question).then(
        (value) => answer({ value }),
        (error) => answer({ error }),
      );
    });
    thread.on('exit', () => {
      // Another one may have taken its place already.
      if (this.#thread && this.#thread !== thread) return;
      this.#thread = undefined;
      onEnd?.();
    });
    thread.unref(); // last: a listener for its messages holds the process, too
    this.#thread = thread;
    return thread;
  }

  #endLater(): void {
    clearTimeout(this.#ending);
    this.#ending = setTimeout(() => {
      if (this.#openCalls > 0 || this.#options.isNeeded?.()) return this.#endLater();
      void this.#thread?.terminate();
      this.#thread = undefined;
    }, this.#options.idleMs).unref();
  }

  async *#slicesOf(call: string, args: unknown[]): AsyncGenerator<string, void> {
    const { port1, port2 } = new MessageChannel();
    const parts = on(port1, 'message', { close: ['close'] });
    const request: ThreadRequest = { call, args, answers: port2 };
    const asked = this.#running();
    asked.postMessage(request, [port2]);
    port1.postMessage('next');
    this.#openCalls++;
    try {
      for await (const [part] of parts as AsyncIterable<[AnswerPart]>) {
        if ('error' in part) throw part.error;
        if (part.slice === undefined) return;
        yield part.slice;
        port1.postMessage('next');
      }
      // The next call needs another thread.
      if (this.#thread === asked) this.#thread = undefined;
      throw new Error(this.#options.outOfMemory);
    } finally {
      this.#openCalls--;
      port1.close();
    }
  }
}

/** From the thread that this runs in. The main process says in `onQuestion` what it answers. */
export async function askMainProcess<Answer>(question: unknown): Promise<Answer> {
  const { port1, port2 } = new MessageChannel();
  const message: ThreadQuestion = { question, answers: port2 };
  parentPort!.postMessage(message, [port2]);
  try {
    const [answer] = (await once(port1, 'message')) as [QuestionAnswer];
    if ('error' in answer) throw answer.error;
    return answer.value as Answer;
  } finally {
    port1.close();
  }
}

/** Makes the thread that this runs in answer the others. */
export function answerCalls(calls: ThreadCalls): void {
  async function* written({ call, args }: ThreadRequest): AsyncGenerator<string, void> {
    const answer = await (calls[call] as (...args: unknown[]) => unknown)(...args);
    const text = writeValue(answer);
    if (typeof text === 'string') yield text;
    else yield* text;
  }

  parentPort!.on('message', (request: ThreadRequest) => {
    const { answers } = request;
    const slices = written(request);
    const send = (part: AnswerPart) => answers.postMessage(part);
    answers.on('message', () => {
      slices.next().then(
        ({ value }) => send({ slice: value ?? undefined }),
        (error) => send({ error }),
      );
    });
  });
}
