import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { writeAtomic } from '../write-atomic.ts';
import { defaultDataDir } from './profile-dirs.ts';

/**
 * Several profiles, settings files and computers may know one folder of records. Each leaves its name in this file beside
 * them, and only the last one may delete them.
 */
export const KEEPERS_FILE = '.vandrel-data';
const TITLE = 'Vandrel Amblet keeps the records of these profiles here, and deletes them with the last one:';
/** Whoever had records there before anybody was named. Nobody can tell whether they still need them. */
const UNKNOWN = 'unknown';

/** Tells of all folders that a profile had: its settings know the one of today only. */
export const usedFoldersPath = (profileId: string) => join(defaultDataDir(profileId), 'data-folders.json');

/** A copy of the settings holds the same profile, with the same id, but not the same folder. */
export async function keeperName(profileId: string): Promise<string> {
  const own = defaultDataDir(profileId);
  await mkdir(own, { recursive: true }).catch(() => {});
  const place = await stat(own, { bigint: true }).catch(() => null);
  // Without a folder of its own, nothing tells it from others: it is nobody who is named.
  return `${profileId} ${place ? `${place.ino}-${place.birthtimeNs}` : crypto.randomUUID()}`;
}

/** Null without the file; older versions left it without names. */
export async function namedKeepers(folder: string): Promise<string[] | null> {
  const text = await readFile(join(folder, KEEPERS_FILE), 'utf8').catch(() => null);
  return text === null ? null : text.split('\n').slice(1).filter(Boolean);
}

/** All who may have records in a folder. `wasReady`: whether the profile's engine has ever worked. */
export async function keepersOf(
  folder: string,
  profileId: string,
  { wasReady }: { wasReady: boolean },
): Promise<string[]> {
  const named = await namedKeepers(folder);
  if (named?.length) return named;
  const isOwn = wasReady && named !== null && (await hasBegun(folder, profileId));
  return [isOwn ? await keeperName(profileId) : UNKNOWN];
}

/** Older versions wrote both files in one go where a profile was the first in a folder. */
async function hasBegun(folder: string, profileId: string): Promise<boolean> {
  const marked = await stat(join(folder, KEEPERS_FILE));
  const listed = await stat(usedFoldersPath(profileId)).catch(() => null);
  // Some file systems keep even seconds only.
  return listed !== null && Math.abs(marked.mtimeMs - listed.birthtimeMs) < 3_000;
}

const textOf = (keepers: Iterable<string>) => [TITLE, ...keepers, ''].join('\n');

export async function writeKeepers(folder: string, keepers: Iterable<string>): Promise<void> {
  await writeAtomic(join(folder, KEEPERS_FILE), textOf(keepers));
}

/** For a folder without records. Of two that begin there at once, one is named; the other follows once it has got in. */
export async function beginKeeping(folder: string, profileId: string): Promise<void> {
  const file = join(folder, KEEPERS_FILE);
  if ((await namedKeepers(folder))?.length === 0) await rm(file);
  await writeFile(file, textOf([await keeperName(profileId)]), { flag: 'wx' });
}

/** Whether anybody else has records in a profile's own folder, or in one within it. */
export async function isKeptByOthers(profileId: string): Promise<boolean> {
  const own = defaultDataDir(profileId);
  const files = await readdir(own, { recursive: true }).catch(() => []);
  const keepers = await Promise.all(
    files.filter((file) => basename(file) === KEEPERS_FILE).map((file) => namedKeepers(join(own, dirname(file)))),
  );
  const name = await keeperName(profileId);
  return keepers.flat().some((keeper) => keeper !== null && ![name, UNKNOWN].includes(keeper));
}
