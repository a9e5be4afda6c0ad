/*
 * Shows one profile of the organization, or a notice that says why it can't. The outer component
 * waits for the organization, and the inner one then finds the profile by id in the organization's
 * list. That split lets the inner hooks rely on an organization being there.
 */
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';
import { useOrganizationInstances } from '../../../account/organization-queries.ts';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { LinkButton } from '../LinkButton.tsx';
import { PageNotice } from '../PageNotice.tsx';
import { ORGANIZATION_PROFILES_PATH } from '../paths.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { useSubject } from '../use-subject.ts';
import { ProfileDetails } from './ProfileDetails.tsx';

export function OrganizationProfilePage({ instanceId }: { instanceId: string }) {
  const { t } = useTranslation();
  const { organization, notice, loading } = usePageOrganization(t('organizations.profiles.error'));
  if (loading) return <PageNotice text={t('organizations.profiles.loading')} />;
  if (notice) return <PageNotice {...notice} />;
  // The key gives each organization a fresh component, so no state carries over when another one
  // becomes active.
  return <OrganizationProfile key={organization.id} organization={organization} instanceId={instanceId} />;
}

interface OrganizationProfileProps {
  organization: SaasOrganizationWithPeople;
  instanceId: string;
}

function OrganizationProfile({ organization, instanceId }: OrganizationProfileProps) {
  const { t } = useTranslation();
  const instances = useOrganizationInstances(organization.id);
  // Undefined while the list is loading as well as when the id isn't in it; the checks below tell
  // these cases apart.
  const listed = instances.data?.find(({ id }) => id === instanceId);
  // What is shown is the subject that comes back, not the listed entry. The transfer dialog comes
  // from the same hook and is passed on to the details.
  const { subject: instance, dialog: transfer } = useSubject(organization.id, listed);

  if (instances.isPending) return <PageNotice text={t('organizations.profiles.loading')} />;
  // Comes before the error check, so a profile that is at hand stays visible even if reading the
  // list again has failed.
  if (instance) {
    return <ProfileDetails organization={organization} instance={instance} transfer={transfer} />;
  }
  // Only a list that was never read counts as an error here. If an earlier one is still cached,
  // the profile is reported as not found instead.
  if (instances.isError && instances.data === undefined) {
    // Disabled while a read is under way, so that clicks don't pile up.
    const retry = <RetryButton disabled={instances.isFetching} onClick={() => void instances.refetch()} />;
    return <PageNotice text={t('organizations.profiles.error')} action={retry} />;
  }
  const back = <LinkButton to={ORGANIZATION_PROFILES_PATH} label={t('organizations.profilePage.backToProfiles')} />;
  return <PageNotice text={t('organizations.profilePage.notFound')} action={back} />;
}
