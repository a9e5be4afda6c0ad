/*
 * Runs the presence timers on a fake clock, with bare emitters standing in for responses, as only
 * their 'close' event matters. One case has a stream and is given up after the short wait; the
 * other has none and gets the long wait on top.
 */
import { EventEmitter } from 'node:events';
import { afterEach, expect, it, vi } from 'vitest';
import { Presence } from './presence.ts';

afterEach(() => void vi.useRealTimers());

it('ends the calls of an agent that has gone without a word, and none of one that only connects anew', () => {
  vi.useFakeTimers();
  const onGivenUp = vi.fn();
  const presence = new Presence(onGivenUp);
  const [call, events, again] = [new EventEmitter(), new EventEmitter(), new EventEmitter()];
  presence.follow(call);
  presence.follow(events, { isStream: true });
  // Kept from here on, because giving up swaps in a fresh signal: this one ends aborted while
  // `presence.signal` is open again.
  const { signal } = presence;
  call.emit('close');
  vi.advanceTimersByTime(60_000);
  events.emit('close');
  vi.advanceTimersByTime(10_000);
  presence.follow(again, { isStream: true });
  vi.advanceTimersByTime(60_000);
  expect([signal.aborted, presence.isGivenUp]).toEqual([false, false]);

  again.emit('close');
  vi.advanceTimersByTime(60_000);
  expect([signal.aborted, presence.isGivenUp]).toEqual([true, true]);
  expect(onGivenUp).toHaveBeenCalledOnce();
  expect(presence.signal.aborted).toBe(false);
});

it('takes an agent without a stream of events for one that thinks, as long as that may take', () => {
  vi.useFakeTimers();
  const onGivenUp = vi.fn();
  const presence = new Presence(onGivenUp);
  const call = new EventEmitter();
  presence.follow(call);
  call.emit('close');
  vi.advanceTimersByTime(60_000);
  expect([presence.isGivenUp, onGivenUp.mock.calls]).toEqual([false, []]);
  // The long wait starts only when the short one ends, so it is over after 10:30 of these 11
  // minutes.
  vi.advanceTimersByTime(10 * 60_000);
  expect(presence.isGivenUp).toBe(true);
  presence.follow(new EventEmitter());
  expect(presence.isGivenUp).toBe(false);
});
