import { existsSync, statSync } from 'node:fs';
import { mkdir, readFile, realpath, rm, rmdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { persistence } from '../persistence/index.ts';
import { writeAtomic } from '../write-atomic.ts';
import { defaultDataDir } from './profile-dirs.ts';

/** Tells that a folder of the user's choice held no engine's data when this profile's engine first used it. */
const MARKER = '.vandrel-data';
const MARKER_TEXT = 'Vandrel Amblet keeps the data of a profile here, and deletes it together with that profile.\n';
const RECORDS_FILE = 'engine.db';
/** All that an engine writes. The user may keep other things in the folder. */
const ENGINE_FILES = [RECORDS_FILE, 'engine.db-wal', 'engine.db-shm', 'engine.db-journal'];

type WithData = Pick<Profile, 'id' | 'dataDir'>;

/** What is typed may begin with "~" or with no root at all. The folder must not hang on where the program is started from. */
export function absoluteFolder(typed: string): string {
  return resolve(homedir(), typed.replace(/^~(?=[\\/]|$)/, homedir()));
}

/** Where a profile's engine keeps its records. */
function dataFolder({ id, dataDir }: WithData): string {
  return dataDir ? absoluteFolder(dataDir) : defaultDataDir(id);
}

/** Tells of all folders that a profile had: its settings know the one of today only. */
const usedFoldersPath = (profileId: string) => join(defaultDataDir(profileId), 'data-folders.json');

async function readUsedFolders(profileId: string): Promise<string[]> {
  return readFile(usedFoldersPath(profileId), 'utf8')
    .then(JSON.parse)
    .catch(() => []);
}

/** Whether the engine's file has gone from a folder that it was in, or was emptied there. */
function hasLostRecords({ id, dataDir }: WithData, folder: string, used: readonly string[]): boolean {
  const wasUsed = dataDir ? used.includes(folder) : used.length === 0;
  const size = statSync(join(folder, RECORDS_FILE), { throwIfNoEntry: false })?.size;
  // The marker goes with the drive. It stays alone where the engine never got to begin.
  const isGone = size === 0 || (size === undefined && !existsSync(join(folder, MARKER)));
  const mayHoldRecords = persistence.sumRecordsForProfile(id) > 0 || (dataDir !== undefined && !existsSync(folder));
  return wasUsed && isGone && mayHoldRecords;
}

/** The folder that a profile's engine is about to use. One that can't be made is for the engine to report. */
export async function openDataFolder(profile: WithData): Promise<string> {
  const folder = dataFolder(profile);
  const used = await readUsedFolders(profile.id);
  // An engine that began anew there would look as if all records were lost, and later stand in the way of the old data.
  if (hasLostRecords(profile, folder, used)) {
    throw new Error(
      `The file with this profile's records is gone: ${join(folder, RECORDS_FILE)}. Connect its drive or put it back. Without it, export the profile's data and import it into a new profile.`,
    );
  }
  try {
    await mkdir(folder, { recursive: true });
    if (!profile.dataDir) return folder;
    if (!existsSync(join(folder, RECORDS_FILE))) await writeFile(join(folder, MARKER), MARKER_TEXT);
    if (!used.includes(folder)) await writeAtomic(usedFoldersPath(profile.id), JSON.stringify([...used, folder]));
  } catch {}
  return folder;
}

/**
 * Deletes what a removed profile leaves on disk: its data in every folder that was chosen for it, and its own folder.
 * Tells what went wrong or was kept because it may belong to something else.
 */
export async function removeProfileFolders(profile: WithData, others: readonly WithData[]): Promise<string[]> {
  const own = defaultDataDir(profile.id);
  const inUse = await Promise.all(
    others.flatMap((other) => [dataFolder(other), defaultDataDir(other.id)]).map(realPath),
  );
  const used = await readUsedFolders(profile.id);
  const problems: string[] = [];
  const report = (error: Error) => void problems.push(error.message);

  for (const folder of new Set([...used, dataFolder(profile)])) {
    if (folder === own || !existsSync(folder)) continue;
    if (existsSync(join(folder, MARKER)) && !inUse.includes(await realPath(folder))) {
      await removeEngineFiles(folder).catch(report);
    } else problems.push(`${folder} was kept: its data may belong to something else`);
  }
  // Last, since it tells of the other folders.
  const realOwn = await realPath(own);
  if (inUse.some((other) => holds(realOwn, other))) problems.push(`${own} was kept: another profile uses it`);
  else await rm(own, { recursive: true, force: true, maxRetries: 3 }).catch(report);
  return problems;
}

async function removeEngineFiles(folder: string): Promise<void> {
  // The marker goes last: until then another attempt finds the rest.
  for (const name of [...ENGINE_FILES, MARKER]) await rm(join(folder, name), { force: true, maxRetries: 3 });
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
