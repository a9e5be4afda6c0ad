/*
 * Collects the shortcuts a file dialog offers: the home folder and the usual folders in it, the
 * root of the file system, and the drives. The system is asked first where it keeps a folder, the
 * English name under home is the fallback, and what doesn't exist is left out.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { homedir, userInfo } from 'node:os';
import { basename, join } from 'node:path';
import type { Place } from '../../../shared/wire/file-dialog.ts';
import { isFolder } from '../../is-folder.ts';
import { type FolderName, windowsFolder } from './windows-folders.ts';

/** Linux desktops name these folders in the user's language, and say so in a file of shell assignments. */
function linuxFolder(key: FolderName): string | undefined {
  try {
    const file = join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'user-dirs.dirs');
    // The line `XDG_DESKTOP_DIR="$HOME/Schreibtisch"` gives `/home/ida/Schreibtisch` for the home
    // folder `/home/ida`. A missing file or line gives undefined, and the caller falls back.
    const [, path] = new RegExp(`^XDG_${key}_DIR="(.+)"`, 'm').exec(readFileSync(file, 'utf8')) ?? [];
    return path?.replace('$HOME', homedir());
  } catch {
    return undefined;
  }
}

function childFolders(folder: string): string[] {
  try {
    return readdirSync(folder).map((name) => join(folder, name));
  } catch {
    return [];
  }
}

async function windowsDrives(): Promise<string[]> {
  // Every letter is tried, and the results keep the order of the letters.
  const drives = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', (letter) => `${letter}:\\`);
  const areThere = await Promise.all(drives.map(isFolder));
  return drives.filter((_, index) => areThere[index]);
}

/** Sticks and other disks, where the system shows them. */
async function drives(): Promise<string[]> {
  switch (process.platform) {
    case 'win32':
      return windowsDrives();
    case 'darwin':
      return childFolders('/Volumes');
    default:
      // Which of the two is used depends on the distribution; one that is missing adds nothing.
      return [`/media/${userInfo().username}`, `/run/media/${userInfo().username}`].flatMap(childFolders);
  }
}

function usualFolders(): Place[] {
  const home = homedir();
  const systemFolder = process.platform === 'win32' ? windowsFolder : linuxFolder;
  const usual: Place[] = [
    { kind: 'home', name: basename(home), path: home },
    { kind: 'desktop', name: 'Desktop', path: systemFolder('DESKTOP') ?? join(home, 'Desktop') },
    { kind: 'documents', name: 'Documents', path: systemFolder('DOCUMENTS') ?? join(home, 'Documents') },
    { kind: 'downloads', name: 'Downloads', path: systemFolder('DOWNLOAD') ?? join(home, 'Downloads') },
  ];
  // A folder that was turned off is set to the home folder itself.
  return usual.filter(({ kind, path }) => (kind === 'home' || path !== home) && existsSync(path));
}

/**
 * The home folder stands in when the downloads folder is turned off or gone.
 */
export const downloadsFolder = (): string => usualFolders().find(({ kind }) => kind === 'downloads')?.path ?? homedir();

/**
 * Windows has no single root above its drives, so it gets no 'computer' entry. A drive such as
 * `C:\` has an empty basename and is named by its whole path.
 */
export async function places(): Promise<Place[]> {
  return [
    ...usualFolders(),
    ...(process.platform === 'win32' ? [] : [{ kind: 'computer' as const, name: '/', path: '/' }]),
    ...(await drives()).map((path) => ({ kind: 'drive' as const, name: basename(path) || path, path })),
  ];
}
