import { constants } from 'node:buffer';
import { closeSync, fstatSync, openSync, readFileSync, readSync } from 'node:fs';
import { basename } from 'node:path';
import { FileProblem, isFileProblem } from './file-problem.ts';

/** The bytes of a data file: all in memory, or on disk until they are needed. */
export interface DataBytes {
  readonly length: number;
  subarray(start: number, end: number): Uint8Array;
}

/** What has more bytes can't become one text. */
export const MAX_TEXT_BYTES = constants.MAX_STRING_LENGTH;

/** A file of any length, of which only the bytes are read that are asked for. */
export function fileBytes(path: string): DataBytes {
  const reading = <Result>(read: (file: number) => Result): Result =>
    explained(path, () => {
      const file = openSync(path, 'r');
      try {
        return read(file);
      } finally {
        closeSync(file);
      }
    });
  const { ino, mtimeMs, size } = reading((file) => fstatSync(file));
  return {
    length: size,
    subarray: (start, end) =>
      reading((file) => {
        // Rows of two versions of a file would make records that nobody wrote.
        const found = fstatSync(file);
        if (found.ino !== ino || found.mtimeMs !== mtimeMs) throw new FileProblem('changed', { file: basename(path) });
        const bytes = Buffer.allocUnsafe(Math.max(0, Math.min(end, size) - start));
        for (let at = 0, count = 1; at < bytes.length; at += count) {
          count = readSync(file, bytes, at, bytes.length - at, start + at);
          if (count === 0) throw new FileProblem('changed', { file: basename(path) });
        }
        return bytes;
      }),
  };
}

export const readDataFile = (path: string): Buffer => explained(path, () => readFileSync(path));

const REASONS = { ENOENT: 'gone', EISDIR: 'folder', ERR_FS_FILE_TOO_LARGE: 'tooLarge' } as const;

/** Says what is wrong with a file that can't be read, in words for people. */
function explained<Result>(path: string, read: () => Result): Result {
  try {
    return read();
  } catch (error) {
    if (isFileProblem(error)) throw error;
    const { code = '' } = error as NodeJS.ErrnoException;
    throw new FileProblem(REASONS[code as keyof typeof REASONS] ?? 'unreadable', { file: basename(path) });
  }
}
