/*
 * Checks what can end up on the hook: the tier limits, the draw out of a pool, and how the local
 * and the external pool are filled. Where the random numbers matter they are fixed, so that a pick
 * can be worked out by hand. The pool tests put their own bridge on a stubbed `window`, which the
 * hook removes after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { type Catch, INVENTED, pickCatch, tierOf } from './catch.ts';
import { externalPool, localPool } from './catch-pool.ts';

const entity = (id: string, size: number): Catch => ({ id, size, label: null });
/** Gives these numbers in turn. */
const drawing = (...numbers: number[]) => {
  // One iterator serves all calls, so their order decides who gets which number; once they run
  // out, it gives 0.
  const left = numbers.values();
  return () => left.next().value ?? 0;
};

afterEach(() => vi.unstubAllGlobals());

it.each([
  [1, 'calm'],
  [2, 'calm'],
  [3, 'mixed'],
  [9, 'mixed'],
  [10, 'dart'],
  [49, 'dart'],
  [50, 'legendary'],
])('%i records are a %s catch', (size, tier) => {
  expect(tierOf({ size })).toBe(tier);
});

it('draws the tier before the entity, so that a large one among thousands bites half of the time', () => {
  const pool = [...Array.from({ length: 5000 }, (_, n) => entity(`small-${n}`, 1)), entity('large', 70)];
  // Two tiers are present, calm and legendary: 0.49 * 2 gives index 0, then 0.9999 * 5000 gives
  // entity 4999. With 0.5 the tier index is 1.
  expect(pickCatch(pool, drawing(0.49, 0.9999)).id).toBe('small-4999');
  const caught = pickCatch(pool, drawing(0.5, 0));
  expect(caught).toEqual(entity('large', 70));
  // A pick must be a copy, or a label written to it would stay in the pool.
  caught.label = 'Ina Ost';
  expect(pool.at(-1)?.label).toBeNull();
  expect(pickCatch([], Math.random)).toEqual(INVENTED[0]);
});

it('fishes in all datasets of a profile, each entity with its records of all of them', async () => {
  const index = { north: { a: 2, b: 1 }, south: { a: 3 } };
  vi.stubGlobal('window', { vandrel: { batches: { loadOverlapIndex: async () => index } } });
  expect(await localPool('profile')).toEqual([entity('a', 5), entity('b', 1)]);
});

it('takes the largest entities of an instance and some from anywhere, once its list is there', async () => {
  let status = { phase: 'running', totalCount: null as number | null };
  const page = vi.fn(async ({ offset }) => ({
    rows: offset === 0 ? [entityRow('a', 80), entityRow('b', 60)] : [entityRow('b', 60), entityRow('c', 1)],
  }));
  vi.stubGlobal('window', { vandrel: { external: { datasets: { status: async () => status, page } } } });
  expect(await externalPool(() => 0.5)).toEqual([]);
  expect(page).not.toHaveBeenCalled();

  // Half of 1001 - 200 is 400.5, cut to offset 400. Both pages hold `b`, which must come out once.
  status = { phase: 'ready', totalCount: 1001 };
  expect(await externalPool(() => 0.5)).toEqual([entity('a', 80), entity('b', 60), entity('c', 1)]);
  expect(page.mock.calls).toEqual([
    [{ offset: 0, limit: 100, dir: 'desc' }],
    [{ offset: 400, limit: 200, dir: 'desc' }],
  ]);
});

const entityRow = (entityId: string, size: number) => ({ entityId, size });
