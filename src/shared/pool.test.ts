/*
 * Exercises mapWithPool with short timers: result order and concurrency bound, an abort midway,
 * and a failing item.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it } from 'vitest';
import { mapWithPool } from './pool.ts';

describe('mapWithPool', () => {
  it('keeps the order of the items and the bound, however long each item takes', async () => {
    let running = 0;
    let most = 0;
    const items = Array.from({ length: 40 }, (_, i) => i);
    const doubled = await mapWithPool(items, 7, async (item) => {
      most = Math.max(most, ++running);
      // The delays cycle through 0, 1, 2 and 3 ms, so items can finish out of turn while results
      // must stay in place.
      await sleep((item * 5) % 4);
      running--;
      return item * 2;
    });
    expect(doubled).toEqual(items.map((item) => item * 2));
    expect(most).toBe(7);
  });

  it('leaves empty slots for the items that an abort kept from starting', async () => {
    const abort = new AbortController();
    const results = await mapWithPool(
      ['a', 'b', 'c', 'd'],
      2,
      async (item) => {
        // By now 'a' is already running. Both finish, and neither worker takes another item.
        if (item === 'b') abort.abort();
        await sleep(1);
        return item.toUpperCase();
      },
      { signal: abort.signal },
    );
    expect(results).toHaveLength(4);
    // Object.keys skips holes, which tells never-filled slots from ones holding undefined.
    expect(Object.keys(results)).toEqual(['0', '1']);
    expect(results.slice(0, 2)).toEqual(['A', 'B']);
  });

  it('fails with the first error, while the other items still run', async () => {
    const done: number[] = [];
    const failing = mapWithPool([1, 2, 3, 4], 2, async (item) => {
      if (item === 1) throw new Error('one is bad');
      await sleep(1);
      done.push(item);
    });
    await expect(failing).rejects.toThrow('one is bad');
    // The call has already rejected, so the remaining worker's progress has to be polled; working
    // alone, it takes 2, 3 and 4 in order.
    await expect.poll(() => done).toEqual([2, 3, 4]);
  });
});
