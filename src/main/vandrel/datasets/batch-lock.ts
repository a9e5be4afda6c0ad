import { keyedQueue } from '../../serial-queue.ts';

const inTurn = keyedQueue();

/** Keeps a dataset's folder from being deleted while something is written to it. */
export function withBatchLock<T>(profileId: string, batchId: string, task: () => T | Promise<T>): Promise<T> {
  return inTurn(`${profileId}:${batchId}`, task);
}
