import type { EventEmitter } from 'node:events';
import type { MessagePort } from 'node:worker_threads';
import { type Engine, EngineError, type EntityEvent, type EntityView, type SearchResult } from '../engine.ts';
import { logUnexpected } from './log.ts';
import { ReadingQueue } from './reading-queue.ts';
import { UntakenAnswers } from './untaken-answers.ts';

type Method = Exclude<keyof Engine, 'placed' | 'loaded' | 'subscribe' | 'close'>;
const reads = ['entity', 'entityByRecord', 'search'] as const satisfies Method[];
type Read = (typeof reads)[number];
/** A start has the entities in memory long before it can search or link. */
const needPlacesOnly = new Set<Call['method']>([
  'entity',
  'entityByRecord',
  'recordEntities',
  'subscribe',
  'unsubscribe',
  'written',
]);

/** Answers with more records and edges are written one at a time: they take up to a second and 100 MB each. */
const LARGE = 1_000;
/** So many records and edges may be in small answers that nobody has taken. */
const MAX_UNWRITTEN = 20_000;

/** The engine stores the first requests while the next ones are still read. */
const MOST_CALLS = 4;

/** Somebody who may give up before he is answered. */
export interface Caller {
  /** Gives the way back. */
  whenGone(cancel: () => void): () => void;
}

/** One request may ask for hundreds of entities, and a socket sends thousands of requests: each is given up for itself. */
export function callerOn(connection: EventEmitter): Caller {
  const cancels = new Set<() => void>();
  connection.once('close', () => {
    for (const cancel of cancels) cancel();
  });
  return {
    whenGone(cancel) {
      cancels.add(cancel);
      return () => cancels.delete(cancel);
    },
  };
}

/** The engine as the thread that serves requests sees it. */
export interface EngineClient {
  call<M extends Method>(method: M, ...args: Parameters<Engine[M]>): Promise<Awaited<ReturnType<Engine[M]>>>;
  /** For what may take long: it is never begun for a caller who has gone. */
  read<M extends Read>(
    caller: Caller | undefined,
    method: M,
    ...args: Parameters<Engine[M]>
  ): Promise<Awaited<ReturnType<Engine[M]>>>;
  /** Settles with the way back when the engine has agreed. */
  subscribe(onEvent: (event: EntityEvent) => void, after: string | null): Promise<() => void>;
}

interface Call {
  id: number;
  method: Method | 'subscribe' | 'unsubscribe' | 'cancel' | 'written';
  args: unknown[];
}

/** A subscription is answered many times under its id: first that it stands, then with its events. */
type Answer = { id: number; value: unknown; isLarge?: boolean } | { id: number; refusal: string };

/** `sent` counts the messages that the other thread has not yet received. */
export function engineClient(
  port: MessagePort,
  { sent = new Int32Array(1) as Int32Array, untaken = new UntakenAnswers() } = {},
): EngineClient {
  const receivers = new Map<number, (answer: Answer) => void>();
  // After the sockets that are ready have been read.
  const send = inBatches<Call>(
    (calls) => {
      Atomics.add(sent, 0, 1);
      port.postMessage(calls);
    },
    setImmediate,
    MOST_CALLS,
  );
  let lastID = 0;
  port.on('message', (answers: Answer[]) => {
    for (const answer of answers) {
      receivers.get(answer.id)?.(answer);
      // By then it has been written, and the callers who have gone are known.
      if ('isLarge' in answer && answer.isLarge) {
        setImmediate(() => untaken.whenFew(() => send({ id: answer.id, method: 'written', args: [] })));
      }
    }
  });

  const ask = (method: Method, args: unknown[], caller?: Caller) => {
    const id = ++lastID;
    return new Promise<never>((resolve, reject) => {
      const stopWaiting = caller?.whenGone(() => {
        receivers.delete(id);
        send({ id, method: 'cancel', args: [] });
        reject(new EngineError('the caller has gone'));
      });
      receivers.set(id, (answer) => {
        receivers.delete(id);
        stopWaiting?.();
        if ('refusal' in answer) reject(new EngineError(answer.refusal));
        else resolve(answer.value as never);
      });
      send({ id, method, args });
    });
  };

  return {
    call: (method, ...args) => ask(method, args),
    read: (caller, method, ...args) => ask(method, args, caller),
    subscribe(onEvent, after) {
      const id = ++lastID;
      const unsubscribe = () => {
        receivers.delete(id);
        send({ id, method: 'unsubscribe', args: [] });
      };
      return new Promise((resolve, reject) => {
        receivers.set(id, (first) => {
          receivers.set(id, (answer) => 'value' in answer && onEvent(answer.value as EntityEvent));
          if ('value' in first) return resolve(unsubscribe);
          receivers.delete(id);
          reject(new EngineError(first.refusal));
        });
        send({ id, method: 'subscribe', args: [after] });
      });
    },
  };
}

