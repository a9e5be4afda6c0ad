import { type Query, type QueryClient, useQueries, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { type InstanceMetrics, isDeployed, mergeInstances, type SaasInstance } from '../../../shared/saas-account.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import { CACHED, SAAS_KEY, useAccountKey } from '../../account/saas-cache.ts';
import { liveRecords, readDatasets } from '../../datasets/capacity.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { createGate } from '../../lib/gate.ts';

/** Begins the keys of what local profiles hold. */
export const PROFILE_STATS_KEY = 'profile-stats';

const INSTANCES = [SAAS_KEY, 'instances'] as const;
const INSTANCE = [SAAS_KEY, 'instance'] as const;
const METRICS = [SAAS_KEY, 'instance-metrics'] as const;
const NO_INSTANCES: readonly SaasInstance[] = [];

/** The cloud instances that the account reaches; those attached by their id are a platform administrator's alone. */
export function useExternalInstances(isAdmin: boolean, attachedIds: readonly string[]) {
  const isSignedIn = useAuth().status === 'signed-in';
  const accountKey = useAccountKey();
  const { data, error, isPending, isFetching, refetch } = useQuery({
    ...CACHED,
    queryKey: [...INSTANCES, accountKey, isAdmin, attachedIds.join()],
    queryFn: () => readInstances(isAdmin),
    enabled: isSignedIn,
    // Nobody sees a moment of what the account before them could reach.
    placeholderData: (last: SaasInstance[] | undefined, lastQuery?: Query<SaasInstance[]>) =>
      lastQuery?.queryKey[INSTANCES.length] === accountKey ? last : undefined,
  });
  return {
    data: isSignedIn && data ? data : NO_INSTANCES,
    loading: isSignedIn && isPending,
    refreshing: isSignedIn && isFetching && !isPending,
    /** Why there are none to show; those that were read before stay when they can't be read again. */
    failure: isSignedIn && !data ? error : null,
    retry: () => void refetch(),
  };
}

/** One that the account reaches, its own or not; null when there is none. */
export function useExternalInstance(id: string) {
  const accountKey = useAccountKey();
  return useQuery({
    ...CACHED,
    queryKey: [...INSTANCE, accountKey, id],
    queryFn: async () => {
      const { instances, instance } = vandrelBridge().saas;
      return (await instances()).find((owned) => owned.id === id) ?? instance(id);
    },
  });
}

async function readInstances(isAdmin: boolean): Promise<SaasInstance[]> {
  const { instances, attached } = vandrelBridge().saas;
  const [owned, others] = await Promise.all([instances(), isAdmin ? attached.list() : []]);
  return mergeInstances(owned, others);
}

const metricsGate = createGate(4);

/** What each deployed instance last told that it holds, by its id; null when it can't tell, and nothing before its answer. */
export function useExternalMetrics(instances: readonly SaasInstance[]): ReadonlyMap<string, InstanceMetrics | null> {
  const accountKey = useAccountKey();
  const ids = instances.filter(isDeployed).map(({ id }) => id);
  const entries = useQueries({
    queries: ids.map((id) => ({
      ...CACHED,
      queryKey: [...METRICS, accountKey, id],
      queryFn: async ({ client, queryKey }): Promise<InstanceMetrics | null> =>
        (await metricsGate(() => vandrelBridge().saas.instanceMetrics(id)).catch(() => null)) ??
        client.getQueryData(queryKey) ??
        null,
      retry: false,
    })),
    combine: (answers) => answers.map(({ data }, at) => [ids[at]!, data] as const),
  });
  return useKnown(entries);
}

/** What each local profile holds, by its id. */
export function useLocalProfileNumbers(profiles: readonly Profile[]): ReadonlyMap<string, InstanceMetrics> {
  const entries = useQueries({
    queries: profiles.map((profile) => ({
      ...CACHED,
      queryKey: [PROFILE_STATS_KEY, profile.id, profile.useCaseId],
      queryFn: () => readNumbers(profile),
    })),
    combine: (answers) => answers.map(({ data }, at) => [profiles[at]!.id, data] as const),
  });
  return useKnown(entries);
}

/** The counter of the statistics only ever grows: records are counted in the datasets. */
async function readNumbers({ id, useCaseId }: Profile): Promise<InstanceMetrics> {
  const [{ entities }, datasets] = await Promise.all([vandrelBridge().profileStats.get(id), readDatasets([id])]);
  const counted = datasets.get(id)?.filter((dataset) => dataset.useCaseId === useCaseId) ?? [];
  return { records: liveRecords(counted), entities };
}

/** The query cache keeps a combined answer as it is while nothing in it changes, and so this map. */
function useKnown<T>(entries: readonly (readonly [id: string, answer: T | undefined])[]): ReadonlyMap<string, T> {
  return useMemo(
    () => new Map(entries.filter((entry): entry is readonly [string, T] => entry[1] !== undefined)),
    [entries],
  );
}

/** Shows an instance's new name at once wherever it is listed, and reads the lists again. */
function renameCachedInstance(queryClient: QueryClient, { id, name }: Pick<SaasInstance, 'id' | 'name'>): void {
  queryClient.setQueriesData<SaasInstance[]>({ queryKey: INSTANCES }, (list) =>
    list?.map((instance) => (instance.id === id ? { ...instance, name } : instance)),
  );
  queryClient.setQueriesData<SaasInstance | null>({ queryKey: INSTANCE }, (instance) =>
    instance?.id === id ? { ...instance, name } : instance,
  );
  queryClient.invalidateQueries({ queryKey: INSTANCES });
}

/** Lets the lists follow when instances are renamed, attached or detached, wherever that was done. */
export function AttachedCacheSync() {
  const queryClient = useQueryClient();
  useEffect(
    () =>
      vandrelBridge().profiles.onChanged(({ attachedInstanceIds = [], renamedInstance }) => {
        if (renamedInstance) renameCachedInstance(queryClient, renamedInstance);
        syncAttached(queryClient, new Set(attachedInstanceIds));
      }),
    [queryClient],
  );
  return null;
}

/** Compares with what is cached, not with the last change: the first one may already lack an instance. */
export function syncAttached(queryClient: QueryClient, attachedIds: ReadonlySet<string>): void {
  const lists = queryClient
    .getQueriesData<SaasInstance[]>({ queryKey: INSTANCES })
    .flatMap(([, list]) => (list ? [list] : []));
  const cached = lists.flat().filter(({ attached, alsoAttached }) => attached || alsoAttached);
  const cachedIds = new Set(cached.map(({ id }) => id));
  const dropped = new Set([...cachedIds].filter((id) => !attachedIds.has(id)));
  const isMissing = [...attachedIds].some((id) => !cachedIds.has(id));
  if (lists.length === 0 || (dropped.size === 0 && !isMissing)) return;

  if (dropped.size > 0) {
    queryClient.setQueriesData<SaasInstance[]>({ queryKey: INSTANCES }, (list) =>
      list?.flatMap((instance) => {
        if (!dropped.has(instance.id)) return instance;
        return instance.attached ? [] : { ...instance, alsoAttached: false };
      }),
    );
    queryClient.removeQueries({ queryKey: METRICS, predicate: ({ queryKey }) => dropped.has(String(queryKey.at(-1))) });
  }
  queryClient.invalidateQueries({ queryKey: INSTANCES });
}
