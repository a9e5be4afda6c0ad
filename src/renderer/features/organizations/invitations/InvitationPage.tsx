/*
 * Shows one pending invitation of the page's organization and lets it be revoked. The page finds
 * the invitation by its id and shows a notice if there is no organization or invitation to show;
 * otherwise it passes both on to the details. The state of the revocation dialog comes from
 * useSubject in the page and goes down through the details, where the button opens the dialog and
 * the dialog closes itself. A finished revocation leads back to the members.
 */
import { useNavigate } from '@tanstack/react-router';
import { Mail, MailX } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SaasInvitation, SaasOrganization } from '../../../../shared/saas-organization.ts';
import { gravatarUrl } from '../../../account/avatar-address.ts';
import { Card } from '../../../components/Card.tsx';
import { ConfirmDialog } from '../../../components/ConfirmDialog.tsx';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { avatarLook, RemoteAvatar } from '../../../components/RemoteAvatar.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { LinkButton } from '../LinkButton.tsx';
import { useRevokeInvitation } from '../mutations.ts';
import { PageNotice } from '../PageNotice.tsx';
import { ORGANIZATION_MEMBERS_PATH } from '../paths.ts';
import { useRoleName } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { type SubjectDialog, useSubject } from '../use-subject.ts';
import './InvitationPage.css';

export function InvitationPage({ memberId }: { memberId: string }) {
  const { t } = useTranslation();
  const { organization, notice } = usePageOrganization();
  // Undefined while there is no organization, when it has no list of invitations, or when none has
  // this id.
  const listed = organization?.invitations?.find(({ id }) => id === memberId);
  // Stands before the early returns because hooks must run in the same order on each render. The
  // code below goes by the subject it returns, not by the listed invitation.
  const { subject: invitation, dialog: revocation } = useSubject(organization?.id, listed);
  // Must come before the check for the invitation: without an organization none can be found, and
  // the page would wrongly say that the invitation does not exist. Past this line the organization
  // is present.
  if (notice) return <PageNotice {...notice} />;
  if (!invitation) {
    // The notice takes the place of the whole page, including its cancel action, so it needs a way
    // back of its own.
    const back = <LinkButton to={ORGANIZATION_MEMBERS_PATH} label={t('organizations.invitation.backToMembers')} />;
    return <PageNotice text={t('organizations.invitation.notFound')} action={back} />;
  }
  return <InvitationDetails organization={organization} invitation={invitation} revocation={revocation} />;
}

interface InvitationDetailsProps {
  organization: SaasOrganization;
  invitation: SaasInvitation;
  /**
   * Shared by the button that opens the dialog and the dialog that closes itself, so neither holds
   * an open state of its own.
   */
  revocation: SubjectDialog;
}

function InvitationDetails({ organization, invitation, revocation }: InvitationDetailsProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  // Called below with the fixed role VIEWER; the role shown is not read from the invitation.
  const roleName = useRoleName();
  // An empty address is replaced by a text, which the heading, the field list and the dialog all
  // use. The picture is still looked up by the address as it came.
  const address = invitation.email || t('organizations.invitation.unknownEmail');
  return (
    <PageLayout
      header={{
        overline: t('organizations.invitation.overline'),
        title: t('organizations.invitation.title'),
        description: t('organizations.invitation.lead', { name: organization.name }),
      }}
      actions={{
        cancel: { label: t('organizations.invitation.backToMembers'), to: ORGANIZATION_MEMBERS_PATH },
        destructive: {
          label: t('organizations.invitation.revoke'),
          icon: MailX,
          // Nothing is revoked yet; that waits for the confirmation in RevokeDialog.
          onClick: () => revocation.setIsOpen(true),
        },
      }}
    >
      <Card title={t('organizations.invitation.section')} description={t('organizations.invitation.hint')}>
        <div className="vr-invited-user">
          <RemoteAvatar
            src={gravatarUrl(invitation.email)}
            fallback={<Mail />}
            fallbackClassName={avatarLook('open')}
          />
          <div>
            <b>{address}</b>
            <p>{t('organizations.invitation.pending')}</p>
          </div>
        </div>
        <FieldList
          endsCard
          fields={[
            {
              key: 'email',
              label: t('organizations.invitation.email'),
              content: (
                <div className="vr-mono vr-cut" title={address}>
                  {address}
                </div>
              ),
            },
            {
              key: 'invited',
              label: t('organizations.invitation.invited'),
              value: formatDateTime(invitation.invited, { dateStyle: 'medium', timeStyle: 'short' }),
            },
            { key: 'organization', label: t('organizations.invitation.organization'), value: organization.name },
            { key: 'role', label: t('organizations.invitation.roleOnAccept'), value: roleName('VIEWER') },
          ]}
        />
      </Card>
      <RevokeDialog organization={organization} invitation={invitation} revocation={revocation} address={address} />
    </PageLayout>
  );
}

interface RevokeDialogProps extends InvitationDetailsProps {
  /**
   * Already has the replacement text for an empty address, so the question names the invitation
   * just as the page does.
   */
  address: string;
}

/**
 * Sends the organization's id along with the invitation's own id, which goes by the name memberId
 * here as it does in the page's props. Once that is done it goes to the members, since this page
 * is about an invitation that was just revoked; cancelling only closes the dialog.
 */
function RevokeDialog({ organization, invitation, revocation, address }: RevokeDialogProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  // Returns a promise that rejects on failure, so the dialog can tell an error from a finished
  // revocation and does not navigate too early.
  const { mutateAsync: revoke } = useRevokeInvitation();
  return (
    <ConfirmDialog
      open={revocation.isOpen}
      title={t('organizations.invitation.confirmTitle')}
      body={t('organizations.invitation.confirmBody', { email: address, name: organization.name })}
      labels={{
        cancel: t('organizations.form.cancel'),
        confirm: t('organizations.invitation.revoke'),
        running: t('organizations.invitation.revoking'),
      }}
      onConfirm={() => revoke({ organizationId: organization.id, memberId: invitation.id })}
      onDone={() => navigate({ to: ORGANIZATION_MEMBERS_PATH })}
      failureText={(detail) => t('organizations.invitation.error', { detail })}
      onClose={() => revocation.setIsOpen(false)}
    />
  );
}
