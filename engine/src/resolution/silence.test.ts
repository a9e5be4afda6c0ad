import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Silence } from './silence.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it.each([
  ['after an import', 10, false, [10.125]],
  ['while records never stop coming, once nobody can wait any longer', 40.2, false, [40.1, 40.2, 40.325]],
  ['only after them where each was linked before the next came', 50, true, [50.125]],
])('is told %s', (_when, seconds, isAtRest, expected) => {
  const silences: number[] = [];
  const start = performance.now();
  const onSilence = () => silences.push(Math.round(performance.now() - start) / 1000);
  const silence = new Silence({ onSilence, isAtRest: () => isAtRest });
  for (let at = 0; at <= seconds * 10; at++) {
    if (at > 0) vi.advanceTimersByTime(100);
    silence.restart();
  }
  vi.advanceTimersByTime(1000);
  expect(silences).toEqual(expected);
});

it('does not take a minute in which the computer slept for one in which records came', () => {
  const onSilence = vi.fn();
  const silence = new Silence({ onSilence, isAtRest: () => false });
  silence.restart();
  const awake = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => awake() + 60_000);
  for (let at = 0; at < 10; at++) {
    silence.restart();
    vi.advanceTimersByTime(100);
  }
  expect(onSilence).not.toHaveBeenCalled();
  vi.advanceTimersByTime(100);
  expect(onSilence).toHaveBeenCalledOnce();
});
