/*
 * Asks for the account's open invitations and caches them per account. They are read again every
 * five minutes, and on window focus once older than a minute.
 */
import { useQuery } from '@tanstack/react-query';
import { vandrelBridge } from '../lib/bridge.ts';
import { CACHED, SAAS_KEY, useAccountKey } from './saas-cache.ts';

/** Organizations that wait for the signed-in user's answer. */
export function usePendingInvitations() {
  const account = useAccountKey();
  return useQuery({
    ...CACHED,
    queryKey: [SAAS_KEY, 'pending-invitations', account],
    queryFn: () => vandrelBridge().saas.organizations.pendingInvitations(),
    enabled: account !== null,
    refetchInterval: 300_000,
    refetchOnWindowFocus: true,
  });
}
