/*
 * Checks how edits of access become the changes to send, seen from one member with several
 * profiles and from one profile with several members. Both start from a loaded state, lay edits
 * over it and compare the two.
 */
import { expect, it } from 'vitest';
import type { SaasOrganizationMember } from '../../../shared/saas-organization.ts';
import {
  hasChanges,
  initialMemberAccess,
  initialProfileMembers,
  memberChanges,
  type ProfileAccess,
  profileMemberChanges,
} from './access-changes.ts';

/**
 * A null list of assignments stays null, as distinct from an empty one. The cast allows for
 * members with only the fields used here.
 */
const member = (id: string, role: string, assigned: Record<string, [role: string, source: string]> | null) =>
  ({
    id,
    role,
    assignedInstances:
      assigned &&
      Object.entries(assigned).map(([instanceId, [ownRole, roleSource]]) => ({
        instanceId,
        role: ownRole,
        roleSource,
      })),
  }) as SaasOrganizationMember;

/**
 * The source decides what loads as an override: claims comes from the organization and gives null,
 * staging gives 'VIEWER'. Partners isn't listed and loads as no access.
 */
const elif = member('elif', 'ENGINEER', {
  claims: ['ENGINEER', 'ORGANIZATION'],
  staging: ['VIEWER', 'INSTANCE'],
});
const INSTANCES = ['claims', 'staging', 'partners'].map((id) => ({ id }));

type Edit = { role?: string } & Record<string, ProfileAccess | string>;

// The expected object names only the lists that aren't empty. For staging, going from 'VIEWER' to
// null has to send role: null, which is a change and not an omission.
it.each<[string, Edit, object]>([
  ['nothing', {}, {}],
  ['the role in the organization', { role: 'ADMIN' }, { role: 'ADMIN' }],
  [
    'access, with the role that is inherited',
    { partners: { assigned: true, override: null } },
    { assign: ['partners'] },
  ],
  [
    'access with a role of its own',
    { partners: { assigned: true, override: 'ANALYST' } },
    { assign: ['partners'], instanceRoles: [{ instanceId: 'partners', role: 'ANALYST' }] },
  ],
  [
    'back to the inherited role',
    { staging: { assigned: true, override: null } },
    { instanceRoles: [{ instanceId: 'staging', role: null }] },
  ],
  ['no access, whatever its role', { staging: { assigned: false, override: 'ANALYST' } }, { revoke: ['staging'] }],
  ['a role without access', { partners: { assigned: false, override: 'ANALYST' } }, {}],
])('sends what was edited of a member: %s', (_case, { role, ...access }, expected) => {
  const loaded = initialMemberAccess(elif, INSTANCES);
  // Later entries win, so an edit replaces the loaded access of its profile as a whole.
  const edited = {
    role: role ?? loaded.role,
    access: new Map([...loaded.access, ...(Object.entries(access) as [string, ProfileAccess][])]),
  };
  const changes = memberChanges(loaded, edited);
  expect(changes).toEqual({ assign: [], instanceRoles: [], revoke: [], ...expected });
  expect(hasChanges(changes)).toBe(Object.keys(expected).length > 0);
});

it('sends a profile’s changes for those members who have any, and never their role in the organization', () => {
  // One member has null for assignments and one an empty list: both must load as no access.
  const members = [elif, member('noor', 'VIEWER', null), member('tomas', 'ADMIN', {})];
  const loaded = initialProfileMembers(members, 'staging');
  // Tomas stands first here but second in the result, which follows the order of the members. Noor
  // has no entry and so counts as unchanged.
  const edited = new Map([
    ['tomas', { assigned: true, override: null }],
    ['elif', { assigned: true, override: 'REVIEWER' }],
  ]);
  // The roles differ from those at loading, yet no change may carry a role.
  const promoted = members.map((one) => ({ ...one, role: 'ADMIN' }));
  expect(profileMemberChanges(promoted, 'staging', loaded, edited)).toEqual([
    {
      memberId: 'elif',
      changes: { assign: [], instanceRoles: [{ instanceId: 'staging', role: 'REVIEWER' }], revoke: [] },
    },
    { memberId: 'tomas', changes: { assign: ['staging'], instanceRoles: [], revoke: [] } },
  ]);
});
