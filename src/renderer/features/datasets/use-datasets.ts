import { skipToken, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { useQuietChanges } from '../../connection/use-quiet-changes.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';

const REFRESH_PAUSE_MS = 600;
/** The diagrams of 100,000 entities follow the list, which takes a moment each time. */
const LONGEST_WAIT_MS = 5_000;
const NONE: readonly BatchHistoryEntry[] = [];

/**
 * The datasets that a profile holds of one use case, the newest first. They follow the engine. Until they have been read
 * for this view, they may lack the last import.
 */
export function useDatasets(
  profileId: string | undefined,
  useCaseId: UseCaseId,
): { datasets: readonly BatchHistoryEntry[]; isLoading: boolean } {
  const { data, isFetchedAfterMount, refetch } = useQuery({
    queryKey: ['datasets', profileId],
    queryFn: profileId === undefined ? skipToken : () => vandrelBridge().batches.list(profileId),
    ...EACH_VISIT,
  });
  useQuietChanges(REFRESH_PAUSE_MS, refetch, { longestWaitMs: LONGEST_WAIT_MS });
  const datasets = useMemo(() => data?.filter((entry) => entry.useCaseId === useCaseId) ?? NONE, [data, useCaseId]);
  return { datasets, isLoading: !isFetchedAfterMount && profileId !== undefined };
}
