import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { filledText } from '../../shared/ipc-contracts/common.ts';
import { isFolder } from '../is-folder.ts';

/** The argument of every tool whose answer may go into a file. */
export const savePathArgument = filledText
  .optional()
  .describe('Writes the result to this file, or into this folder, and answers only where it is. ~ is the home folder.');

/** `~` is the user's home folder; what isn't absolute lies in the folder in which the program was started. */
export function expandPath(path: string): string {
  return /^~(?=$|[\\/])/.test(path) ? join(homedir(), path.slice(2)) : resolve(path);
}

/** A folder, or what is written like one, gets a file of the default name. */
export async function resolveSavePath(savePath: string, fileName: string): Promise<string> {
  // Agents write Windows paths on other systems too, where a backslash at the end would belong to the name.
  if (/[\\/]$/.test(savePath)) return join(expandPath(savePath.replace(/[\\/]+$/, '/')), fileName);
  const path = expandPath(savePath);
  return (await isFolder(path)) ? join(path, fileName) : path;
}
