/*
 * Sends commands to a browser as JSON with a running id and hands each reply back to the promise
 * that waits for it. A session adds its own id to what it sends, and the connection keeps one
 * table of open requests for all sessions. What arrives with an id settles an entry of that table;
 * what arrives without one is an event and goes to the listeners of the session it names. When a
 * pipe fails or closes, the open requests are rejected and later ones fail at once.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Listener<E extends keyof Events> = (...payload: Events[E]) => void;

/**
 * One request that still waits. The method is kept for the error text, the session so that
 * `abandon` can pick out the requests of one page.
 */
interface Answer {
  resolve(result: unknown): void;
  reject(error: Error): void;
  method: string;
  session: DevToolsSession;
}

/** A call to the browser, or to the page, that has ended in the meantime. */
export class DisconnectedError extends Error {
  override readonly name = 'DisconnectedError';
}

/** The browser itself, or one page of it: what it can be told, and what it tells. */
export class DevToolsSession {
  readonly #connection: DevToolsConnection;
  readonly #sessionId: string | undefined;
  readonly #listeners = new Map<string, Set<(payload: unknown) => void>>();

  constructor(connection: DevToolsConnection, sessionId?: string) {
    this.#connection = connection;
    this.#sessionId = sessionId;
  }

  send<M extends keyof Commands>(method: M, ...params: Commands[M]['paramsType']): Promise<Commands[M]['returnType']> {
    return this.#connection.request(this, this.#sessionId, method, params[0]) as Promise<Commands[M]['returnType']>;
  }

  on<E extends keyof Events>(event: E, listener: Listener<E>): () => void {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners);
    const listen = listener as (payload: unknown) => void;
    listeners.add(listen);
    // Ends this subscription; a listener added twice for an event is held once, so the first call
    // removes it.
    return () => listeners.delete(listen);
  }

  emit(event: string, payload: unknown): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(payload);
  }
}

/** Speaks with a browser over the two pipes it was started with: JSON messages, each ended by a zero byte. */
export class DevToolsConnection {
  readonly browser = new DevToolsSession(this);
  readonly #toBrowser: Writable;
  readonly #sessions = new Map<string, DevToolsSession>();
  readonly #answers = new Map<number, Answer>();
  readonly #onClosed: () => void;
  #lastId = 0;
  #isClosed = false;

  constructor(toBrowser: Writable, fromBrowser: Readable, onClosed: () => void) {
    this.#toBrowser = toBrowser;
    this.#onClosed = onClosed;
    toBrowser.on('error', () => this.#close());
    fromBrowser.on('error', () => this.#close());
    fromBrowser.on('close', () => this.#close());
    // The bytes of a message whose end has not arrived. Chunks `{"id":1` and `}\0{"i` give one
    // message, and the last three bytes wait here. Text is decoded only once a message is whole,
    // so a character split between chunks survives.
    let begun: Buffer[] = [];
    fromBrowser.on('data', (data: Buffer) => {
      let start = 0;
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
        begun.push(data.subarray(start, end));
        const message = Buffer.concat(begun).toString();
        begun = [];
        start = end + 1;
        this.#receive(JSON.parse(message));
      }
      if (start < data.length) begun.push(data.subarray(start));
    });
  }

  session(sessionId: string): DevToolsSession {
    // One object for each id: listeners stay attached, and `abandon` can compare sessions by
    // identity.
    const session = this.#sessions.get(sessionId) ?? new DevToolsSession(this, sessionId);
    this.#sessions.set(sessionId, session);
    return session;
  }

  request(session: DevToolsSession, sessionId: string | undefined, method: string, params: unknown): Promise<unknown> {
    if (this.#isClosed) return Promise.reject(new DisconnectedError(`The browser has ended (${method}).`));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#answers.set(id, { resolve, reject, method, session });
      // JSON writes a zero character as an escape, so the zero byte can only mean the end. An
      // undefined `sessionId` is left out, which addresses the browser itself.
      this.#toBrowser.write(`${JSON.stringify({ id, sessionId, method, params })}\0`);
    });
  }

  /** Rejects what waits for an answer of this page: a crashed one never gives any. */
  abandon(session: DevToolsSession): void {
    for (const [id, answer] of this.#answers) {
      if (answer.session !== session) continue;
      // A late answer then finds no entry, and `#receive` drops it.
      this.#answers.delete(id);
      answer.reject(new DisconnectedError(`The page has ended (${answer.method}).`));
    }
  }

  #receive(message: {
    id?: number;
    sessionId?: string;
    method: string;
    params: unknown;
    result?: unknown;
    error?: { message: string };
  }): void {
    if (message.id === undefined) {
      // An event for a session that was never asked for here is dropped.
      const session = message.sessionId === undefined ? this.browser : this.#sessions.get(message.sessionId);
      session?.emit(message.method, message.params);
      return;
    }
    const answer = this.#answers.get(message.id);
    this.#answers.delete(message.id);
    if (message.error) answer?.reject(new Error(`${message.error.message} (${answer.method})`));
    else answer?.resolve(message.result);
  }

  #close(): void {
    // Several stream events can lead here; the flag lets `onClosed` run once.
    if (this.#isClosed) return;
    this.#isClosed = true;
    for (const { reject, method } of this.#answers.values()) {
      reject(new DisconnectedError(`The browser has ended (${method}).`));
    }
    this.#answers.clear();
    this.#onClosed();
  }
}
