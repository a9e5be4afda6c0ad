import { CallThread } from '../thread-calls.ts';
import type { fileCalls } from './file-calls.ts';

// The build makes one file of the thread and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? '../reader-thread.ts' : './file-reader.js', import.meta.url);

/** Reads data files, and whatever else is large. */
export const fileReader = new CallThread<typeof fileCalls>(program, {
  name: 'file-reader',
  outOfMemory: 'There is not enough memory to read this file.',
  // It keeps a file that may take more memory than the rest of the program.
  idleMs: 10 * 60_000,
});
