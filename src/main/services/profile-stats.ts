import { stat } from 'node:fs/promises';
import type { ProfileCounts } from '../../shared/ipc-contracts/profiles.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { entityStream } from '../vandrel/entity-stream.ts';
import { readRecordIndex, recordIndexPath } from '../vandrel/record-index-file.ts';

/** By profile, for the record index as it was then: counting reads all of it. */
const diskCounts = new Map<string, { stamp: string; count: Promise<number> }>();

async function countEntities(profileId: string): Promise<number> {
  const entries = await readRecordIndex(profileId);
  return new Set(Array.from(entries.values(), ({ entityId }) => entityId)).size;
}

/** The entities that a profile had when its record index was written; null without one. */
export async function countOnDisk(profileId: string): Promise<number | null> {
  try {
    const { mtimeMs, size } = await stat(recordIndexPath(profileId));
    const stamp = `${mtimeMs}:${size}`;
    let known = diskCounts.get(profileId);
    if (known?.stamp !== stamp) {
      known = { stamp, count: countEntities(profileId) };
      diskCounts.set(profileId, known);
    }
    return await known.count;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
      log.warn(`[profile-stats] cannot read the record index of ${profileId}`, error);
    }
    return null;
  }
}

export async function profileStatsOf(profileId: string): Promise<ProfileCounts> {
  const { records, entityIds } = persistence.getProfileStats(profileId);
  const count = entityStream.entityCount(profileId) ?? (await countOnDisk(profileId));
  // The list of older versions holds as long as no index knows better.
  return { records, entities: count || entityIds.length };
}

/** Drops the lists of entity ids that a record index has replaced. */
export async function emptyEntityIdLists(): Promise<void> {
  const replaced: string[] = [];
  for (const [profileId, { entityIds }] of Object.entries(persistence.listProfileStats())) {
    if (entityIds.length > 0 && ((await countOnDisk(profileId)) ?? 0) > 0) replaced.push(profileId);
  }
  if (replaced.length > 0) persistence.emptyEntityIdLists(replaced);
}
