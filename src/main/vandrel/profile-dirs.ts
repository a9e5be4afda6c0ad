import { join } from 'node:path';
import { appDataDir } from '../app-data-dir.ts';

/**
 * Ids come from the page and from files, and become folders that are deleted with all they hold:
 * ".." would take the folder above along.
 */
export function pathSegment(id: string): string {
  if (id === '' || id === '.' || id === '..' || /[/\\:\0]/.test(id)) {
    throw new Error(`not a folder name: ${JSON.stringify(id)}`);
  }
  return id;
}

const profilesDir = join(appDataDir, 'profiles');

/** A local profile's folder, whether or not its engine keeps its data there. Nothing is created. */
export function defaultDataDir(profileId: string): string {
  return join(profilesDir, pathSegment(profileId));
}

export function batchDir(profileId: string, batchId: string): string {
  return join(defaultDataDir(profileId), 'batches', pathSegment(batchId));
}
