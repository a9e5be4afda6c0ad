import type { RecentEntityEntry } from '../../shared/ipc-contracts/recents.ts';
import { persistence } from '../persistence/index.ts';
import { entityStream } from '../vandrel/entity-stream.ts';
import { isLivingEntity } from '../vandrel/reconcile.ts';
import type { Registry } from './registry.ts';

export function registerRecentEntityHandlers({ handle }: Registry): void {
  handle('recentEntity.get', persistence.getRecentEntity);
  handle('recentEntity.list', persistence.listRecentEntities);
  handle('recentEntity.set', async (key, entry) => {
    if (entry && (await hasEnded(key, entry))) return entry;
    return persistence.setRecentEntity(key, entry);
  });
}

/** A page may still show an entity that has ended just now. Kept after the event that tells so, it would lead nowhere. */
async function hasEnded(key: string, { entityId }: RecentEntityEntry): Promise<boolean> {
  const active = await entityStream.getActive(key);
  return active !== null && !(await isLivingEntity(active.endpointUrl, entityId).catch(() => true));
}
