import type { MessagePort } from 'node:worker_threads';
import { type Engine, EngineError, type EntityEvent } from '../engine.ts';
import { logUnexpected } from './log.ts';

type Method = Exclude<keyof Engine, 'loaded' | 'subscribe' | 'close'>;

/** The engine as the thread that serves requests sees it. */
export interface EngineClient {
  call<M extends Method>(method: M, ...args: Parameters<Engine[M]>): Promise<Awaited<ReturnType<Engine[M]>>>;
  /** Settles with the way back when the engine has agreed. */
  subscribe(onEvent: (event: EntityEvent) => void, after: string | null): Promise<() => void>;
}

interface Call {
  id: number;
  method: Method | 'subscribe' | 'unsubscribe';
  args: unknown[];
}

/** A subscription is answered many times under its id: first that it stands, then with its events. */
type Answer = { id: number; value: unknown } | { id: number; refusal: string };

export function engineClient(port: MessagePort): EngineClient {
  const receivers = new Map<number, (answer: Answer) => void>();
  // After the sockets that are ready have been read.
  const send = inBatches<Call>(port, setImmediate);
  let lastID = 0;
  port.on('message', (answers: Answer[]) => {
    for (const answer of answers) receivers.get(answer.id)?.(answer);
  });

  return {
    call(method, ...args) {
      const id = ++lastID;
      return new Promise((resolve, reject) => {
        receivers.set(id, (answer) => {
          receivers.delete(id);
          if ('refusal' in answer) reject(new EngineError(answer.refusal));
          else resolve(answer.value as never);
        });
        send({ id, method, args });
      });
    },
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
export function answerCalls(engine: Engine, port: MessagePort): () => void {
  let isClosing = false;
  // After everyone who waited for the same commit has gone on.
  const send = inBatches<Answer>(port, process.nextTick);
  const subscriptions = new Map<number, () => void>();

  async function carryOut({ id, method, args }: Call): Promise<void> {
    try {
      await engine.loaded;
      if (isClosing) throw new EngineError('the engine is closing');
      if (method === 'subscribe') {
        const [after] = args as [string | null];
        const unsubscribe = engine.subscribe((value) => send({ id, value }), after);
        subscriptions.set(id, unsubscribe);
        send({ id, value: null });
      } else if (method === 'unsubscribe') {
        subscriptions.get(id)?.();
        subscriptions.delete(id);
      } else {
        const run = engine[method] as (...args: unknown[]) => unknown;
        send({ id, value: await run.apply(engine, args) });
      }
    } catch (error) {
      if (!(error instanceof EngineError)) logUnexpected(error);
      send({ id, refusal: error instanceof EngineError ? error.message : 'internal error' });
    }
  }

  port.on('message', (calls: Call[]) => {
    for (const call of calls) void carryOut(call);
  });
  return () => {
    isClosing = true;
  };
}

/** One message costs as much as copying several records. */
function inBatches<Message>(port: MessagePort, later: (send: () => void) => void): (message: Message) => void {
  let batch: Message[] = [];
  return (message) => {
    if (batch.push(message) > 1) return;
    later(() => {
      port.postMessage(batch);
      batch = [];
    });
  };
}
