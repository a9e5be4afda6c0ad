import { renameSync } from 'node:fs';
import { glob, mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

let writes = 0;

/** A name beside the target that no other write uses, so that a reader only ever sees a whole file or folder. */
export function temporaryPath(destPath: string): string {
  return `${destPath}.${process.pid}.${writes++}.tmp`;
}

/**
 * A payload in pieces leaves the process free between them. The file has its `mode` from the first byte on. What nothing
 * else holds needs `flush`: after a power cut, the file might be there and empty.
 */
export async function writeAtomic(
  destPath: string,
  payload: string | Uint8Array | Iterable<string>,
  options?: { mode?: number; flush?: boolean },
): Promise<void> {
  await replaceAtomic(destPath, (temporary) => writeFile(temporary, payload, options));
}

const MAX_HELD_MS = 10_000;
/** Nothing else happens in the process meanwhile. */
const MAX_HELD_SYNC_MS = 1_000;
const PAUSE_MS = 50;

/** Windows refuses while anybody has the target open: a reader of ours, a virus scanner, a backup. */
function isHeld(error: unknown): boolean {
  const { code = '' } = error as NodeJS.ErrnoException;
  return process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(code);
}

/** Renames a file to the name of one that may be in use. */
export async function moveOnto(from: string, to: string): Promise<void> {
  const giveUpAt = performance.now() + MAX_HELD_MS;
  for (;;) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
      await sleep(PAUSE_MS);
    }
  }
}

export function moveOntoSync(from: string, to: string): void {
  const giveUpAt = performance.now() + MAX_HELD_SYNC_MS;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
    }
  }
}

/** For a file that is made of the one before. */
export async function replaceAtomic(destPath: string, make: (temporary: string) => Promise<void>): Promise<void> {
  const temporary = temporaryPath(destPath);
  await mkdir(dirname(destPath), { recursive: true });
  try {
    await make(temporary);
    await moveOnto(temporary, destPath);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

/** Deletes what earlier runs of the program were writing to `folder` when they were killed: up to a whole dataset each. */
export async function removeCutOffWrites(folder: string): Promise<void> {
  for await (const file of glob('{*,profiles/**/*}.+([0-9]).+([0-9]).tmp', { cwd: folder })) {
    if (!file.includes(`.${process.pid}.`)) await rm(join(folder, file), { recursive: true, force: true });
  }
}
