/*
 * Wraps each change to organizations, members and profiles in a mutation that calls the bridge and
 * then brings the cached answers up to date. Most name the answers they affect and leave the
 * reading to useRefresh. The id of the active organization is cached separately and written
 * directly, which makes the order of steps matter when an organization is created or deleted. The
 * callbacks return their promises, so a mutation stays pending until the refresh has finished.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import type {
  FeatureFlagChange,
  InstanceLocation,
  OrganizationChanges,
  SaasMemberChanges,
} from '../../../shared/ipc-contracts/cloud-account.ts';
import { SAAS_KEY, type SaasAnswer, useAccountKey } from '../../account/saas-cache.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import type { ProfileAccessUpdate } from './access-changes.ts';

// A change is done when every open view shows what the service has now: whoever waits for it may leave the page at once.
// Of what takes several steps, those before a failure stay, so the answers are read again after a failure too.

const organizations = () => vandrelBridge().saas.organizations;

/**
 * The answers read again after a member is changed or removed, after access is updated and after a
 * profile is transferred.
 */
const MEMBERSHIP = ['organization', 'organization-instances', 'organizations'] as const;

/** Reads these answers again, and waits for those on screen, and for the list of all profiles: forms of them lead there. */
function useRefresh(...answers: SaasAnswer[]): () => Promise<unknown> {
  const queryClient = useQueryClient();
  // The key ends after the answer's name and matches by prefix, so it covers that answer for
  // whichever account or organization it is cached. With 'active', queries without a mounted view
  // are only marked stale and are read when next used. A read that fails here doesn't reject the
  // promise.
  return () =>
    Promise.all(
      answers.map((answer) =>
        queryClient.invalidateQueries({
          queryKey: [SAAS_KEY, answer],
          refetchType: answer === 'instances' ? 'all' : 'active',
        }),
      ),
    );
}

/**
 * Reads and writes the cached id without subscribing to it. The account is part of the key, so
 * each account has its own active organization. get gives undefined if nothing is cached yet,
 * which is different from null for no active organization.
 */
function useCachedActiveId() {
  const queryClient = useQueryClient();
  const queryKey = [SAAS_KEY, 'active-organization' satisfies SaasAnswer, useAccountKey()];
  return {
    get: () => queryClient.getQueryData<string | null>(queryKey),
    set: (id: string | null) => void queryClient.setQueryData(queryKey, id),
  };
}

/**
 * The cache takes the id that setActive answers with, not the one that was asked for.
 */
export function useActivateOrganization() {
  const activeId = useCachedActiveId();
  return useMutation({ mutationFn: (id: string | null) => organizations().setActive(id), onSuccess: activeId.set });
}

/**
 * Creates an organization and makes it the active one.
 */
export function useCreateOrganization() {
  const activeId = useCachedActiveId();
  const refresh = useRefresh('organizations');
  return useMutation({
    mutationFn: async ({ name, domains }: { name: string; domains: string[] }) => {
      const created = await organizations().create(name, domains);
      // If this step fails, the organization exists already, but the mutation has no result. The
      // list is then still read again, while the cached active id stays as it was.
      await organizations().setActive(created.id);
      return created;
    },
    onSettled: async (created) => {
      // The list comes first: an active one that isn't in it is replaced at once.
      await refresh();
      // Undefined after a failure in either step.
      if (created) activeId.set(created.id);
    },
  });
}

/**
 * Accepting and declining share one mutation, and both answers are read again in either case, also
 * after a failure.
 */
export function useAnswerInvitation() {
  return useMutation({
    mutationFn: async ({ organizationId, accept }: { organizationId: string; accept: boolean }) => {
      // Taken off the object and called on their own, so neither function may rely on this.
      const { acceptInvitation, declineInvitation } = organizations();
      await (accept ? acceptInvitation(organizationId) : declineInvitation(organizationId));
    },
    onSettled: useRefresh('pending-invitations', 'organizations'),
  });
}

export function useInviteMember() {
  return useMutation({
    mutationFn: ({ organizationId, email }: { organizationId: string; email: string }) =>
      organizations().invite(organizationId, email),
    onSuccess: useRefresh('organization'),
  });
}

/**
 * Addresses a person within an organization. For useRevokeInvitation the memberId is that of the
 * invitation.
 */
interface MemberOf {
  organizationId: string;
  memberId: string;
}

export function useRevokeInvitation() {
  return useMutation({
    mutationFn: ({ organizationId, memberId }: MemberOf) => organizations().revokeInvitation(organizationId, memberId),
    onSuccess: useRefresh('organization'),
  });
}

