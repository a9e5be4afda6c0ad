/*
 * Puts the members page together: a header with the organization's name and a few counts, and
 * below it either a notice or the table of members. The organization comes from
 * usePageOrganization and is turned into rows that also depend on the signed-in account's email.
 * Opening a row leads to the page of a member or of an invitation, according to its status.
 */
import { useNavigate } from '@tanstack/react-router';
import { UserPlus } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';
import { useAccountKey } from '../../../account/saas-cache.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { NoticeBox } from '../PageNotice.tsx';
import { INVITATION_PATH, INVITE_MEMBER_PATH, MEMBER_PATH } from '../paths.ts';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { MembersTable } from './MembersTable.tsx';
import { buildMemberRows, type MemberRow } from './member-rows.ts';

/**
 * Shared, so that the rows keep the same identity for as long as there is no organization.
 */
const NO_ROWS: readonly MemberRow[] = [];

export function OrganizationMembersPage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const accountEmail = useAccountKey();
  const { organization, notice, loading, refreshing } = usePageOrganization(t('organizations.members.error'));
  const facts = useFacts(organization);
  const manages = isManager(organization);
  // The account's email decides which row is tagged as the user's own, so the rows are built again
  // when it changes.
  const rows = useMemo(
    () => (organization ? buildMemberRows(organization, accountEmail) : NO_ROWS),
    [organization, accountEmail],
  );
  const invite = {
    label: t('organizations.members.invite'),
    icon: UserPlus,
    onClick: () => navigate({ to: INVITE_MEMBER_PATH }),
  };
  // A notice replaces the table only once loading is over; until then the table shows its own
  // loading state. Rows are opened by userId because an invitation's row id has a prefix that its
  // page address must not contain.
  return (
    <PageLayout
      header={{
        overline: t('organizations.members.overline'),
        title: organization?.name ?? t('organizations.members.title'),
        meta: facts,
        action: manages ? { kind: 'create', buttons: [invite] } : undefined,
      }}
    >
      {notice && !loading ? (
        <NoticeBox {...notice} />
      ) : (
        <MembersTable
          rows={rows}
          loading={loading}
          manages={manages}
          refreshing={refreshing}
          onOpen={({ status, userId }) =>
            navigate({ to: status === 'invited' ? INVITATION_PATH : MEMBER_PATH, params: { memberId: userId } })
          }
        />
      )}
    </PageLayout>
  );
}

/**
 * Builds the short counts of the header. Members and admins are listed even at 0, external people
 * and invitations only above 0: 5 members, 2 admins, 1 external and no invitations give three
 * entries.
 */
function useFacts(organization: SaasOrganizationWithPeople | null): { value: string }[] | undefined {
  const countText = useCountText();
  // This return has to stay below the hook, which must run on every render, with or without an
  // organization.
  if (!organization) return undefined;
  const { memberCount, adminCount, members, invitations } = organization;
  // Counted from the list of members, unlike the member and admin totals, which the organization
  // brings along.
  const externalCount = members.filter(({ external }) => external).length;
  const invitedCount = invitations?.length ?? 0;
  return [
    { value: countText('organizations.members.leadMembers', memberCount) },
    { value: countText('organizations.members.leadAdmins', adminCount) },
    ...(externalCount > 0 ? [{ value: countText('organizations.members.leadExternal', externalCount) }] : []),
    ...(invitedCount > 0 ? [{ value: countText('organizations.members.leadInvited', invitedCount) }] : []),
  ];
}
