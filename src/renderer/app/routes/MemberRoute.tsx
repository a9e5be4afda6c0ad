/*
 * Shows the member whose id is in the address, with fresh page state for each id through the key.
 */
import { useParams } from '@tanstack/react-router';
import { MemberPage } from '../../features/organizations/member/MemberPage.tsx';
import { MEMBER_PATH } from '../../features/organizations/paths.ts';

export function MemberRoute() {
  const { memberId } = useParams({ from: MEMBER_PATH });
  return <MemberPage key={memberId} memberId={memberId} />;
}
