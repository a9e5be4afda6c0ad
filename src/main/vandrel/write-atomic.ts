import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

let writes = 0;

/** A name beside the target that no other write uses, so that a reader only ever sees a whole file. */
export function temporaryPath(destPath: string): string {
  return `${destPath}.${process.pid}.${writes++}.tmp`;
}

export async function writeAtomic(destPath: string, payload: string | Uint8Array): Promise<void> {
  const temporary = temporaryPath(destPath);
  await mkdir(dirname(destPath), { recursive: true });
  try {
    await writeFile(temporary, payload);
    await rename(temporary, destPath);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}
