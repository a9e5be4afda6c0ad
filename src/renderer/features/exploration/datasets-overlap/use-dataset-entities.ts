import { useCallback, useState } from 'react';
import { buildEntityMap, type DatasetEntity } from '../../../../shared/dataset-overlap.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useQuietChanges } from '../../../lib/use-quiet-changes.ts';
import { useReading } from '../../../lib/use-reading.ts';
import { type EntityBusValue, isBatchesChanged, isStale } from '../../../providers/EntityEventBus.tsx';

const REFRESH_PAUSE_MS = 500;
const NO_ENTITIES: ReadonlyMap<string, DatasetEntity> = new Map();

/** Other changes reach the list of datasets alone, and with it the entities. */
function movesRecords(value: EntityBusValue): boolean {
  if (isBatchesChanged(value)) return false;
  return isStale(value) || ['MERGE', 'SPLIT', 'DELETE'].includes(value.type);
}

/** The entities with records in the datasets: read again with each new list of these. */
export function useDatasetEntities(profileId: string, batches: readonly BatchHistoryEntry[]) {
  const read = useCallback(
    async () => buildEntityMap(batches, await vandrelBridge().batches.loadOverlapIndex(profileId)),
    [profileId, batches],
  );
  const { value, isReading, readAgain } = useReading(read, '[overlap] failed to load overlap index');
  const [changes, setChanges] = useState(0);
  useQuietChanges(
    REFRESH_PAUSE_MS,
    () => {
      setChanges((before) => before + 1);
      readAgain();
    },
    { matters: movesRecords },
  );
  return {
    entities: value ?? NO_ENTITIES,
    isLoading: isReading && !value?.size,
    /** Counts the times when records moved. */
    changes,
  };
}
