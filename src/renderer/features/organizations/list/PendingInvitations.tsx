/*
 * Shows a card with a row for each open invitation, where the user accepts or declines, and
 * nothing when there is neither an invitation nor a refusal left to read. Each row runs its own
 * mutation and displays its own error, but also reports a refusal up to the card. The card keeps
 * those refusals, so that the text outlives a row whose invitation has dropped out of the query's
 * list.
 */
import { Building2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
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
  // One that was revoked meanwhile leaves the list with the refusal of its answer, which has to be read all the same.
  const [refused, setRefused] = useState<readonly Refusal[]>([]);
  // While an invitation is still listed, its own row shows the failure, so its refusal is held
  // back here. If two invitations are refused and the list then has just the second, the first is
  // the one entry in gone.
  const gone = refused.filter(
    ({ organizationId }) => !invitations.some((open) => open.organizationId === organizationId),
  );
  if (invitations.length + gone.length === 0) return null;
  // The title counts open invitations alone: with none open and one refusal left, it is given 0
  // and the description is dropped. The onAnswer handler removes the organization's earlier
  // refusal before it appends a new one, so an organization has at most one entry and its id can
  // serve as the key.
  return (
    <Card
      highlighted
      title={t('organizations.pendingInvitations.title', { count: invitations.length })}
      description={invitations.length > 0 && t('organizations.pendingInvitations.lead')}
    >
      <ul className="vr-pending-invitations">
        {invitations.map((invitation) => (
          <InvitationRow
            key={invitation.organizationId}
            invitation={invitation}
            onAnswer={(detail) =>
              setRefused((before) => [
                ...before.filter(({ organizationId }) => organizationId !== invitation.organizationId),
                ...(detail === null ? [] : [{ ...invitation, detail }]),
              ])
            }
          />
        ))}
        {gone.map(({ organizationId, name, detail }) => (
          <li key={organizationId}>
            <Invitation name={name}>
              <AnswerFailure detail={detail} />
            </Invitation>
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * Copies the invitation along with the reason, because the name has to be shown after the
 * invitation itself has left the list.
 */
interface Refusal extends PendingInvitation {
  detail: string;
}

function Invitation({ name, children }: { name: string; children: ReactNode }) {
  return (
    <>
      <RemoteAvatar src={null} fallback={<Building2 />} fallbackClassName="vr-avatar-neutral" />
      <div>
        <b>{name}</b>
        {children}
      </div>
    </>
  );
}

function AnswerFailure({ detail }: { detail: string }) {
  const { t } = useTranslation();
  return <FailureLine>{t('organizations.pendingInvitations.error', { detail })}</FailureLine>;
}

interface InvitationRowProps {
  invitation: PendingInvitation;
  /** Told why it was refused, or null when a new one is under way. */
  onAnswer: (refusal: string | null) => void;
}

function InvitationRow({ invitation: { organizationId, name, invited }, onAnswer }: InvitationRowProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const answer = useAnswerInvitation();
  // True while accepting, false while declining, null when idle. Null rather than false matters:
  // the decline button compares with false and would show its spinner with nothing under way.
  const running = answer.isPending ? answer.variables.accept : null;
  const date = formatDateTime(invited, { dateStyle: 'medium' });
  return (
    <li>
      <Invitation name={name}>
        {answer.error ? (
          <AnswerFailure detail={ipcErrorMessage(answer.error)} />
        ) : (
          <p>{t('organizations.pendingInvitations.invited', { date })}</p>
        )}
      </Invitation>
      {[false, true].map((accept) => (
        <Button
          key={String(accept)}
          size="sm"
          variant={accept ? 'default' : 'outline'}
          className="vr-invitation-answer"
          disabled={answer.isPending}
          aria-busy={running === accept}
          onClick={() => {
            // Clears the refusal of an earlier attempt first; otherwise it would turn up as a
            // refused entry once this attempt succeeded and the invitation left the list.
            onAnswer(null);
            // Not by `mutate`, which tells nothing once the row is gone.
            answer.mutateAsync({ organizationId, accept }).catch((error) => onAnswer(ipcErrorMessage(error)));
          }}
        >
          {running === accept && <Spinner />}
          {t(`organizations.pendingInvitations.${accept ? 'accept' : 'decline'}`)}
        </Button>
      ))}
    </li>
  );
}
