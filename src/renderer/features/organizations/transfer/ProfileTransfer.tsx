import { useMemo } from 'react';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { useOrganizations } from '../../../account/organization-queries.ts';
import { TransferProfileDialog, type TransferProfileDialogProps } from './TransferProfileDialog.tsx';

export interface ProfileTransferProps extends Omit<TransferProfileDialogProps, 'source'> {
  /** Null for a profile that belongs to a user. */
  ownerOrganizationId: string | null;
  /** Of that organization. */
  members: readonly SaasOrganizationMember[];
}

/** Offers the owners that the signed-in user may give a profile to. */
export function ProfileTransfer({ ownerOrganizationId, members, ...dialog }: ProfileTransferProps) {
  const isPlatformAdmin = isAdminAccount(useAuth().account);
  const { data: organizations } = useOrganizations();
  const source = useMemo(
    () => ({ ownerOrganizationId, organizations: organizations ?? [], members, isPlatformAdmin }),
    [ownerOrganizationId, organizations, members, isPlatformAdmin],
  );
  return <TransferProfileDialog source={source} {...dialog} />;
}
