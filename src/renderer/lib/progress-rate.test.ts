/*
 * Checks the average rate and remaining time of a run at fixed moments, and how that time is
 * rounded up into seconds or minutes.
 */
import type { TFunction } from 'i18next';
import { expect, it } from 'vitest';
import { formatEta } from './format-eta.ts';
import { progressRate } from './progress-rate.ts';

// The first case sits right on the half second, which still counts as too early. In the third, 99
// records are just short of one percent of 10,000, so there is a rate, 99 / 2 = 49.5, but no end.
it.each([
  ['is unknown in the first half second', { nowMs: 500, processed: 80, total: 100 }, null],
  ['is unknown before the first record', { nowMs: 9000, processed: 0, total: 100 }, null],
  [
    'tells no end by the first records',
    { nowMs: 2000, processed: 99, total: 10_000 },
    { perSecond: 49.5, secondsLeft: null },
  ],
  ['is the average since the start', { nowMs: 2000, processed: 80, total: 100 }, { perSecond: 40, secondsLeft: 0.5 }],
])('%s', (_case, now, rate) => {
  expect(progressRate({ atMs: 0, processed: 0 }, now)).toEqual(rate);
});

it('counts a run that was found half done from there', () => {
  expect(progressRate({ atMs: 0, processed: 50 }, { nowMs: 1000, processed: 60, total: 100 })).toEqual({
    perSecond: 10,
    secondsLeft: 4,
  });
});

it.each([
  [0.3, 'etaSec 1'],
  [59.2, 'etaSec 60'],
  [60, 'etaMin 1'],
  [61, 'etaMin 2'],
])('rounds %d seconds up', (seconds, text) => {
  // Stands in for translations: the last part of the key shows which unit was chosen.
  const t = ((key: string, { n }: { n: number }) => `${key.split('.').at(-1)} ${n}`) as TFunction;
  expect(formatEta(t, seconds)).toBe(text);
});
