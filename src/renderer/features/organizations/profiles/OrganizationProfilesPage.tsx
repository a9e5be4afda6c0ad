/*
 * Shows the profiles of the page's organization and opens the one that is clicked. The
 * organization is resolved first, and its id then selects the instances to read. The body is a
 * notice about the organization, an error with a retry button, or the table, which also covers the
 * time of loading.
 */
import { useNavigate } from '@tanstack/react-router';
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { SaasOrganization, SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { useOrganizationInstances } from '../../../account/organization-queries.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { NoticeBox } from '../PageNotice.tsx';
import { ORGANIZATION_PROFILE_PATH } from '../paths.ts';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { OrganizationProfilesTable } from './OrganizationProfilesTable.tsx';

/**
 * One shared array keeps the rows identical between renders while there is no data; a new [] each
 * time would look like changed rows.
 */
const NO_ROWS: readonly SaasOrganizationInstance[] = [];

export function OrganizationProfilesPage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { organization, notice, loading } = usePageOrganization(t('organizations.profiles.error'));
  const instances = useOrganizationInstances(organization?.id ?? null);
  // A failed refetch doesn't count while earlier data is there: the old rows stay on screen
  // instead of giving way to an error.
  const isUnread = organization !== null && instances.isError && instances.data === undefined;
  // A notice waits until loading has ended and goes before the read error. The table's loading
  // stands for the first read, refreshing for a fetch after it.
  return (
    <PageLayout
      header={{
        overline: t('organizations.profiles.overline'),
        title: organization?.name ?? t('organizations.profiles.title'),
        description: organization ? profilesLead(t, organization) : undefined,
      }}
    >
      {notice && !loading ? (
        <NoticeBox {...notice} />
      ) : isUnread ? (
        <NoticeBox
          text={t('organizations.profiles.error')}
          action={<RetryButton disabled={instances.isFetching} onClick={() => void instances.refetch()} />}
        />
      ) : (
        <OrganizationProfilesTable
          rows={instances.data ?? NO_ROWS}
          organizationId={organization?.id}
          loading={instances.isPending}
          manages={isManager(organization)}
          refreshing={instances.isFetching && !instances.isPending}
          onOpen={({ id }) => navigate({ to: ORGANIZATION_PROFILE_PATH, params: { instanceId: id } })}
        />
      )}
    </PageLayout>
  );
}

/** Stands for the profiles that belong to no organization. */
const UNASSIGNED_ID = 'o-unassigned';

/**
 * The unassigned profiles are told apart before the role is looked at. For a manager a count of 0
 * is still announced; only null, an unknown count, leaves the header without a description.
 */
function profilesLead(t: TFunction, organization: SaasOrganization): string | undefined {
  if (organization.id === UNASSIGNED_ID) return t('organizations.profiles.leadUnassigned');
  if (!isManager(organization)) return t('organizations.profiles.leadMember');
  const count = organization.instanceCount;
  return count === null ? undefined : t('organizations.profiles.leadManager', { count });
}
