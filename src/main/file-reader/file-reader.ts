import { CallThread } from '../thread-calls.ts';
import type { ReaderCalls } from './reader-calls.ts';

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './reader-thread.ts' : './file-reader.js', import.meta.url);

const thread = new CallThread<ReaderCalls>(program, {
  name: 'file-reader',
  outOfMemory: 'There is not enough memory to read this file.',
  // It keeps a file that may take more memory than the rest of the program.
  idleMs: 10 * 60_000,
});

/** The answer of the reading thread as the page gets it. */
export const readForPage: typeof thread.forPage = (call, ...args) => thread.forPage(call, ...args);
/** The answer of the reading thread for whoever works with it in this process. */
export const readInThread: typeof thread.ask = (call, ...args) => thread.ask(call, ...args);
