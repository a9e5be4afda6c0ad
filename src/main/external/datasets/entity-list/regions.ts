import type { EntityListRow } from '../../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../../shared/ipc-contracts/external.ts';
import { entitySourceSet } from './rows.ts';

/** Whether an entity has exactly the sources of a region, as far as its scope looks at them. */
export function makeRegionMatcher({ include, scope }: OverlapRegion): (row: Pick<EntityListRow, 'sources'>) => boolean {
  const included = new Set(include);
  const lookedAt = scope && new Set(scope);
  return (row) => {
    const sources = entitySourceSet(row).filter((source) => !lookedAt || lookedAt.has(source));
    return sources.length === included.size && sources.every((source) => included.has(source));
  };
}
