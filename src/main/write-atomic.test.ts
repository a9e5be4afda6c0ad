/*
 * Runs the moves and the atomic write on real files in a new folder, with the renames wrapped so
 * that they can be refused. Both wrappers share `held`: while `refusals` lasts, a rename advances
 * the faked clock by `eachMs` and fails with EPERM. What is left of it carries over, so a test
 * sets its own refusals first.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { appDataDir } from './app-data-dir.ts';
import { moveOnto, moveOntoSync, writeAtomic } from './write-atomic.ts';

// How Windows answers while somebody has the target open, and how long that takes.
const held = vi.hoisted(() => ({ refusals: 0, eachMs: 0 }));
const refuseWhileHeld = vi.hoisted(() => () => {
  if (held.refusals-- <= 0) return;
  vi.advanceTimersByTime(held.eachMs);
  throw Object.assign(new Error('EPERM: operation not permitted, rename'), { code: 'EPERM' });
});
vi.mock(import('node:fs/promises'), async (original) => {
  const real = await original();
  const rename: typeof real.rename = async (...paths) => {
    refuseWhileHeld();
    await real.rename(...paths);
  };
  return { ...real, rename };
});
vi.mock(import('node:fs'), async (original) => {
  const real = await original();
  const renameSync: typeof real.renameSync = (...paths) => {
    refuseWhileHeld();
    real.renameSync(...paths);
  };
  return { ...real, renameSync };
});

const { platform } = process;
const setPlatform = (value: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value });

let folder: string;
beforeEach(() => {
  // Just the clock that the deadline is read from is faked; the pauses between attempts really
  // pass.
  vi.useFakeTimers({ toFake: ['performance'] });
  setPlatform('win32');
  folder = mkdtempSync(join(appDataDir, 'held-'));
  writeFileSync(join(folder, 'old'), 'old');
  writeFileSync(join(folder, 'new'), 'new');
});
afterEach(() => {
  vi.useRealTimers();
  setPlatform(platform);
});

it.each([
  ['moveOnto', moveOnto],
  ['moveOntoSync', async (from: string, to: string) => moveOntoSync(from, to)],
])('%s waits until Windows lets the target go, but not for good', async (_name, move) => {
  const [from, to] = [join(folder, 'new'), join(folder, 'old')];
  // At 6 s a refusal, `moveOnto` gives up on the second, 12 s being past its limit of 10 s, and
  // `moveOntoSync` on the first, past its 1 s.
  Object.assign(held, { refusals: Number.POSITIVE_INFINITY, eachMs: 6_000 });
  await expect(move(from, to)).rejects.toThrow('EPERM');
  expect(readFileSync(to, 'utf8')).toBe('old');
  // Two refusals take 100 ms, within both limits, so the third attempt succeeds.
  Object.assign(held, { refusals: 2, eachMs: 50 });
  await move(from, to);
  expect(readFileSync(to, 'utf8')).toBe('new');
});

it('tells at once on systems where waiting changes nothing, and leaves no half of a write behind', async () => {
  setPlatform('linux');
  // A second attempt would succeed, so the rejection shows that none was made.
  held.refusals = 1;
  await expect(writeAtomic(join(folder, 'old'), 'newer')).rejects.toThrow('EPERM');
  expect(readFileSync(join(folder, 'old'), 'utf8')).toBe('old');
  expect(readdirSync(folder).sort()).toEqual(['new', 'old']);
});
