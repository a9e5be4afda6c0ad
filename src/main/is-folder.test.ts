import { stat } from 'node:fs/promises';
import { expect, it, vi } from 'vitest';
import { isFolder } from './is-folder.ts';

vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>();
  return { ...real, stat: vi.fn(real.stat) };
});

it('takes a folder for gone while its drive keeps silent, and asks that drive once', async () => {
  expect([await isFolder(import.meta.dirname), await isFolder(import.meta.filename)]).toEqual([true, false]);
  const drive = Promise.withResolvers<never>();
  vi.mocked(stat).mockClear().mockReturnValueOnce(drive.promise);
  expect([await isFolder(import.meta.dirname), await isFolder(import.meta.dirname)]).toEqual([false, false]);
  expect(stat).toHaveBeenCalledTimes(1);
  drive.reject(new Error('the network path was not found'));
  await expect.poll(() => isFolder(import.meta.dirname)).toBe(true);
});

it('finds a folder also when the program was halted while it asked', async () => {
  const asking = isFolder(import.meta.dirname);
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 700);
  expect(await asking).toBe(true);
});
