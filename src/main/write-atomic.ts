import { glob, mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

let writes = 0;

/** A name beside the target that no other write uses, so that a reader only ever sees a whole file. */
export function temporaryPath(destPath: string): string {
  return `${destPath}.${process.pid}.${writes++}.tmp`;
}

/** A payload in pieces leaves the process free between them. */
export async function writeAtomic(destPath: string, payload: string | Uint8Array | Iterable<string>): Promise<void> {
  await replaceAtomic(destPath, (temporary) => writeFile(temporary, payload));
}

/** For a file that is made of the one before. */
export async function replaceAtomic(destPath: string, make: (temporary: string) => Promise<void>): Promise<void> {
  const temporary = temporaryPath(destPath);
  await mkdir(dirname(destPath), { recursive: true });
  try {
    await make(temporary);
    await rename(temporary, destPath);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

/** Deletes what earlier runs of the program were writing to `folder` when they were killed: up to a whole dataset each. */
export async function removeCutOffWrites(folder: string): Promise<void> {
  for await (const file of glob('{*,profiles/**/*}.+([0-9]).+([0-9]).tmp', { cwd: folder })) {
    if (!file.includes(`.${process.pid}.`)) await rm(join(folder, file), { force: true });
  }
}
