import type { SaasMemberChanges } from '../../../shared/ipc-contracts/cloud-account.ts';
import type { SaasOrganizationMember } from '../../../shared/saas-organization.ts';

/** What a member may do with one profile, as it is edited. */
export interface ProfileAccess {
  assigned: boolean;
  /** The member's own role on the profile; null for the one that they have in the organization. */
  override: string | null;
}

export interface MemberAccessState {
  role: string;
  /** By the ids of the organization's profiles. */
  access: ReadonlyMap<string, ProfileAccess>;
}

export interface ProfileAccessUpdate {
  memberId: string;
  changes: SaasMemberChanges;
}

export const NO_ACCESS: ProfileAccess = { assigned: false, override: null };

function accessOf({ assignedInstances }: SaasOrganizationMember, instanceId: string): ProfileAccess {
  const entry = assignedInstances?.find((assigned) => assigned.instanceId === instanceId);
  if (!entry) return NO_ACCESS;
  return { assigned: true, override: entry.roleSource === 'INSTANCE' ? entry.role : null };
}

export function initialMemberAccess(
  member: SaasOrganizationMember,
  instances: readonly { id: string }[],
): MemberAccessState {
  return { role: member.role, access: new Map(instances.map(({ id }) => [id, accessOf(member, id)])) };
}

export function memberChanges(loaded: MemberAccessState, edited: MemberAccessState): SaasMemberChanges {
  const changes: SaasMemberChanges = { assign: [], instanceRoles: [], revoke: [] };
  if (edited.role !== loaded.role) changes.role = edited.role;
  for (const [instanceId, { assigned, override }] of edited.access) {
    const before = loaded.access.get(instanceId) ?? NO_ACCESS;
    if (!assigned) {
      if (before.assigned) changes.revoke.push(instanceId);
      continue;
    }
    if (!before.assigned) changes.assign.push(instanceId);
    // Whoever is assigned anew has no role of their own yet.
    const roleBefore = before.assigned ? before.override : null;
    if (override !== roleBefore) changes.instanceRoles.push({ instanceId, role: override });
  }
  return changes;
}

export function hasChanges({ role, assign, instanceRoles, revoke }: SaasMemberChanges): boolean {
  return role !== undefined || assign.length + instanceRoles.length + revoke.length > 0;
}

/** Who reaches one profile, by member id. */
export function initialProfileMembers(
  members: readonly SaasOrganizationMember[],
  instanceId: string,
): ReadonlyMap<string, ProfileAccess> {
  return new Map(members.map((member) => [member.id, accessOf(member, instanceId)]));
}

/** For the members with changes, in their order. Their roles in the organization aren't the profile's to change. */
export function profileMemberChanges(
  members: readonly SaasOrganizationMember[],
  instanceId: string,
  loaded: ReadonlyMap<string, ProfileAccess>,
  edited: ReadonlyMap<string, ProfileAccess>,
): ProfileAccessUpdate[] {
  return members.flatMap(({ id, role }) => {
    const before = loaded.get(id) ?? NO_ACCESS;
    const after = edited.get(id) ?? before;
    if (after === before) return []; // as of most of some thousands
    const state = (access: ProfileAccess) => ({ role, access: new Map([[instanceId, access]]) });
    const changes = memberChanges(state(before), state(after));
    return hasChanges(changes) ? [{ memberId: id, changes }] : [];
  });
}
