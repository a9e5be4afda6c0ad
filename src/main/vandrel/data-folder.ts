import { existsSync } from 'node:fs';
import { mkdir, readdir, realpath, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { defaultDataDir } from './profile-dirs.ts';

/** Tells that a folder of the user's choice held nothing of theirs when an engine first used it. */
const MARKER = '.vandrel-data';
const MARKER_TEXT = 'Vandrel Amblet made this folder for a profile, and deletes it together with that profile.\n';

type WithData = Pick<Profile, 'id' | 'dataDir'>;

/** Where a profile's engine keeps its records. */
function dataFolder({ id, dataDir }: WithData): string {
  return dataDir ? resolve(dataDir) : defaultDataDir(id);
}

/** The folder that a profile's engine is about to use. One that can't be made is for the engine to report. */
export async function openDataFolder(profile: WithData): Promise<string> {
  const folder = dataFolder(profile);
  try {
    const isNew = (await mkdir(folder, { recursive: true })) !== undefined;
    if (profile.dataDir && (isNew || (await readdir(folder)).length === 0)) {
      await writeFile(join(folder, MARKER), MARKER_TEXT);
    }
  } catch {}
  return folder;
}

/**
 * Deletes what a removed profile leaves on disk: its own folder, and the one chosen for its data. Tells what went wrong
 * or was kept because it may hold anything else.
 */
export async function removeProfileFolders(profile: WithData, others: readonly WithData[]): Promise<string[]> {
  const own = defaultDataDir(profile.id);
  const inUse = await Promise.all(
    others.flatMap((other) => [dataFolder(other), defaultDataDir(other.id)]).map(realPath),
  );
  const problems: string[] = [];
  for (const folder of new Set([dataFolder(profile), own])) {
    if (!existsSync(folder)) continue;
    const real = await realPath(folder);
    const isShared = inUse.some((other) => holds(real, other) || holds(other, real));
    const isOurs = folder === own || (existsSync(join(folder, MARKER)) && !holds(real, await realPath(own)));
    if (isOurs && !isShared) {
      await rm(real, { recursive: true, force: true, maxRetries: 3 }).catch((error) => problems.push(error.message));
    } else problems.push(`${folder} was kept: it may hold more than the data of this profile`);
  }
  return problems;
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
