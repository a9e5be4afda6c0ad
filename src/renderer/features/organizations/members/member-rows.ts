/*
 * Brings members and open invitations into one row shape, so that a single table can list both.
 * Fields that an invitation can't fill are null, and status tells the two kinds apart.
 */
import type { SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';

type MemberTag = 'you' | 'external' | 'invited';

/** A member of an organization, or somebody who is invited. */
export interface MemberRow {
  /**
   * Identifies the row within the table; for an invitation it is prefixed and so differs from
   * userId.
   */
  id: string;
  /** What the pages of members and invitations are addressed by. */
  userId: string;
  status: 'member' | 'invited';
  name: string | null;
  email: string | null;
  /**
   * Null for an invitation.
   */
  role: string | null;
  /** How many the member reaches, where the user may know. */
  profiles: number | null;
  /** Or invited. */
  joined: string | null;
  lastActive: string | null;
  tags: readonly MemberTag[];
}

type People = Pick<SaasOrganizationWithPeople, 'members' | 'invitations'>;

export function buildMemberRows({ members, invitations }: People, accountEmail: string | null): MemberRow[] {
  const ownEmail = accountEmail?.toLowerCase();
  // Emails are compared without regard to case. Without an account ownEmail is undefined, which no
  // text equals, and a null email is ruled out first, so two missing emails never match.
  const isOwn = (email: string | null) => email !== null && email.toLowerCase() === ownEmail;
  // Members come first, then invitations, each in the order given. Null invitations simply add no
  // rows.
  return [
    ...members.map(
      ({ id, name, email, role, assignedInstanceCount, joined, lastActive, external }): MemberRow => ({
        id,
        userId: id,
        status: 'member',
        name,
        email,
        role,
        profiles: assignedInstanceCount,
        joined,
        lastActive,
        tags: [...(isOwn(email) ? ['you' as const] : []), ...(external ? ['external' as const] : [])],
      }),
    ),
    ...(invitations ?? []).map(
      ({ id, email, invited }): MemberRow => ({
        id: `invitation:${id}`,
        userId: id,
        status: 'invited',
        name: null,
        email,
        role: null,
        profiles: null,
        joined: invited,
        lastActive: null,
        tags: ['invited'],
      }),
    ),
  ];
}

/**
 * Uses || so that an empty name falls through to the email just like null does. The result is
 * empty text if both are missing, and callers choose their own placeholder.
 */
export function memberName({ name, email }: Pick<MemberRow, 'name' | 'email'>): string {
  return name || email || '';
}
