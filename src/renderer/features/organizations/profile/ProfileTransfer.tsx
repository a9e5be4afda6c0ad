/*
 * Gathers the giving organization, its members, the account's organizations and its administrator
 * status into one source for TransferProfileDialog, and passes the dialog's open state and
 * callbacks straight through.
 */
import { useMemo } from 'react';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationInstance, SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { useOrganizations } from '../../../account/organization-queries.ts';
import { TransferProfileDialog, type TransferProfileDialogProps } from '../transfer/TransferProfileDialog.tsx';

export interface ProfileTransferProps extends Pick<TransferProfileDialogProps, 'open' | 'onClose' | 'onTransferred'> {
  organization: SaasOrganizationWithPeople;
  instance: SaasOrganizationInstance;
}

/** Gives a profile of the active organization to somebody else. */
export function ProfileTransfer({ organization: { id, members }, instance, ...dialog }: ProfileTransferProps) {
  const isPlatformAdmin = isAdminAccount(useAuth().account);
  const { data: organizations } = useOrganizations();
  // Until the organizations have loaded the dialog gets an empty list. The fallback array is made
  // inside the memo, so it doesn't give source a new identity on each render.
  const source = useMemo(
    () => ({ ownerOrganizationId: id, organizations: organizations ?? [], members, isPlatformAdmin }),
    [id, organizations, members, isPlatformAdmin],
  );
  return <TransferProfileDialog profile={instance} source={source} {...dialog} />;
}
