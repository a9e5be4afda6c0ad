import { join } from 'node:path';
import { isExternalProfileId } from '../../shared/profile-ids.ts';
import { appDataDir } from '../app-data-dir.ts';

const profilesDir = join(appDataDir, 'profiles');
const EXTERNAL_PREFIX = 'ext-';

/**
 * Ids come from the page and from files, and become folders that are deleted with all they hold:
 * ".." would take the folder above along.
 */
export function pathSegment(id: string): string {
  if (!/^[\w-]+$/.test(id)) throw new Error(`not a folder name: ${JSON.stringify(id)}`);
  return id;
}

/** A local profile's folder, whether or not its engine keeps its data there. Nothing is created. */
export function defaultDataDir(profileId: string): string {
  if (profileId.startsWith(EXTERNAL_PREFIX)) throw new Error(`not a local profile id: ${JSON.stringify(profileId)}`);
  return join(profilesDir, pathSegment(profileId));
}

/** What is kept on disk about an external instance. */
export function externalInstanceDir(instanceId: string): string {
  if (!isExternalProfileId(instanceId)) throw new Error(`not an external profile id: ${JSON.stringify(instanceId)}`);
  return join(profilesDir, EXTERNAL_PREFIX + instanceId);
}

/** A copy of the rules that an external instance runs by. */
export function externalRuleConfigPath(instanceId: string): string {
  return join(externalInstanceDir(instanceId), 'rule-config.json');
}

export function batchesDir(profileId: string): string {
  return join(defaultDataDir(profileId), 'batches');
}

export function batchDir(profileId: string, batchId: string): string {
  return join(batchesDir(profileId), pathSegment(batchId));
}
