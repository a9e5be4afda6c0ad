/*
 * Checks that requests to close one tab share a question while it is open, and that a released
 * guard is no longer asked.
 */
import { expect, it, vi } from 'vitest';
import { closeGuards } from './close-guards.ts';

it('asks once for all who want to close a tab, and again the next time', async () => {
  const { registerCloseGuard, confirmCloseTab } = closeGuards();
  const { promise: answered, resolve: answer } = Promise.withResolvers<boolean>();
  const guard = vi.fn(() => answered);
  const release = registerCloseGuard('list:1', guard);
  // Both calls come before the answer, so the second joins the first one's promise.
  const answers = [confirmCloseTab('list:1'), confirmCloseTab('list:1')];
  answer(false);
  expect(await Promise.all(answers)).toEqual([false, false]);
  expect(guard).toHaveBeenCalledOnce();

  // The settled question has been dropped, so the guard runs again.
  await confirmCloseTab('list:1');
  expect(guard).toHaveBeenCalledTimes(2);
  release();
  expect(await confirmCloseTab('list:1')).toBe(true);
});
