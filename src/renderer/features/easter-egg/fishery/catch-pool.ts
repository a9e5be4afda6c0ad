import { vandrelBridge } from '../../../lib/bridge.ts';
import type { Catch } from './catch.ts';
import type { Random } from './minigame.ts';

/** Of an external instance, so many of the largest entities and so many from anywhere in its list. */
const EXTERNAL_BIGGEST = 100;
const EXTERNAL_RANDOM = 200;

const catches = (sizes: ReadonlyMap<string, number>): Catch[] =>
  Array.from(sizes, ([id, size]) => ({ id, size, label: null }));

/** The entities of a local profile. */
export async function localPool(profileId: string): Promise<Catch[]> {
  const sizes = new Map<string, number>();
  for (const counts of Object.values(await vandrelBridge().batches.loadOverlapIndex(profileId))) {
    for (const entityId in counts) sizes.set(entityId, (sizes.get(entityId) ?? 0) + counts[entityId]!);
  }
  return catches(sizes);
}

/** Some entities of the connected instance, if their list is there: to build it takes minutes. */
export async function externalPool(random: Random): Promise<Catch[]> {
  const { datasets } = vandrelBridge().external;
  const { phase, totalCount } = await datasets.status();
  if (phase !== 'ready' || !totalCount) return [];
  const anywhere = Math.floor(random() * Math.max(0, totalCount - EXTERNAL_RANDOM));
  const pages = await Promise.all([
    datasets.page({ offset: 0, limit: EXTERNAL_BIGGEST, dir: 'desc' }),
    datasets.page({ offset: anywhere, limit: EXTERNAL_RANDOM, dir: 'desc' }),
  ]);
  return catches(new Map(pages.flatMap(({ rows }) => rows.map(({ entityId, size }) => [entityId, size]))));
}
