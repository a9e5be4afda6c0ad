import { dirname, isAbsolute, join } from 'node:path';
import { isFolder } from './is-folder.ts';
import { log } from './logger.ts';
import { persistence } from './persistence/index.ts';

/** Where the next dialog opens: at an absolute proposal, else in the folder of the last one; undefined leaves it open. */
export async function startPath(proposed?: string): Promise<string | undefined> {
  const remembered = persistence.getLastDialogFolder();
  if ((proposed && isAbsolute(proposed)) || !remembered || !(await isFolder(remembered))) return proposed;
  return proposed ? join(remembered, proposed) : remembered;
}

export function rememberFolder(folder: string): void {
  try {
    persistence.setLastDialogFolder(folder);
  } catch (error) {
    // On a full disk, say, from which the user may be about to export everything.
    log.warn('[dialogs] the folder could not be remembered', error);
  }
}
export const rememberFile = (file: string): void => rememberFolder(dirname(file));
