/*
 * Works out when an instance's configuration was last synced, from three sources: the open
 * connection, a sync made here, and what is stored on this computer. The stored times are read
 * first, and if they are missing altogether a sync starts by itself. The same query serves the
 * manual resync.
 */
import { useQuery } from '@tanstack/react-query';
import type { ConfigSync } from '../../../../shared/config-sync.ts';
import { useExternalConnection } from '../../../connection/ExternalConnectionProvider.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';

const NEVER: ConfigSync = {};

/** When an instance's configuration was stored on this computer. What never was is fetched at once. */
export function useConfigSync(instanceId: string) {
  const { state } = useExternalConnection();
  const stored = useQuery({
    queryKey: ['config-sync', instanceId],
    queryFn: () => vandrelBridge().external.getConfigSync(instanceId),
    ...ONCE_A_VISIT,
  });
  // False while the stored times are still being read, so nothing is fetched too early. Having
  // either of the two is enough not to fetch.
  const isMissing = stored.data !== undefined && !stored.data.rules && !stored.data.schema;
  const fetched = useQuery({
    queryKey: ['config-resync', instanceId],
    queryFn: () => vandrelBridge().external.resyncConfigs(instanceId),
    ...ONCE_A_VISIT,
    refetchOnWindowFocus: false,
    enabled: isMissing,
  });
  // A connection reads the configuration again every hour.
  const isConnected = state.status === 'ready' && state.instance?.instanceId === instanceId;
  // The connection may belong to another instance, whose times must not show up here.
  const connected = isConnected ? state.configSync : undefined;
  return {
    sync: connected ?? fetched.data ?? stored.data ?? NEVER,
    isSyncing: fetched.isFetching,
    error: fetched.isFetching ? null : fetched.error,
    // refetch works on a disabled query too, so a resync is possible when nothing was missing.
    resync: () => void fetched.refetch(),
  };
}
