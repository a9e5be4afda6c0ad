import type { BatchEntity } from '../../shared/batch-detail.ts';
import { computeGoldenRecord } from '../../shared/golden-record.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { RecentEntityEntry } from '../../shared/ipc-contracts/recents.ts';
import { getUseCaseConfig, type UseCaseId } from '../../shared/use-cases.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { entityLabel } from '../lib/entity-label.ts';
import { suggestSearchParams } from '../lib/suggested-search.ts';

const SEEDED_ENTITIES = 3;

/** A new profile's first import leaves some entities to look at; the largest becomes the most recent one. */
export async function seedRecentEntities(
  profileId: string,
  useCaseId: UseCaseId,
  entities: readonly BatchEntity[],
): Promise<void> {
  const { recentEntity } = vandrelBridge();
  const config = getUseCaseConfig(useCaseId);
  if (!config || entities.length === 0 || (await recentEntity.get(profileId))) return;
  const largest = [...entities].sort((a, b) => b.records.length - a.records.length).slice(0, SEEDED_ENTITIES);
  for (const { id, records } of largest.reverse()) {
    const golden = computeGoldenRecord(records, config);
    const searchParams = suggestSearchParams(golden, config, config);
    await recentEntity.set(profileId, {
      entityId: id,
      recordCount: records.length,
      displayLabel: entityLabel(golden, config) || id,
      openedAt: Date.now(),
      seeded: true,
      ...(searchParams && { searchParams }),
    });
  }
}

/**
 * The entity that was explored last. An import that was cut off could leave none to look at, also when all of its records
 * had arrived by then: that is made up for here.
 */
export async function readRecentEntity(storageKey: string): Promise<RecentEntityEntry | null> {
  const { batches, recentEntity } = vandrelBridge();
  const recent = await recentEntity.get(storageKey);
  const isOver = ({ kind, importState }: BatchHistoryEntry) => kind !== 'direct' && importState !== 'running';
  if (recent || !(await batches.list(storageKey)).some(isOver)) return recent;
  await seedFromOtherDatasets(storageKey).catch((error) => console.error('[home] could not suggest entities', error));
  return recentEntity.get(storageKey);
}

/** The same after a dataset was deleted, which may have held all of them: without any, the profile would look empty. */
export async function seedFromOtherDatasets(profileId: string): Promise<void> {
  const { batches, recentEntity } = vandrelBridge();
  if (await recentEntity.get(profileId)) return;
  for (const { id, useCaseId } of await batches.list(profileId)) {
    const { entities } = await batches.loadDetail(profileId, id);
    if (entities.length > 0) return seedRecentEntities(profileId, useCaseId, entities);
  }
}
