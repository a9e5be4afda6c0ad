/*
 * Joins the overlap index of a profile with its list of batches into a map of entities. Changes
 * that come through useQuietChanges do two things: they fetch the index again, and those that move
 * records also raise a counter. That counter tells users of this hook that records may differ even
 * where the map looks the same.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { buildEntityMap, type DatasetEntity } from '../../../../shared/dataset-overlap.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { type EntityBusValue, isBatchesChanged, isStale } from '../../../connection/EntityEventBus.tsx';
import { useQuietChanges } from '../../../connection/use-quiet-changes.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { EACH_VISIT } from '../../../lib/query-options.ts';

const REFRESH_PAUSE_MS = 500;
/**
 * One shared map, so that the result keeps its identity until there is data.
 */
const NO_ENTITIES: ReadonlyMap<string, DatasetEntity> = new Map();

/**
 * A change of batches is ruled out first, so it never counts, whatever isStale says of it.
 */
function movesRecords(value: EntityBusValue): boolean {
  if (isBatchesChanged(value)) return false;
  return isStale(value) || ['MERGE', 'SPLIT', 'DELETE'].includes(value.type);
}

/** The entities with records in the datasets. */
export function useDatasetEntities(profileId: string, batches: readonly BatchHistoryEntry[]) {
  const { data, isFetching, refetch } = useQuery({
    queryKey: ['overlap-index', profileId],
    queryFn: () => vandrelBridge().batches.loadOverlapIndex(profileId),
    // Comparing two of 100,000 records takes longer than drawing what hasn't changed.
    structuralSharing: false,
    ...EACH_VISIT,
  });
  useQuietChanges(REFRESH_PAUSE_MS, refetch);
  const [changes, setChanges] = useState(0);
  useQuietChanges(REFRESH_PAUSE_MS, () => setChanges((before) => before + 1), { matters: movesRecords });
  const entities = useMemo(() => (data ? buildEntityMap(batches, data) : NO_ENTITIES), [batches, data]);
  // Fetching again over a filled map isn't loading; over an empty one it is.
  return {
    entities,
    isLoading: isFetching && entities.size === 0,
    /** Counts the times when records moved. */
    changes,
  };
}
