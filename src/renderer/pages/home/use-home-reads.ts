import { keepPreviousData, type QueryKey, useQuery } from '@tanstack/react-query';
import type { InstanceDetails } from '../../../shared/saas-account.ts';
import { useActiveConnection, useConnectionStorageKey } from '../../connection/active-connection.ts';
import { useRefreshAfterEvents } from '../../connection/refresh-after-events.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { readDatasets } from '../../datasets/capacity.ts';
import { readRecentEntity } from '../../datasets/seed-recent-entities.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import type { HomeReads } from './home-facts.ts';

const HOME_KEY = 'home';

interface Reads extends HomeReads {
  details: InstanceDetails | null;
  /** The first answers are still to come. */
  isWaiting: boolean;
}

export function useHomeReads(): Reads {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const { profiles, ready } = useVandrel();
  useRefreshAfterEvents(HOME_KEY);

  const profileId = connection.kind === 'local' ? connection.profile.id : null;
  const instance = connection.kind === 'external' ? connection.instance : null;
  // The cloud account knows nothing of a deployment that the user runs.
  const cloudId = instance && instance.origin !== 'unmanaged' ? instance.instanceId : null;
  const profileIds = profiles.map(({ id }) => id);
  const { profileStats, saas } = vandrelBridge();

  // Of these two the last answer stands until the next one comes: without any, the page would look empty for a moment.
  const recent = useRead([HOME_KEY, 'recent-entity'], storageKey, readRecentEntity, keepPreviousData);
  const datasetsOf = connection.kind === 'external' ? null : profileIds.join();
  const datasets = useRead([HOME_KEY, 'datasets'], datasetsOf, () => readDatasets(profileIds), keepPreviousData);
  const stats = useRead([HOME_KEY, 'stats'], profileId, profileStats.get);
  const metrics = useRead(['home-instance', 'metrics'], cloudId, saas.instanceMetrics);
  const details = useRead(['home-instance', 'details'], cloudId, saas.instanceDetails);
  return {
    recentEntityId: recent.value?.entityId ?? null,
    entities: stats.value?.entities ?? null,
    datasets: datasets.value,
    metrics: metrics.value,
    details: details.value,
    isWaiting: !ready || recent.isFirst || stats.isFirst || datasets.isFirst,
  };
}

/** Reads at each visit; what is known stays until the answer comes, and when there is none. */
function useRead<T>(
  key: QueryKey,
  of: string | null,
  read: (of: string) => Promise<T>,
  placeholderData?: typeof keepPreviousData,
) {
  const { data, isLoading } = useQuery<T>({
    queryKey: [...key, of],
    queryFn: () => read(of ?? ''),
    enabled: of !== null,
    placeholderData,
    ...EACH_VISIT,
  });
  return { value: of === null ? null : (data ?? null), isFirst: isLoading };
}
