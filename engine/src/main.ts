import { isMainThread } from 'node:worker_threads';

// Reading requests and writing answers takes as long as storing and linking the records: each has a thread of its own,
// and loads its modules while the other does.
if (isMainThread) {
  const { Server } = await import('./server/server.ts');
  const server = new Server(new URL(import.meta.url));
  const { runEngine } = await import('./engine-process.ts');
  await runEngine(server);
} else {
  await import('./server/server-thread.ts');
}
