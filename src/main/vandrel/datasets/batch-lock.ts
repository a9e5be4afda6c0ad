import { keyedQueue } from '../../serial-queue.ts';

/** For whatever adds datasets to a profile or takes them away: one after the other in each profile. */
export const serialize = keyedQueue();

const inTurn = keyedQueue();

/** Keeps a dataset's folder from being deleted while something is written to it. */
export function withBatchLock<T>(profileId: string, batchId: string, task: () => T | Promise<T>): Promise<T> {
  return inTurn(`${profileId}:${batchId}`, task);
}
