import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders';
const NAMES = { DESKTOP: 'Desktop', DOCUMENTS: 'Personal', DOWNLOAD: '{374DE290-123F-4565-9164-39C4925E467B}' };
const ANSWER_MS = 1_000;

export type FolderName = keyof typeof NAMES;

/** The folder's path by what was exported of the registry. */
export function exportedFolder(exported: string, folder: FolderName): string | undefined {
  const start = `"${NAMES[folder]}"="`;
  const line = exported.split(/\r?\n/).find((text) => text.startsWith(start));
  return line?.slice(start.length, -1).replaceAll('\\\\', '\\');
}

function exportKey(): string {
  const folder = mkdtempSync(join(tmpdir(), 'vandrel-folders-'));
  try {
    // Into a file, which is Unicode; what the command prints depends on the country.
    const file = join(folder, 'folders.reg');
    execFileSync('reg.exe', ['export', KEY, file, '/y'], { stdio: 'ignore', timeout: ANSWER_MS, windowsHide: true });
    return readFileSync(file, 'utf16le');
  } catch {
    return '';
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

let exported: string | undefined;

/** Where Windows keeps the folder: OneDrive often takes the desktop and the documents to itself. */
export function windowsFolder(folder: FolderName): string | undefined {
  exported ??= exportKey();
  return exportedFolder(exported, folder);
}
