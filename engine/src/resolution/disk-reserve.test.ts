import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { DiskReserve } from './disk-reserve.ts';

it.runIf(process.platform === 'linux' && process.getuid?.() === 0)('is not kept where no file can be made', () => {
  const folder = mkdtempSync(join(tmpdir(), 'reserve-'));
  // There is space, but the folder itself is the only file that may be.
  execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=24m,nr_inodes=1', 'tmpfs', folder]);
  try {
    expect(new DiskReserve(join(folder, 'reserve')).grow(1)).toBe(false);
  } finally {
    execFileSync('umount', [folder]);
    rmSync(folder, { recursive: true });
  }
});
