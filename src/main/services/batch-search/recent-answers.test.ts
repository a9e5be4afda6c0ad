/*
 * Checks with a clock moved by hand that answers are shared, expire and are not kept after a
 * failure.
 */
import { expect, it, vi } from 'vitest';
import { RecentAnswers } from './recent-answers.ts';

it('asks the same only once in a while, and again after a failure', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const answers = new RecentAnswers<number>();
  let asked = 0;
  const ask = (question: string) => answers.ask(question, async () => ++asked);
  expect(await Promise.all([ask('DE'), ask('AT'), ask('DE')])).toEqual([1, 2, 1]);
  vi.advanceTimersByTime(4900);
  expect(await ask('DE')).toBe(1);
  // `DE` was asked at 0: at 4900 ms its answer still holds, at 5100 ms it is past 5000.
  vi.advanceTimersByTime(200);
  expect(await ask('DE')).toBe(3);
  await expect(answers.ask('FR', () => Promise.reject(new Error('busy')))).rejects.toThrow('busy');
  expect(await ask('FR')).toBe(4);
  vi.useRealTimers();
});
