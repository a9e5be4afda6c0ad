/*
 * Answers the file dialog's questions about the disk: what a folder holds, where a typed path
 * leads, and whether a new folder can be made. Expected failures come back as values the page can
 * show, such as `isUnreadable`, 'nowhere' or a `refused` reason, not as exceptions.
 */
import { mkdir, readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, parse, resolve, sep } from 'node:path';
import { mapWithPool } from '../../../shared/pool.ts';
import type {
  FolderEntry,
  FolderListing,
  FolderQuestions,
  FoundPath,
  NewFolderResult,
} from '../../../shared/wire/file-dialog.ts';
import { isWindowsName } from './windows-names.ts';

const STATS_AT_ONCE = 64;

/**
 * Each step builds on the one before: `/home/ida` gives `/`, `/home` and `/home/ida`. The root
 * alone splits into one empty name, which is skipped.
 */
function trailTo(folder: string): FolderListing['trail'] {
  const { root } = parse(folder);
  const trail = [{ name: root, path: root }];
  for (const name of folder.slice(root.length).split(sep)) {
    if (name !== '') trail.push({ name, path: join(trail.at(-1)!.path, name) });
  }
  return trail;
}

async function describe(folder: string, name: string): Promise<FolderEntry | undefined> {
  const path = join(folder, name);
  try {
    const found = await stat(path);
    const isFolder = found.isDirectory();
    // Devices and pipes look like files and hang whoever reads them.
    if (!isFolder && !found.isFile()) return undefined;
    return { name, path, isFolder, isHidden: name.startsWith('.'), size: found.size, modifiedAt: found.mtimeMs };
  } catch {
    // Gone since it was listed, or a link to nowhere.
    return undefined;
  }
}

async function list(folder: string): Promise<FolderListing> {
  const path = resolve(folder);
  const trail = trailTo(path);
  try {
    const entries = await mapWithPool(await readdir(path), STATS_AT_ONCE, (name) => describe(path, name));
    return { path, trail, entries: entries.filter((entry) => entry !== undefined), isUnreadable: false };
  } catch {
    return { path, trail, entries: [], isUnreadable: true };
  }
}

async function kindOf(path: string): Promise<'folder' | 'file' | undefined> {
  try {
    return (await stat(path)).isDirectory() ? 'folder' : 'file';
  } catch {
    return undefined;
  }
}

/**
 * Only where paths are separated by a backslash do the rules of Windows apply.
 */
const isPossible = (name: string) => sep === '/' || isWindowsName(name);

async function find(folder: string, typed: string): Promise<FoundPath> {
  // The file manager of Windows copies paths in quotes, which no name there can have.
  const text = sep === '\\' ? typed.replaceAll('"', '') : typed;
  // `~` counts as the home folder only when alone or before a slash, so `~notes` stays a name. An
  // absolute path replaces `folder`.
  const path = resolve(folder, text.replace(/^~(?=$|[\\/])/, homedir()));
  if (path !== parse(path).root && !isPossible(basename(path))) return { path, is: 'bad-name' };
  const is = await kindOf(path);
  if (is) return { path, is };
  // With `/home/ida` there, `/home/ida/new.csv` is 'nothing' and could be created, while
  // `/home/ida/gone/new.csv` is 'nowhere'.
  return { path, is: (await kindOf(dirname(path))) === 'folder' ? 'nothing' : 'nowhere' };
}

async function create(folder: string, name: string): Promise<NewFolderResult> {
  // A name with a separator differs from its basename, as `a/b` does from `b`, so the new folder
  // lies directly in `folder`.
  if (name === '' || name === '.' || name === '..' || basename(name) !== name || !isPossible(name)) {
    return { refused: 'bad-name' };
  }
  const path = join(folder, name);
  try {
    // Not recursive, since that would succeed silently for a folder that exists.
    await mkdir(path);
    return { path };
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EEXIST') return { refused: 'exists' };
    return { refused: code === 'EACCES' || code === 'EPERM' || code === 'EROFS' ? 'not-allowed' : 'bad-name' };
  }
}

export const folders: FolderQuestions = { list, find, create };
