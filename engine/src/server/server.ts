import { once } from 'node:events';
import { MessageChannel, Worker } from 'node:worker_threads';
import { type Engine, EngineError } from '../engine.ts';
import { answerCalls } from './engine-calls.ts';
import type { ListenRefusal, ServerSettings } from './server-thread.ts';

/** The thread that serves the engine. A failure in it ends the process like any other that nobody catches. */
export class Server {
  readonly #calls = new MessageChannel();
  readonly #sent = new Int32Array(new SharedArrayBuffer(4));
  readonly #thread: Worker;
  #refuseCalls = () => {};

  /** `program` is the module that runs in either thread. */
  constructor(program: URL) {
    const calls = this.#calls.port1;
    this.#thread = new Worker(program, {
      workerData: { calls, sent: this.#sent },
      transferList: [calls],
      // Requests leave nothing behind that is worth more room: 80 MB less, at the same speed.
      resourceLimits: { maxYoungGenerationSizeMb: 24 },
    });
  }

  /** Whether calls are on their way: a thread sees them only once it has nothing else to do. */
  get isCalling(): boolean {
    return Atomics.load(this.#sent, 0) > 0;
  }

  async listen(engine: Engine, settings: ServerSettings): Promise<void> {
    this.#refuseCalls = answerCalls(engine, this.#calls.port2, this.#sent);
    this.#thread.postMessage(settings);
    const [refusal] = (await once(this.#thread, 'message')) as [ListenRefusal];
    if (refusal !== null) throw new EngineError(refusal);
  }

  /** Refuses new requests and settles when those under way are answered. */
  async close(): Promise<void> {
    this.#refuseCalls();
    this.#thread.postMessage('close');
    await once(this.#thread, 'exit');
  }
}
