import { existsSync } from 'node:fs';
import { mkdir, readFile, realpath, rm, rmdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { writeAtomic } from '../write-atomic.ts';
import { defaultDataDir } from './profile-dirs.ts';
import { recordIndexPath } from './record-index-file.ts';

/** Tells that a folder of the user's choice held no engine's data when this profile's engine first used it. */
const MARKER = '.vandrel-data';
const MARKER_TEXT = 'Vandrel Amblet keeps the data of a profile here, and deletes it together with that profile.\n';
/** All that an engine writes. The user may keep other things in the folder. */
const ENGINE_FILES = ['engine.db', 'engine.db-wal', 'engine.db-shm', 'engine.db-journal'];

type WithData = Pick<Profile, 'id' | 'dataDir'>;

/** What is typed may begin with "~" or with no root at all. The folder must not hang on where the program is started from. */
export function absoluteFolder(typed: string): string {
  return resolve(homedir(), typed.replace(/^~(?=[\\/]|$)/, homedir()));
}

/** Where a profile's engine keeps its records. */
function dataFolder({ id, dataDir }: WithData): string {
  return dataDir ? absoluteFolder(dataDir) : defaultDataDir(id);
}

/** Kept in a profile's own folder, since its settings know the folder of today only. */
interface UsedFolders {
  /** The last one used comes last. */
  folders: string[];
  /** The one whose records the record index tells of. */
  indexed: string;
}

const usedFoldersPath = (profileId: string) => join(defaultDataDir(profileId), 'data-folders.json');

async function readUsedFolders(profileId: string): Promise<UsedFolders | null> {
  return readFile(usedFoldersPath(profileId), 'utf8').then(JSON.parse, () => null);
}

const writeUsedFolders = (profileId: string, used: UsedFolders) =>
  writeAtomic(usedFoldersPath(profileId), JSON.stringify(used));

/** The folder that a profile's engine is about to use. One that can't be made is for the engine to report. */
export async function openDataFolder(profile: WithData): Promise<string> {
  const folder = dataFolder(profile);
  try {
    await mkdir(folder, { recursive: true });
    if (profile.dataDir && !existsSync(join(folder, 'engine.db'))) await writeFile(join(folder, MARKER), MARKER_TEXT);
    const { folders, indexed } = (await readUsedFolders(profile.id)) ?? { folders: [], indexed: folder };
    if (folders.at(-1) !== folder) {
      const others = folders.filter((other) => other !== folder);
      await writeUsedFolders(profile.id, { folders: [...others, folder], indexed });
    }
  } catch {}
  return folder;
}

/**
 * To be called before the record index is read: one of the folder that the profile had before would show records that its
 * engine doesn't hold.
 */
export async function dropIndexOfFormerFolder(profileId: string): Promise<void> {
  const used = await readUsedFolders(profileId);
  const current = used?.folders.at(-1);
  if (!used || !current || used.indexed === current) return;
  await rm(recordIndexPath(profileId), { force: true });
  await writeUsedFolders(profileId, { ...used, indexed: current });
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
  const used = (await readUsedFolders(profile.id))?.folders ?? [];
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
