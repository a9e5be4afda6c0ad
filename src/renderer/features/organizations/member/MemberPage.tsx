/*
 * Works out which member the page is about and what the current user may see and do there, then
 * hands that to MemberDetails. The member is looked up by id in the organization's member list;
 * profile access is loaded as well when the user manages the organization or is that member. While
 * this loads, or when there is no such member, a notice is shown instead.
 */
import { useTranslation } from 'react-i18next';
import { useOrganizationInstances } from '../../../account/organization-queries.ts';
import { useAccountKey } from '../../../account/saas-cache.ts';
import { LinkButton } from '../LinkButton.tsx';
import { PageNotice } from '../PageNotice.tsx';
import { ORGANIZATION_MEMBERS_PATH } from '../paths.ts';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { useSubject } from '../use-subject.ts';
import { MemberDetails } from './MemberDetails.tsx';

export function MemberPage({ memberId }: { memberId: string }) {
  const { t } = useTranslation();
  const accountEmail = useAccountKey();
  const { organization, notice, loading } = usePageOrganization();
  const listed = organization?.members.find(({ id }) => id === memberId);
  const { subject: member, dialog: removal } = useSubject(organization?.id, listed);
  const manages = isManager(organization);
  // Compares without regard to case. A member without an email is never taken for the user, even
  // when the account key is missing too.
  const isSelf = Boolean(member?.email && member.email.toLowerCase() === accountEmail?.toLowerCase());
  const showsAccess = organization !== null && member !== undefined && (manages || isSelf);
  // Hooks must run in the same order on every render, so the query is called ahead of the returns,
  // with null when no access is to be shown.
  const instances = useOrganizationInstances(showsAccess ? organization.id : null);

  // Pending counts only when access is shown: React Query leaves a disabled query pending, which
  // could otherwise hold the page at the loading text.
  if (loading || (showsAccess && instances.isPending)) {
    return <PageNotice text={t('organizations.memberPage.loading')} />;
  }
  if (notice) return <PageNotice {...notice} />;
  if (!member) {
    const back = <LinkButton to={ORGANIZATION_MEMBERS_PATH} label={t('organizations.invitation.backToMembers')} />;
    return <PageNotice text={t('organizations.memberPage.notFound')} action={back} />;
  }
  return (
    <MemberDetails
      organization={organization}
      member={member}
      instances={showsAccess ? instances : null}
      manages={manages}
      isSelf={isSelf}
      removal={removal}
    />
  );
}
