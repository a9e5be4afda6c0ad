/*
 * Drives the limit on unread bytes and the hanging up with fake time, down to the last timer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { UntakenAnswers } from './untaken-answers.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const LARGE = 50_000_000;

it('waits until callers have read, and hangs up on those who never do', () => {
  const answers = new UntakenAnswers();
  const [hangUp, goOn] = [vi.fn(), vi.fn()];
  answers.add(LARGE, hangUp);
  answers.whenFew(goOn);
  expect(goOn).toHaveBeenCalledOnce();

  // Now 100,000,000 bytes are unread, more than the 67,108,864 allowed, so goOn has to wait.
  const takenBySlow = answers.add(LARGE, hangUp);
  answers.whenFew(goOn);
  vi.advanceTimersByTime(9_000);
  expect(goOn).toHaveBeenCalledOnce();
  takenBySlow();
  expect(goOn).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(60_000);
  expect(hangUp).not.toHaveBeenCalled();

  const takenByNobody = answers.add(LARGE, () => takenByNobody());
  answers.whenFew(goOn);
  // Only answers older than 10,000 ms are cut off, checked each 1,000 ms: this one goes by 11,000.
  vi.advanceTimersByTime(12_000);
  expect(hangUp).toHaveBeenCalled();
  expect(goOn).toHaveBeenCalledTimes(3);
  expect(vi.getTimerCount()).toBe(0);
});
