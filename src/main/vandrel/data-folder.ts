import { existsSync, statSync } from 'node:fs';
import { mkdir, readFile, realpath, rm, rmdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { messageOf } from '../../shared/error-message.ts';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { persistence } from '../persistence/index.ts';
import { writeAtomic } from '../write-atomic.ts';
import {
  beginKeeping,
  isKeptByOthers,
  KEEPERS_FILE,
  keeperName,
  keepersOf,
  namedKeepers,
  usedFoldersPath,
  writeKeepers,
} from './folder-keepers.ts';
import { defaultDataDir } from './profile-dirs.ts';
import { recordIndexPath } from './record-index-file.ts';

const RECORDS_FILE = 'engine.db';
/** All that an engine writes. The user may keep other things in the folder. */
const ENGINE_FILES = [RECORDS_FILE, 'engine.db-wal', 'engine.db-shm', 'engine.db-journal', 'engine.db-reserve'];

type WithData = Pick<Profile, 'id' | 'dataDir'>;

/** What is typed may begin with "~" or with no root at all. The folder must not hang on where the program is started from. */
export function absoluteFolder(typed: string): string {
  return resolve(homedir(), typed.replace(/^~(?=[\\/]|$)/, homedir()));
}

/** Where a profile's engine keeps its records. */
function dataFolder({ id, dataDir }: WithData): string {
  return dataDir ? absoluteFolder(dataDir) : defaultDataDir(id);
}

async function readUsedFolders(profileId: string): Promise<string[]> {
  return readFile(usedFoldersPath(profileId), 'utf8')
    .then(JSON.parse)
    .catch(() => []);
}

/** Whether the engine's file has gone from a folder that it was in, or was emptied there. */
async function hasLostRecords({ id, dataDir }: WithData, folder: string): Promise<boolean> {
  const used = await readUsedFolders(id);
  const wasUsed = dataDir ? used.includes(folder) : used.length === 0;
  const size = statSync(join(folder, RECORDS_FILE), { throwIfNoEntry: false })?.size;
  // Older versions listed folders before the engine began there, and left a file without names in them.
  const isGone = size === 0 || (size === undefined && (await namedKeepers(folder))?.length !== 0);
  const mayHoldRecords = persistence.sumRecordsForProfile(id) > 0 || (dataDir !== undefined && !existsSync(folder));
  return wasUsed && isGone && mayHoldRecords;
}

/** The folder that a profile's engine is about to use. One that can't be made is for the engine to report. */
export async function openDataFolder(profile: WithData): Promise<string> {
  const folder = dataFolder(profile);
  // An engine that began anew there would look as if all records were lost, and later stand in the way of the old data.
  if (await hasLostRecords(profile, folder)) {
    throw new Error(`The file with this profile's records is gone: ${join(folder, RECORDS_FILE)}`);
  }
  try {
    await mkdir(folder, { recursive: true });
    if (profile.dataDir && !existsSync(join(folder, RECORDS_FILE))) await beginKeeping(folder, profile.id);
  } catch {}
  return folder;
}

/** To be called when a profile's engine works in its folder, before it is given records. No other engine can then. */
export async function keepDataFolder(profile: WithData): Promise<void> {
  if (!profile.dataDir) return;
  const folder = dataFolder(profile);
  const name = await keeperName(profile.id);
  const named = await namedKeepers(folder);
  if (!named?.includes(name)) {
    const keepers = new Set(await keepersOf(folder, profile.id, { wasReady: true })).add(name);
    await writeKeepers(folder, keepers).catch((error) => {
      // The last of those who are named would delete its records with theirs.
      if (named?.length) throw error;
    });
  }
  const used = await readUsedFolders(profile.id);
  if (used.includes(folder)) return;
  await writeAtomic(usedFoldersPath(profile.id), JSON.stringify([...used, folder])).catch(() => {});
}

/** What a removed profile has left on the disk, and why. */
export interface KeptFolder {
  folder: string;
  reason: string;
}

const IS_SHARED = 'somebody else may have records there';

/**
 * Deletes what a removed profile leaves on disk: its data in every folder that was chosen for it, and its own folder.
 * Keeps what may belong to somebody else.
 */
export async function removeProfileFolders(profile: WithData, others: readonly WithData[]): Promise<KeptFolder[]> {
  const own = defaultDataDir(profile.id);
  const inUse = await Promise.all(
    others.flatMap(({ id, dataDir }) =>
      [dataFolder({ id, dataDir }), defaultDataDir(id)].map(async (folder) => ({ id, path: await realPath(folder) })),
    ),
  );
  const kept: KeptFolder[] = [];
  const keep = (folder: string, reason: string) => void kept.push({ folder, reason });
  const remove = (folder: string, removal: Promise<void>) => removal.catch((error) => keep(folder, messageOf(error)));

  const name = await keeperName(profile.id);
  for (const folder of new Set([...(await readUsedFolders(profile.id)), dataFolder(profile)])) {
    if (folder === own || !existsSync(folder)) continue;
    const path = await realPath(folder);
    const heirs = inUse.filter((other) => other.path === path).map(({ id }) => keeperName(id));
    const keepers = await keepersOf(folder, profile.id, { wasReady: existsSync(recordIndexPath(profile.id)) });
    const remaining = new Set([...keepers, ...(await Promise.all(heirs))]);
    remaining.delete(name);
    if (remaining.size === 0) {
      await remove(folder, removeEngineFiles(folder));
      continue;
    }
    if (keepers.includes(name)) await writeKeepers(folder, remaining).catch(() => {});
    if (existsSync(join(folder, RECORDS_FILE))) keep(folder, IS_SHARED);
  }
  // Last, since it tells of the other folders.
  const realOwn = await realPath(own);
  if (inUse.some(({ path }) => holds(realOwn, path)) || (await isKeptByOthers(profile.id))) keep(own, IS_SHARED);
  else await remove(own, rm(own, { recursive: true, force: true, maxRetries: 3 }));
  return kept;
}

async function removeEngineFiles(folder: string): Promise<void> {
  // The names go last: until then another attempt finds the rest.
  for (const name of [...ENGINE_FILES, KEEPERS_FILE]) await rm(join(folder, name), { force: true, maxRetries: 3 });
  await rmdir(folder).catch(() => {}); // holds something else
}

/** As the file system knows it: a link or another spelling may lead to the same folder. */
async function realPath(folder: string): Promise<string> {
  const parent = dirname(folder);
  return realpath(folder).catch(async () =>
    parent === folder ? folder : join(await realPath(parent), basename(folder)),
  );
}

function holds(folder: string, inner: string): boolean {
  const path = relative(folder, inner);
  return path !== '..' && !path.startsWith(`..${sep}`) && !isAbsolute(path);
}
