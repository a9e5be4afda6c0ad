import { EventEmitter } from 'node:events';
import { afterEach, expect, it, vi } from 'vitest';
import { Presence } from './presence.ts';

afterEach(() => void vi.useRealTimers());

it('ends the calls of an agent that has gone without a word, and none of one that only connects anew', () => {
  vi.useFakeTimers();
  const presence = new Presence();
  const [call, events, again] = [new EventEmitter(), new EventEmitter(), new EventEmitter()];
  presence.follow(call);
  presence.follow(events);
  const { signal } = presence;
  call.emit('close');
  vi.advanceTimersByTime(60_000);
  events.emit('close');
  vi.advanceTimersByTime(10_000);
  presence.follow(again);
  vi.advanceTimersByTime(60_000);
  expect(signal.aborted).toBe(false);

  again.emit('close');
  vi.advanceTimersByTime(60_000);
  expect(signal.aborted).toBe(true);
  expect(presence.signal.aborted).toBe(false);
});
