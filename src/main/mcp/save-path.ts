import { access, constants, readlink, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import { filledText } from '../../shared/ipc-contracts/common.ts';
import { isFolder } from '../is-folder.ts';

/** A file to read. Agents work in a folder of their own: what they call by its name alone may be another file here. */
export const filePathArgument = filledText.refine(isAbsolute, 'must be an absolute path');

/** The argument of every tool whose answer may go into a file. */
export const savePathArgument = filledText
  .optional()
  .describe('Writes the result to this file, or into this folder, and answers only where it is. ~ is the home folder.');

/** `~` is the user's home folder; what isn't absolute lies in the folder in which the program was started. */
export function expandPath(path: string): string {
  return /^~(?=$|[\\/])/.test(path) ? join(homedir(), path.slice(2)) : resolve(path);
}

/** A folder, or what is written like one, gets a file of the default name. A link stays: what it leads to is written. */
export async function resolveSavePath(savePath: string, fileName: string): Promise<string> {
  const path = await linkedFile(await namedFile(savePath, fileName));
  const found = await stat(path).catch(() => null);
  // A file would take the place of the device, for all programs.
  if (found && !found.isFile()) throw new Error(`${path} is neither a file nor a folder.`);
  return path;
}

async function namedFile(savePath: string, fileName: string): Promise<string> {
  // Agents write Windows paths on other systems too, where a backslash at the end would belong to the name.
  if (/[\\/]$/.test(savePath)) return join(expandPath(savePath.replace(/[\\/]+$/, '/')), fileName);
  const path = expandPath(savePath);
  return (await isFolder(path)) ? join(path, fileName) : path;
}

const MAX_LINKS = 40;

/** Also where nothing is there yet. */
async function linkedFile(path: string, links = 0): Promise<string> {
  const target = await readlink(path).catch(() => null);
  if (target === null) return path;
  if (links === MAX_LINKS) throw new Error(`${path} is a link that leads to itself.`);
  // From where the link really lies: its folder may be reached by a link, too.
  const folder = await realpath(dirname(path));
  return linkedFile(resolve(folder, target), links + 1);
}

/** For what takes long: a file that couldn't be written in the end is refused before. */
export async function requireWritable(path: string): Promise<void> {
  const folder = dirname(path);
  const found = await stat(folder).catch(() => null);
  if (!found && folder !== path) return requireWritable(folder); // it is made together with the file
  if (!found?.isDirectory()) throw new Error(`${folder} is no folder.`);
  await access(folder, constants.W_OK);
}
