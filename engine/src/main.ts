import { isMainThread, workerData } from 'node:worker_threads';

// Reading requests and writing answers takes as long as storing and linking the records: each has a thread of its own,
// and loads its modules while the other does. A third one reads the values of the records that are linked next.
if (isMainThread) {
  const { Server } = await import('./server/server.ts');
  const program = new URL(import.meta.url);
  const server = new Server(program);
  const { runEngine } = await import('./engine-process.ts');
  await runEngine(server, program);
} else if ('contents' in workerData) {
  const { readContents } = await import('./reading-thread.ts');
  readContents();
} else {
  await import('./server/server-thread.ts');
}
