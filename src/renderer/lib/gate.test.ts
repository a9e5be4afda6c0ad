import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createGate } from './gate.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('runs tasks in turn, also after a failure', async () => {
  const gate = createGate(1);
  const log: string[] = [];
  const first = gate(async () => {
    log.push('first');
    throw new Error('broken');
  });
  const second = gate(async () => log.push('second'));
  await expect(first).rejects.toThrow('broken');
  await second;
  expect(log).toEqual(['first', 'second']);
});

it('gives up the place of a task that never ends, and frees one place only', async () => {
  const gate = createGate(1);
  const slow = Promise.withResolvers<string>();
  const late = gate(() => slow.promise);
  const started: number[] = [];
  const neverEnds = (id: number) => () => {
    started.push(id);
    return new Promise<void>(() => {});
  };
  void gate(neverEnds(2));
  void gate(neverEnds(3));
  await vi.advanceTimersByTimeAsync(29_999);
  expect(started).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(started).toEqual([2]);
  slow.resolve('late');
  expect(await late).toBe('late');
  await vi.advanceTimersByTimeAsync(0);
  expect(started).toEqual([2]);
});
