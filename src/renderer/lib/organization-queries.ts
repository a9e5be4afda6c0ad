/*
 * Reads organizations and their instances over the bridge and caches the answers per account. Each
 * query key starts with SAAS_KEY and holds the account key, so accounts never share an entry and
 * the reset component can drop them all by that first part. The queries don't start by themselves
 * while the account key is null.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { vandrelBridge } from './bridge.ts';
import { CACHED, SAAS_KEY, useAccountKey } from './saas-cache.ts';

export function useOrganizations() {
  const accountKey = useAccountKey();
  return useQuery({
    ...CACHED,
    queryKey: [SAAS_KEY, 'organizations', accountKey],
    queryFn: () => vandrelBridge().saas.organizations.list(),
    enabled: accountKey !== null,
  });
}

/** For callers that read several organizations at once. */
export function organizationInstancesQuery(accountKey: string | null, organizationId: string | null) {
  // Returns options rather than calling a hook, so a caller can build a list of any length from
  // them. While either id is null the query stays disabled.
  return queryOptions({
    ...CACHED,
    queryKey: [SAAS_KEY, 'organization-instances', accountKey, organizationId],
    queryFn: () => vandrelBridge().saas.organizations.instances(organizationId ?? ''),
    enabled: accountKey !== null && organizationId !== null,
  });
}

/** Drops what one account was told as soon as another is signed in. */
export function SaasCacheReset() {
  const queryClient = useQueryClient();
  const accountKey = useAccountKey();
  // Undefined differs from null and from any key, so the first run clears the cache too, even when
  // nobody is signed in.
  const lastKey = useRef<string | null | undefined>(undefined);
  useEffect(() => {
    // The effect also runs again when only the client changes; the same account then keeps its
    // entries.
    if (lastKey.current === accountKey) return;
    lastKey.current = accountKey;
    // Matches by prefix: every key that starts with SAAS_KEY goes, whatever follows.
    queryClient.removeQueries({ queryKey: [SAAS_KEY] });
  }, [queryClient, accountKey]);
  return null;
}
