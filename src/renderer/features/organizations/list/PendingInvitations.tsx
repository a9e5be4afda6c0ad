import { Building2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { PendingInvitation } from '../../../../shared/ipc-contracts/cloud-account.ts';
import { usePendingInvitations } from '../../../account/pending-invitations.ts';
import { Card } from '../../../components/Card.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { RemoteAvatar } from '../../../components/RemoteAvatar.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useAnswerInvitation } from '../mutations.ts';
import './PendingInvitations.css';

/** Organizations that wait for the user's answer. */
export function PendingInvitations() {
  const { t } = useTranslation();
  const { data: invitations = [] } = usePendingInvitations();
  if (invitations.length === 0) return null;
  return (
    <Card
      highlighted
      title={t('organizations.pendingInvitations.title', { count: invitations.length })}
      description={t('organizations.pendingInvitations.lead')}
    >
      <ul className="vr-pending-invitations">
        {invitations.map((invitation) => (
          <InvitationRow key={invitation.organizationId} invitation={invitation} />
        ))}
      </ul>
    </Card>
  );
}

function InvitationRow({ invitation: { organizationId, name, invited } }: { invitation: PendingInvitation }) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const answer = useAnswerInvitation();
  const running = answer.isPending ? answer.variables.accept : null;
  const date = formatDateTime(invited, { dateStyle: 'medium' });
  return (
    <li>
      <RemoteAvatar src={null} fallback={<Building2 />} fallbackClassName="vr-avatar-neutral" />
      <div>
        <b>{name}</b>
        {answer.error ? (
          <FailureLine>
            {t('organizations.pendingInvitations.error', { detail: ipcErrorMessage(answer.error) })}
          </FailureLine>
        ) : (
          <p>{t('organizations.pendingInvitations.invited', { date })}</p>
        )}
      </div>
      {[false, true].map((accept) => (
        <Button
          key={String(accept)}
          size="sm"
          variant={accept ? 'default' : 'outline'}
          className="vr-invitation-answer"
          disabled={answer.isPending}
          aria-busy={running === accept}
          onClick={() => answer.mutate({ organizationId, accept })}
        >
          {running === accept && <Spinner />}
          {t(`organizations.pendingInvitations.${accept ? 'accept' : 'decline'}`)}
        </Button>
      ))}
    </li>
  );
}
