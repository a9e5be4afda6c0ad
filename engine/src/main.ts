import { isMainThread } from 'node:worker_threads';

// Reading requests and writing answers takes as long as storing and linking the records: each has a thread of its own.
if (isMainThread) {
  const { runEngine } = await import('./engine-process.ts');
  await runEngine(new URL(import.meta.url));
} else {
  await import('./server/server-thread.ts');
}
