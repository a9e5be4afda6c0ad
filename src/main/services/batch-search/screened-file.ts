import { createHash } from 'node:crypto';
import { statSync } from 'node:fs';
import { basename, extname } from 'node:path';
import { BATCH_SEARCH_MAX_ROWS } from '../../../shared/batch-search-preflight.ts';
import { readDataFile } from '../../file-reader/data-bytes.ts';
import { type IndexedTable, readIndexedRows } from '../../file-reader/read-rows.ts';

export interface ScreenedFile extends IndexedTable {
  fileName: string;
  sizeBytes: number;
  sha256: string;
}

export const sha256Of = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

let last: { key: string; file: ScreenedFile } | undefined;

/** Reads a file with the queries to search. The last one is kept, since it is asked for with each change of its mapping. */
export function readScreenedFile(path: string): ScreenedFile {
  const stats = statSync(path, { throwIfNoEntry: false });
  const key = JSON.stringify([path, stats?.size, stats?.mtimeMs]);
  if (last?.key === key) return last.file;
  last = undefined; // two large files may not fit into memory
  last = { key, file: parseScreenedFile(path) };
  return last.file;
}

/** For a file that is needed once; the one that is kept stays. */
export function parseScreenedFile(path: string): ScreenedFile {
  const bytes = readDataFile(path);
  return {
    fileName: basename(path),
    sizeBytes: bytes.length,
    sha256: sha256Of(bytes),
    ...readIndexedRows(bytes, extname(path).toLowerCase(), BATCH_SEARCH_MAX_ROWS),
  };
}
