/*
 * Steers `sharedRun` with a faked clock and promises settled by hand, one per run.
 */
import { expect, it, vi } from 'vitest';
import { sharedRun } from './shared-run.ts';

it('runs a task once for all who ask before it starts, and never twice at a time', async () => {
  vi.useFakeTimers();
  const runs: PromiseWithResolvers<void>[] = [];
  const task = sharedRun(() => {
    runs.push(Promise.withResolvers());
    return runs.at(-1)!.promise;
  }, 200);
  const first = task.ask();
  // Lets the first run start; asked any earlier, the three calls would join it.
  await vi.advanceTimersByTimeAsync(0);
  const waiting = [task.ask(), task.ask(), task.ask()];
  await vi.advanceTimersByTimeAsync(1_000);
  expect(runs).toHaveLength(1);
  runs[0]!.reject(new Error('first'));
  await expect(first).rejects.toThrow('first');
  // A failed run is followed by the full 200 ms of rest, too.
  await vi.advanceTimersByTimeAsync(199);
  expect(runs).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(runs).toHaveLength(2);
  runs[1]!.resolve();
  await Promise.all(waiting);
});
