/*
 * Lists the account's organizations below the invitations still waiting for an answer, or shows a
 * notice once it is known that nobody is signed in. The organizations and the id of the active one
 * come from two separate queries, which OwnOrganizations joins into table rows; a click on a row
 * activates that organization. Admin accounts also get a count in the lead text and a button for
 * creating an organization.
 */
import { useNavigate } from '@tanstack/react-router';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { useActiveOrganizationId, useOrganizations } from '../../../account/organization-queries.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useActivateOrganization } from '../mutations.ts';
import { NoticeBox } from '../PageNotice.tsx';
import { NEW_ORGANIZATION_PATH } from '../paths.ts';
import { OrganizationsTable } from './OrganizationsTable.tsx';
import { PendingInvitations } from './PendingInvitations.tsx';

export function OrganizationsPage() {
  const { t } = useTranslation();
  const countText = useCountText();
  const navigate = useNavigate();
  // A missing account counts as signed out only when resolved is true; before that the lists are
  // rendered, so the notice does not flash up while the account is still being looked up.
  const { account, resolved } = useAuth();
  const isAdmin = isAdminAccount(account);
  // Undefined until the list has loaded, and an admin sees the general lead until then; a loaded
  // empty list counts as 0 and gets the counted text.
  const count = useOrganizations().data?.length;
  const create = { label: t('organizations.page.create'), onClick: () => navigate({ to: NEW_ORGANIZATION_PATH }) };
  return (
    <PageLayout
      header={{
        overline: t('organizations.page.overline'),
        title: t('organizations.page.title'),
        description:
          isAdmin && count !== undefined
            ? countText('organizations.page.leadAdmin', count)
            : t('organizations.page.lead'),
        action: isAdmin ? { kind: 'create', buttons: [create] } : undefined,
      }}
    >
      {resolved && !account ? (
        <NoticeBox text={t('organizations.page.signedOut')} />
      ) : (
        <>
          <PendingInvitations />
          <OwnOrganizations />
        </>
      )}
    </PageLayout>
  );
}

function OwnOrganizations() {
  const { t } = useTranslation();
  const { data: organizations, isError, isPending, isFetching, refetch } = useOrganizations();
  const { data: activeId } = useActiveOrganizationId();
  const { mutate: activate } = useActivateOrganization();
  // The two queries load independently, so the rows can appear first with none marked active and
  // are rebuilt when the active id arrives.
  const rows = useMemo(
    () => (organizations ?? []).map((organization) => ({ ...organization, active: organization.id === activeId })),
    [organizations, activeId],
  );
  // After a failed refetch the rows loaded earlier stay on screen; the error box is for the case
  // that there is nothing to show.
  if (isError && !organizations) {
    const retry = <RetryButton disabled={isFetching} onClick={() => void refetch()} />;
    return <NoticeBox text={t('organizations.page.error')} action={retry} />;
  }
  // The first load and a later refetch are told apart: isPending means there is no data yet, so
  // refreshing is true only when rows are already there.
  return (
    <OrganizationsTable
      rows={rows}
      loading={isPending}
      refreshing={isFetching && !isPending}
      onActivate={({ id }) => activate(id)}
    />
  );
}
