import { expect, it } from 'vitest';
import { WorkRate } from './work-rate.ts';

it('estimates by the last ten seconds', () => {
  const rate = new WorkRate();
  expect(rate.minutesFor(500, 0)).toBeNull();
  for (let second = 0; second <= 20; second++) rate.add(second < 10 ? 5000 : 100, second * 1000);
  expect(rate.minutesFor(6000, 20_000)).toBeCloseTo(1, 0); // 100 a second
  expect(rate.minutesFor(6000, 40_000)).toBeNull();
});
