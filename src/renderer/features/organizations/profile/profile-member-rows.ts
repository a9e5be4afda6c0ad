/*
 * Joins people with their access to a profile, either from the edited access map or from the role
 * that the instance reports for the viewer. Both ways end in rowOf, which derives assigned and the
 * label from the role, so the three can't disagree.
 */
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import type { ProfileAccess } from '../access-changes.ts';
import type { MemberRow } from '../members/member-rows.ts';
import { capInstanceRole } from '../roles.ts';

export interface ProfileMemberRow {
  member: MemberRow;
  assigned: boolean;
  /** On the profile; null for none. */
  role: string | null;
  roleSource: string | null;
  /** Its name; empty for none. */
  roleLabel: string;
}

type RoleName = (role: string) => string;

function rowOf(member: MemberRow, role: string | null, roleSource: string | null, roleName: RoleName) {
  return { member, assigned: role !== null, role, roleSource, roleLabel: role === null ? '' : roleName(role) };
}

/** What those who manage the organization see: everybody. */
export function buildProfileMemberRows(
  people: readonly MemberRow[],
  access: ReadonlyMap<string, ProfileAccess>,
  roleName: RoleName,
): ProfileMemberRow[] {
  return people.map((member) => {
    // A member without an entry in the map counts as not assigned.
    const { assigned = false, override = null } = access.get(member.id) ?? {};
    if (!assigned) return rowOf(member, null, null, roleName);
    // An override is taken as it is, with source INSTANCE. With override null the member's
    // organization role is capped for use on an instance, with source ORGANIZATION.
    const role = override ?? capInstanceRole(member.role ?? '');
    return rowOf(member, role, override === null ? 'ORGANIZATION' : 'INSTANCE', roleName);
  });
}

/** Others see only their own access. */
export function ownProfileMemberRows(
  people: readonly MemberRow[],
  { viewerRole, viewerRoleSource }: SaasOrganizationInstance,
  roleName: RoleName,
): ProfileMemberRow[] {
  return people
    .filter(({ tags }) => tags.includes('you'))
    .map((member) => rowOf(member, viewerRole, viewerRoleSource, roleName));
}
