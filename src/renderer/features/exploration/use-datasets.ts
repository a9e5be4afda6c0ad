import { useCallback, useMemo } from 'react';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useQuietChanges } from '../../lib/use-quiet-changes.ts';
import { useReading } from '../../lib/use-reading.ts';

const REFRESH_PAUSE_MS = 600;
const NONE: readonly BatchHistoryEntry[] = [];

/** The datasets that a profile holds of one use case, the newest first. They follow the engine: each reading is a new list. */
export function useDatasets(
  profileId: string | undefined,
  useCaseId: UseCaseId,
): { datasets: readonly BatchHistoryEntry[]; isLoading: boolean } {
  const read = useCallback(
    async () => (profileId === undefined ? undefined : vandrelBridge().batches.list(profileId)),
    [profileId],
  );
  const { value, isReading, readAgain } = useReading(read, 'Failed to load imported datasets:');
  useQuietChanges(REFRESH_PAUSE_MS, readAgain);
  const datasets = useMemo(() => value?.filter((entry) => entry.useCaseId === useCaseId) ?? NONE, [value, useCaseId]);
  return { datasets, isLoading: isReading && value === undefined };
}
