/*
 * Answers the page's request for the license agreement from a text file in the resources folder.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { log } from '../logger.ts';
import { resourcesDir } from '../program-files.ts';
import type { Registry } from './registry.ts';

const eulaFile = join(resourcesDir, 'legal', 'EULA.txt');

async function loadEula(): Promise<string> {
  try {
    return await readFile(eulaFile, 'utf8');
  } catch (error) {
    log.warn('[legal] failed to read', eulaFile, error);
    return 'The license agreement could not be loaded.';
  }
}

export function registerLegalHandlers({ handle }: Registry): void {
  // Holds the promise, not the text, so overlapping calls share one read. The fallback sentence is
  // kept too: after a failed read the file is not tried again.
  let eula: Promise<string> | undefined;
  handle('legal.getEula', () => {
    eula ??= loadEula();
    return eula;
  });
}
