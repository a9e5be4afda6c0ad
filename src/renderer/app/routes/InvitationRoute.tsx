/*
 * Shows the invitation for the member id in the address; the key starts the page afresh for
 * another id.
 */
import { useParams } from '@tanstack/react-router';
import { InvitationPage } from '../../features/organizations/invitations/InvitationPage.tsx';
import { INVITATION_PATH } from '../../features/organizations/paths.ts';

export function InvitationRoute() {
  const { memberId } = useParams({ from: INVITATION_PATH });
  return <InvitationPage key={memberId} memberId={memberId} />;
}
