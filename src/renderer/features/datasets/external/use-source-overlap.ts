import { useQuery } from '@tanstack/react-query';
import type { DatasetsStatus, ExternalSourceOverlap } from '../../../../shared/external-datasets.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';
import { useLastKnown } from '../../../lib/use-last-known.ts';

/** Whether there is a list on the disk, be it one without sources. */
export const isListed = (overlap: ExternalSourceOverlap | undefined) => overlap?.resultTime !== undefined;

/**
 * How the sources overlap in the list on the disk. While a new list is made, and when that fails, the earlier one is
 * still there to be read.
 */
export function useSourceOverlap(instanceId: string, status: DatasetsStatus | undefined) {
  const result = status?.phase === 'ready' ? String(status.resultTime ?? status.totalCount ?? '') : undefined;
  const listKey = useLastKnown(result) ?? 'earlier';
  const { data, isFetching, refetch } = useQuery({
    queryKey: ['external-datasets', instanceId, listKey, 'overlap'],
    queryFn: () => vandrelBridge().external.datasets.overlap(),
    enabled: status !== undefined && status.phase !== 'checking',
    // Whoever compares some sources goes on with them in the new list. Before the first one there was nothing to keep.
    placeholderData: (last?: ExternalSourceOverlap) => (isListed(last) ? last : undefined),
    meta: { failure: '[external-datasets] overlap failed' },
    ...ONCE_A_VISIT,
  });
  return {
    /** Another one for another list. */
    listKey,
    /** Nothing when it can't be read. */
    overlap: data,
    isLoading: isFetching && data === undefined,
    reload: () => void refetch(),
  };
}