export function useUpdateMember() {
  return useMutation({
    mutationFn: ({ organizationId, memberId, changes }: MemberOf & { changes: SaasMemberChanges }) =>
      organizations().updateMember(organizationId, memberId, changes),
    onSettled: useRefresh(...MEMBERSHIP),
  });
}

/**
 * RemoveMemberDialog awaits this through mutateAsync, so its promise is fulfilled only after the
 * views that are open have been read again. A refused removal rejects at once and reads nothing.
 */
export function useRemoveMember() {
  return useMutation({
    mutationFn: ({ organizationId, memberId }: MemberOf) => organizations().removeMember(organizationId, memberId),
    onSuccess: useRefresh(...MEMBERSHIP),
  });
}

/** One member after another, up to the first that is refused. */
export function useUpdateProfileAccess() {
  return useMutation({
    mutationFn: async ({ organizationId, updates }: { organizationId: string; updates: ProfileAccessUpdate[] }) => {
      // Awaited one by one, so a refusal ends the loop: if the second of three updates fails, the
      // first stays in place and the third is never sent. The refresh afterwards shows which ones
      // took effect.
      for (const { memberId, changes } of updates)
        await organizations().updateMember(organizationId, memberId, changes);
    },
    onSettled: useRefresh(...MEMBERSHIP),
  });
}

export function useUpdateOrganization() {
  return useMutation({
    // The organizationId is split off, and what remains is passed on as the changes.
    mutationFn: ({ organizationId, ...changes }: { organizationId: string } & OrganizationChanges) =>
      organizations().update(organizationId, changes),
    onSettled: useRefresh('organizations', 'organization'),
  });
}

export function useDeleteOrganization() {
  const queryClient = useQueryClient();
  const accountKey = useAccountKey();
  const activeId = useCachedActiveId();
  const refresh = useRefresh('organizations');
  return useMutation({
    mutationFn: async (id: string) => {
      await organizations().delete(id);
      // Asks the service rather than the cache, and clears the active organization only if it is
      // the deleted one. Deleting another one leaves it alone.
      if ((await organizations().getActive()) === id) await organizations().setActive(null);
    },
    onSuccess: async (_, id) => {
      // The list comes first: as soon as none is active, the next one is chosen from it.
      await refresh();
      // The cached id follows the same rule as the service: only the deleted organization is
      // cleared from it.
      if (activeId.get() === id) activeId.set(null);
      // Removed rather than invalidated, since reading a deleted organization again could only
      // fail. The key names account and id, so other organizations stay cached.
      queryClient.removeQueries({ queryKey: [SAAS_KEY, 'organization' satisfies SaasAnswer, accountKey, id] });
    },
  });
}

export function useTransferInstance() {
  // Both the lists of the organizations and the list of all profiles can change when a profile
  // moves, so 'instances' is added to the usual answers.
  return useMutation({
    mutationFn: ({ instanceId, targetId }: { instanceId: string; targetId: string }) =>
      vandrelBridge().saas.transferInstance(instanceId, targetId),
    onSuccess: useRefresh(...MEMBERSHIP, 'instances'),
  });
}

export function useRenameOrganizationProfile() {
  // The name appears in the organization's profiles and in the list of all profiles, so both are
  // read again.
  return useMutation({
    mutationFn: ({ instanceId, name }: { instanceId: string; name: string }) =>
      vandrelBridge().saas.renameInstance(instanceId, name),
    onSuccess: useRefresh('organization-instances', 'instances'),
  });
}

export function useSetInstanceProtection() {
  return useMutation({
    mutationFn: ({ instanceId, isProtected }: { instanceId: string; isProtected: boolean }) =>
      vandrelBridge().saas.setInstanceProtection(instanceId, isProtected),
    onSuccess: useRefresh('organization-instances'),
  });
}

export function useSetInstanceFeatureFlags() {
  return useMutation({
    mutationFn: ({ instanceId, changes }: { instanceId: string; changes: FeatureFlagChange[] }) =>
      vandrelBridge().saas.setInstanceFeatureFlags(instanceId, changes),
    onSuccess: useRefresh('instance-settings'),
  });
}

export function useSetInstanceLocation() {
  return useMutation({
    mutationFn: ({ instanceId, location }: { instanceId: string; location: InstanceLocation }) =>
      vandrelBridge().saas.setInstanceLocation(instanceId, location),
    onSuccess: useRefresh('instance-settings'),
  });
}
