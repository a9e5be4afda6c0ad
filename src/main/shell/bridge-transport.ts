import { messageOf } from '../../shared/error-message.ts';
import { Turns } from '../../shared/turns.ts';
import {
  type CallMessage,
  type MainMessageKind,
  type PageMessage,
  PageText,
  type Question,
  VALUE_PATH,
} from '../../shared/wire/messages.ts';
import { Sequence } from '../../shared/wire/sequence.ts';
import { readValue, SliceReader, writeValue } from '../../shared/wire/value-slices.ts';
import { type DevToolsSession, DisconnectedError } from './devtools-connection.ts';
import type { ServedResource } from './page-serving.ts';

export interface BridgeHandlers {
  /** Answers a call of the page; what it throws rejects the call. */
  handle(channel: string, args: unknown[]): Promise<unknown>;
  /** Takes what the page sends without waiting for an answer. */
  receive(channel: string, payload: unknown): void;
  /** What the user is told of an error; its message when left out. */
  explain?: (error: unknown) => string;
}

export interface BridgeOptions extends BridgeHandlers {
  origin: string;
  /** The main frame of the window: no other is heard. */
  frameId: string;
  preload: string;
  isDevelopment: boolean;
  log(message: string): void;
  /** The page was reloaded or has crashed: whatever its scripts were about will not go on. */
  onPageLeft(): void;
}

/** The page asks for several at once. To pass on all of them would hold up the answers to other calls. */
async function* oneATurn(slices: AsyncGenerator<string, void>): AsyncGenerator<string, void> {
  const turns = new Turns();
  for await (const slice of slices) {
    yield slice;
    await turns.next();
  }
}

/** The slices of one long value, written as the page asks for them. */
class LongValue {
  readonly #slices: AsyncGenerator<string, void>;
  readonly #asked: Promise<IteratorResult<string, void>>[] = [];

  constructor(slices: AsyncGenerator<string, void>) {
    this.#slices = oneATurn(slices);
  }

  async slice(number: number): Promise<string | undefined> {
    while (this.#asked.length <= number) this.#asked.push(this.#slices.next());
    const { value } = await this.#asked[number]!;
    delete this.#asked[number];
    return value ?? undefined;
  }
}

/** One loaded page, from its first script until it is reloaded or gone. */
class PageLine {
  readonly contextId: number;
  readonly #page: DevToolsSession;
  readonly #options: BridgeOptions;
  readonly #longValues = new Map<number, LongValue>();
  readonly #incoming = new Sequence();
  readonly #questions = new Map<number, PromiseWithResolvers<unknown>>();
  #begun: SliceReader | undefined;
  #lastValueId = 0;
  #lastQuestion = 0;

  constructor(contextId: number, page: DevToolsSession, options: BridgeOptions) {
    this.contextId = contextId;
    this.#page = page;
    this.#options = options;
  }

  /** Throws for a value that can't cross. */
  tell(kind: MainMessageKind, target: number | string, value: unknown): void {
    const written = writeValue(value);
    if (typeof written === 'string') {
      this.#run('receive', kind, target, written);
    } else {
      const valueId = ++this.#lastValueId;
      this.#longValues.set(valueId, new LongValue(written));
      this.#run('collect', kind, target, valueId);
    }
  }

  #run(method: 'receive' | 'collect', ...args: (string | number)[]): void {
    const expression = `vandrelPort.${method}(${args.map((arg) => JSON.stringify(arg)).join()})`;
    // A page that has left needs no message any more.
    this.#page.send('Runtime.evaluate', { expression, contextId: this.contextId, silent: true }).catch(() => {});
  }

  ask(name: string, payload: unknown): Promise<unknown> {
    const question = ++this.#lastQuestion;
    const answer = Promise.withResolvers<unknown>();
    this.#questions.set(question, answer);
    this.tell('question', question, { name, payload } satisfies Question);
    return answer.promise;
  }

