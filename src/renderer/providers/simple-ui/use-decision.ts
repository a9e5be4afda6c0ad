/*
 * Gathers what `decideSimpleUi` needs from the sign-in, the profiles, the organizations and, where
 * it matters, their instances. Until all of it is there the hook answers with the full interface.
 * The first complete decision is kept in state next to its account key, and a different key drops
 * it, so that the facts are weighed again.
 */
import { useQueries } from '@tanstack/react-query';
import { useState } from 'react';
import { isDeployed } from '../../../shared/saas-account.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import { organizationInstancesQuery, useOrganizations } from '../../account/organization-queries.ts';
import { useAccountKey } from '../../account/saas-cache.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { decideSimpleUi, FULL_UI, fullUiWithoutProfiles, type SimpleUiDecision } from './simple-ui-decision.ts';

/** Decided once for each account, as soon as all is known; later changes don't turn the interface over. */
export function useDecision(): SimpleUiDecision {
  const { resolved } = useAuth();
  const accountKey = useAccountKey();
  const { profiles, unmanagedProfiles, ready } = useVandrel();
  const organizations = useOrganizations();

  const localProfileCount = profiles.length + unmanagedProfiles.length;
  const organizationRoles = (organizations.data ?? []).map(({ viewerRole }) => viewerRole);
  // Without an account there are no organizations to wait for, so a pending query doesn't hold up
  // the decision.
  const areOrganizationsRead = accountKey === null || !organizations.isPending;
  const isSettledEarly = areOrganizationsRead && fullUiWithoutProfiles(localProfileCount, organizationRoles);

  // A request for each organization: left out when the roles in its profiles can't change the outcome.
  const asked = ready && !isSettledEarly ? (organizations.data ?? []) : [];
  const instances = useQueries({ queries: asked.map(({ id }) => organizationInstancesQuery(accountKey, id)) });
  const isComplete =
    resolved && ready && areOrganizationsRead && (isSettledEarly || instances.every(({ isPending }) => !isPending));

  const [kept, setKept] = useState<{ accountKey: string | null; decision: SimpleUiDecision } | null>(null);
  // Setting state while rendering makes React render again before the children do. The comparison
  // at the end still matters: this pass must not return the other account's decision.
  if (kept && kept.accountKey !== accountKey) setKept(null);
  if (!kept && isComplete) {
    // A request that failed is no longer pending and adds no profiles. After an early settlement
    // the list is empty, and `decideSimpleUi` comes to the full interface by the same conditions.
    const profileRoles = instances
      .flatMap(({ data }) => data ?? [])
      .map((instance) => ({ instanceId: instance.id, role: instance.viewerRole, isDeployed: isDeployed(instance) }));
    setKept({ accountKey, decision: decideSimpleUi({ localProfileCount, organizationRoles, profileRoles }) });
  }
  return kept?.accountKey === accountKey ? kept.decision : FULL_UI;
}