/**
 * Carries out what an `engineClient` at the other end of the port calls, once the records are loaded. Gives the way to
 * refuse all further calls: the engine is about to close.
 */
export function answerCalls(engine: Engine, port: MessagePort, sent = new Int32Array(1) as Int32Array): () => void {
  let isClosing = false;
  // After everyone who waited for the same commit has gone on.
  const send = inBatches<Answer>((answers) => port.postMessage(answers), process.nextTick);
  const subscriptions = new Map<number, () => void>();
  const isRead = new Set<string>(reads);
  const readings = new ReadingQueue();
  let unwritten = 0;

  const refuse = (id: number, error: unknown) => {
    if (!(error instanceof EngineError)) logUnexpected(error);
    send({ id, refusal: error instanceof EngineError ? error.message : 'internal error' });
  };

  function read({ id, method, args }: Call): void {
    try {
      if (isClosing) throw new EngineError('the engine is closing');
      const run = engine[method as Read] as (...args: unknown[]) => EntityView | SearchResult | null;
      const value = run.apply(engine, args);
      const size = sizeOf(value);
      unwritten += size;
      const isLarge = size > LARGE || unwritten > MAX_UNWRITTEN;
      if (isLarge) {
        unwritten = 0;
        readings.pause();
      }
      send({ id, value, isLarge });
    } catch (error) {
      refuse(id, error);
    }
  }

  async function carryOut(call: Call): Promise<void> {
    const { id, method, args } = call;
    try {
      await (needPlacesOnly.has(method) ? engine.placed : engine.loaded);
      if (method === 'cancel') {
        readings.cancel(id);
      } else if (method === 'written') {
        readings.resume();
      } else if (method === 'unsubscribe') {
        subscriptions.get(id)?.();
        subscriptions.delete(id);
      } else if (isRead.has(method)) {
        readings.add(id, () => read(call));
      } else if (isClosing) {
        throw new EngineError('the engine is closing');
      } else if (method === 'subscribe') {
        const [after] = args as [string | null];
        const unsubscribe = engine.subscribe((value) => send({ id, value }), after);
        subscriptions.set(id, unsubscribe);
        send({ id, value: null });
      } else {
        const run = engine[method] as (...args: unknown[]) => unknown;
        send({ id, value: await run.apply(engine, args) });
      }
    } catch (error) {
      refuse(id, error);
    }
  }

  port.on('message', (calls: Call[]) => {
    Atomics.sub(sent, 0, 1);
    for (const call of calls) void carryOut(call);
  });
  return () => {
    isClosing = true;
  };
}

function sizeOf(answer: EntityView | SearchResult | null): number {
  const entities = answer && 'entities' in answer ? answer.entities : [answer];
  return entities.reduce((size, entity) => size + (entity ? entity.records.length + entity.edges.length : 0), 0);
}

/** One message costs as much as copying several records. */
function inBatches<Message>(
  post: (batch: Message[]) => void,
  later: (send: () => void) => void,
  most = Number.POSITIVE_INFINITY,
): (message: Message) => void {
  let batch: Message[] = [];
  const send = () => {
    if (batch.length > 0) post(batch);
    batch = [];
  };
  return (message) => {
    if (batch.push(message) === 1) later(send);
    if (batch.length === most) send();
  };
}