  /** The page is gone, and with it whatever it would have answered. */
  end(): void {
    for (const { reject } of this.#questions.values()) reject(new DisconnectedError('The page has ended.'));
    this.#questions.clear();
  }

  async filePath(request: number, index: number): Promise<string> {
    const expression = `vandrelPort.file(${Number(request)}, ${Number(index)})`;
    const { result } = await this.#page.send('Runtime.evaluate', { expression, contextId: this.contextId });
    if (!result.objectId) return '';
    const { path } = await this.#page.send('DOM.getFileInfo', { objectId: result.objectId });
    await this.#page.send('Runtime.releaseObject', { objectId: result.objectId });
    return path;
  }

  async slice(valueId: number, number: number): Promise<ServedResource> {
    const type = 'text/plain; charset=utf-8';
    try {
      const slice = await this.#longValues.get(valueId)?.slice(number);
      if (slice !== undefined) return { type, body: slice };
      this.#longValues.delete(valueId);
      return { status: 204, type, body: '' };
    } catch (error) {
      this.#longValues.delete(valueId);
      return { status: 500, type, body: messageOf(error) };
    }
  }

  /** Messages are taken up in the order in which they were sent, also when a short one follows a long one. */
  hear(text: string): void {
    const content = text.slice(1);
    this.#incoming.run(() => {
      switch (text[0]) {
        case PageText.slice:
          this.#begun ??= new SliceReader();
          return this.#begun.add(content);
        case PageText.complete:
          this.#take((content === '' ? this.#begun?.value : readValue(content)) as PageMessage);
      }
      this.#begun = undefined;
    });
  }

  #take(message: PageMessage): void {
    if ('call' in message) {
      void this.#answer(message);
      return;
    }
    if ('answer' in message) {
      const question = this.#questions.get(message.answer);
      this.#questions.delete(message.answer);
      if (message.failure === undefined) question?.resolve(message.value);
      else question?.reject(new Error(message.failure));
      return;
    }
    try {
      this.#options.receive(message.channel, message.payload);
    } catch (error) {
      this.#options.log(`"${message.channel}" was not taken: ${messageOf(error)}`);
    }
  }

  async #answer({ call, channel, args }: CallMessage): Promise<void> {
    try {
      this.tell('answer', call, await this.#options.handle(channel, args));
    } catch (error) {
      this.tell('failure', call, (this.#options.explain ?? messageOf)(error));
    }
  }
}

/** The main process's end of the way to the page. */
export interface BridgeTransport {
  /** A page that is loading misses it, unless its own half of the bridge keeps such events. */
  send(event: string, payload: unknown): void;
  /** Asks the shell's own half in the page; rejects when the page ends before it has answered. */
  ask(name: string, payload: unknown): Promise<unknown>;
  /** Where a file lies that the page was given; empty for one that its scripts have made. */
  filePath(request: number, index: number): Promise<string>;
  /** What the page fetches under `VALUE_PATH`; nothing for other addresses. */
  serve(url: URL): Promise<ServedResource> | undefined;
}

export async function openBridge(page: DevToolsSession, options: BridgeOptions): Promise<BridgeTransport> {
  let line: PageLine | undefined;
  const unsent: [event: string, payload: unknown][] = [];
  const replaceLine = (next?: PageLine) => {
    const left = line;
    line = next;
    if (next) for (const [event, payload] of unsent.splice(0)) next.tell('event', event, payload);
    if (!left) return;
    left.end();
    options.onPageLeft();
  };
  page.on('Runtime.executionContextCreated', ({ context }) => {
    const { frameId, isDefault } = context.auxData ?? {};
    if (context.origin !== options.origin || frameId !== options.frameId || !isDefault) return;
    replaceLine(new PageLine(context.id, page, options));
  });
  page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (executionContextId === line?.contextId) replaceLine();
  });
  page.on('Runtime.executionContextsCleared', () => replaceLine());
  page.on('Inspector.targetCrashed', () => replaceLine());
  // Every frame of the page finds this function, so it is the sender that decides.
  page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    if (name === 'vandrelPost' && executionContextId === line?.contextId) line.hear(payload);
  });

  // The browser keeps what the page logs for whoever debugs it, objects and all: over a day that would fill the memory.
  for (const event of ['Runtime.consoleAPICalled', 'Runtime.exceptionThrown'] as const) {
    page.on(event, () => void page.send('Runtime.releaseObjectGroup', { objectGroup: 'console' }).catch(() => {}));
  }

  const guard = `if (window !== window.top || location.origin !== ${JSON.stringify(options.origin)}) return;`;
  const settings = `window.vandrelDevelopment = ${options.isDevelopment};`;
  await Promise.all([
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name: 'vandrelPost' }),
    page.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `(() => { ${guard} ${settings}\n${options.preload}\n})()`,
    }),
  ]);
  return {
    send(event, payload) {
      if (line) line.tell('event', event, payload);
      else unsent.push([event, payload]);
    },
    async ask(name, payload) {
      if (!line) throw new DisconnectedError('No page is loaded.');
      return line.ask(name, payload);
    },
    filePath: async (request, index) => line?.filePath(request, index) ?? '',
    serve(url) {
      if (!url.pathname.startsWith(VALUE_PATH)) return undefined;
      const [valueId, number] = url.pathname.slice(VALUE_PATH.length).split('/').map(Number);
      return line?.slice(valueId!, number!);
    },
  };
}
