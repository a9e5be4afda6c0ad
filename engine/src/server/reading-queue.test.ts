/*
 * Checks that a queue whose reads each ask for another one still yields: after two turns, fewer
 * than five of the hundred have run.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { ReadingQueue } from './reading-queue.ts';

it('lets others come in between when each answer brings the next request', async () => {
  const queue = new ReadingQueue();
  let reads = 0;
  const ask = () =>
    queue.add(reads, () => {
      if (++reads < 100) process.nextTick(ask);
    });
  ask();
  await nextTurn();
  await nextTurn();
  expect(reads).toBeGreaterThan(0);
  expect(reads).toBeLessThan(5);
});
