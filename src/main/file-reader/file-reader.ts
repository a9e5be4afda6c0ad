import { on } from 'node:events';
import { MessageChannel, Worker } from 'node:worker_threads';
import { SliceReader, WrittenValue } from '../../shared/wire/value-slices.ts';
import { log } from '../logger.ts';
import type { ReaderCalls } from './reader-calls.ts';
import type { AnswerPart, ReaderRequest } from './reader-thread.ts';

/** The thread keeps a file that may take more memory than the rest of the program. */
const IDLE_MS = 10 * 60_000;

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './reader-thread.ts' : './file-reader.js', import.meta.url);

let thread: Worker | undefined;
let ending: NodeJS.Timeout | undefined;

function runningThread(): Worker {
  clearTimeout(ending);
  ending = setTimeout(endThread, IDLE_MS).unref();
  if (thread) return thread;
  const started = new Worker(program);
  started.unref();
  started.on('error', (error) => log.error('[file-reader] stopped:', error));
  thread = started;
  return started;
}

function endThread(): void {
  void thread?.terminate();
  thread = undefined;
}

async function* slicesOf(call: keyof ReaderCalls, args: unknown[]): AsyncGenerator<string, void> {
  const { port1, port2 } = new MessageChannel();
  const parts = on(port1, 'message', { close: ['close'] });
  const request: ReaderRequest = { call, args, answers: port2 };
  const asked = runningThread();
  asked.postMessage(request, [port2]);
  port1.postMessage('next');
  try {
    for await (const [part] of parts as AsyncIterable<[AnswerPart]>) {
      if ('error' in part) throw part.error;
      if (part.slice === undefined) return;
      yield part.slice;
      port1.postMessage('next');
    }
    // The thread has ended in the middle, and the next call needs another one.
    if (thread === asked) thread = undefined;
    throw new Error('There is not enough memory to read this file.');
  } finally {
    port1.close();
  }
}

/**
 * The answer as the page gets it. A hundred thousand records would hold up this thread for longer than anybody should
 * wait for it, even if they only passed through.
 */
export async function readForPage<Call extends keyof ReaderCalls>(
  call: Call,
  ...args: Parameters<ReaderCalls[Call]>
): Promise<WrittenValue<Awaited<ReturnType<ReaderCalls[Call]>>>> {
  const slices = slicesOf(call, args);
  const first = await slices.next();
  return new WrittenValue(
    (async function* () {
      if (!first.done) yield first.value;
      yield* slices;
    })(),
  );
}

/** The answer for whoever works with it in this process. */
export async function readInThread<Call extends keyof ReaderCalls>(
  call: Call,
  ...args: Parameters<ReaderCalls[Call]>
): Promise<Awaited<ReturnType<ReaderCalls[Call]>>> {
  const reader = new SliceReader();
  for await (const slice of slicesOf(call, args)) await reader.add(slice);
  return reader.value as Awaited<ReturnType<ReaderCalls[Call]>>;
}
