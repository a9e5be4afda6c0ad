import { queryOptions, useInfiniteQuery, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import type { Locale } from '../../shared/i18n/index.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { forgetLateFailures } from '../lib/late-failure.ts';
import { CACHED, SAAS_KEY, type SaasAnswer, useAccountKey } from './saas-cache.ts';

const EVENTS_A_PAGE = 50;

/** One question to the cloud account. Nothing is asked while nobody is signed in, or while its id is not known. */
function accountQuery<T>(
  accountKey: string | null,
  [kind, ...ids]: [kind: SaasAnswer, ...ids: (string | null)[]],
  ask: (organizations: ReturnType<typeof vandrelBridge>['saas']['organizations']) => Promise<T>,
) {
  return queryOptions({
    ...CACHED,
    queryKey: [SAAS_KEY, kind, accountKey, ...ids],
    queryFn: () => ask(vandrelBridge().saas.organizations),
    enabled: accountKey !== null && ids.every((id) => id !== null && id !== ''),
  });
}

export function useOrganizations() {
  return useQuery(accountQuery(useAccountKey(), ['organizations'], ({ list }) => list()));
}

/** With its members and invitations; null when the account can't see it. */
export function useOrganization(id: string) {
  return useQuery(accountQuery(useAccountKey(), ['organization', id], ({ get }) => get(id)));
}

/** For callers that read several organizations at once. */
export function organizationInstancesQuery(accountKey: string | null, organizationId: string | null) {
  return accountQuery(accountKey, ['organization-instances', organizationId], ({ instances }) =>
    instances(organizationId ?? ''),
  );
}

export function useOrganizationInstances(organizationId: string | null) {
  return useQuery(organizationInstancesQuery(useAccountKey(), organizationId));
}

/** Pages of the log, the newest first; a page that is null says that the account may not read it. */
export function useOrganizationEvents(organizationId: string | null) {
  const accountKey = useAccountKey();
  return useInfiniteQuery({
    ...CACHED,
    queryKey: [SAAS_KEY, 'organization-events', accountKey, organizationId],
    queryFn: ({ pageParam }) =>
      vandrelBridge().saas.organizations.events(organizationId ?? '', EVENTS_A_PAGE, pageParam),
    initialPageParam: null as string | null,
    getNextPageParam: (lastPage) => lastPage?.cursor,
    enabled: accountKey !== null && organizationId !== null && organizationId !== '',
  });
}

export function useActiveOrganizationId() {
  return useQuery(accountQuery(useAccountKey(), ['active-organization'], ({ getActive }) => getActive()));
}

/** The organization that the user works for; none when it was deleted or the account has left it. */
export function useActiveOrganization() {
  const active = useActiveOrganizationId();
  const id = active.data ?? null;
  const query = useOrganization(id ?? '');
  return {
    id,
    organization: query.data ?? null,
    loading: active.isPending || (id !== null && query.isPending),
    query,
  };
}

/** `enabled`: the service refuses the settings to those without a role on the instance. */
export function useInstanceSettings(instanceId: string, language: Locale, enabled: boolean) {
  const query = accountQuery(useAccountKey(), ['instance-settings', instanceId, language], () =>
    vandrelBridge().saas.instanceSettings(instanceId, language),
  );
  return useQuery({ ...query, enabled: enabled && query.enabled === true });
}

/** Who was looked for is nobody's business later: the answer goes with the view. */
export function useFindUsers(email: string) {
  const query = accountQuery(useAccountKey(), ['users', email], ({ users }) => users(email));
  return useQuery({ ...query, gcTime: 0, retry: false });
}

/** Drops what one account was told as soon as another is signed in. */
export function SaasCacheReset() {
  const queryClient = useQueryClient();
  const accountKey = useAccountKey();
  const lastKey = useRef<string | null | undefined>(undefined);
  useEffect(() => {
    if (lastKey.current === accountKey) return;
    lastKey.current = accountKey;
    queryClient.removeQueries({ queryKey: [SAAS_KEY] });
    forgetLateFailures();
  }, [queryClient, accountKey]);
  return null;
}
