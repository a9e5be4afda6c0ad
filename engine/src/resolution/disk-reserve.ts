import { randomBytes } from 'node:crypto';
import { appendFileSync, rmSync, statfsSync, statSync, truncateSync } from 'node:fs';
import { dirname } from 'node:path';

const MB = 1024 * 1024;
/** Left to other programs, and to what the workbench saves itself. */
const LEFT_FREE = 4 * MB;

/** Space that is given back when the disk is full: even to delete something, the engine has to write first. */
export class DiskReserve {
  readonly #file: string;
  #size: number;

  constructor(file: string) {
    this.#file = file;
    this.#size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  }

  /** Whether the disk has room for more than the reserve. */
  hasRoom(bytes = 0): boolean {
    const { bavail, bsize } = statfsSync(dirname(this.#file));
    return bavail * bsize >= LEFT_FREE + bytes;
  }

  /** Makes it at least so large; false when the disk has no room for that. */
  grow(bytes: number): boolean {
    if (this.#size >= bytes) return true;
    try {
      if (!this.hasRoom(bytes - this.#size)) return false;
      // Many file systems would take next to no space for zeros.
      const filling = randomBytes(MB);
      for (let size = this.#size; size < bytes; size += MB) appendFileSync(this.#file, filling);
      this.#size = statSync(this.#file).size;
    } catch (error) {
      if (!['ENOSPC', 'EDQUOT'].includes((error as NodeJS.ErrnoException).code ?? '')) return true; // does without it
      // There may be no file yet: disks also run out of places for files.
      if (this.#size === 0) this.release();
      else truncateSync(this.#file, this.#size);
      return false;
    }
    return true;
  }

  release(): void {
    rmSync(this.#file, { force: true });
    this.#size = 0;
  }
}
