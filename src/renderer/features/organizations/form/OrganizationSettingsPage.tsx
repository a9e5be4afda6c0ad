/*
 * Opens the form for the page's organization, or a notice in its place. Managers may edit the
 * name, while domains and deletion are left to admin accounts.
 */
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { PageNotice } from '../PageNotice.tsx';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { OrganizationForm } from './OrganizationForm.tsx';

export function OrganizationSettingsPage() {
  const isPlatformAdmin = isAdminAccount(useAuth().account);
  const { organization, notice } = usePageOrganization();
  if (notice) return <PageNotice {...notice} />;
  // The key makes a new form for another organization; otherwise the draft of the previous one
  // would be carried over.
  return (
    <OrganizationForm
      key={organization.id}
      organization={organization}
      canEditName={isManager(organization)}
      canEditDomains={isPlatformAdmin}
      canDelete={isPlatformAdmin}
    />
  );
}
