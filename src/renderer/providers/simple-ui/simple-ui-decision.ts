import { roleAtLeast } from '../../account/organization-roles.ts';

/** Whether the account only looks at data and decides review cases: it gets a reduced interface. */
export interface SimpleUiDecision {
  simple: boolean;
  /** May decide review cases. */
  reviewer: boolean;
  assignedProfileIds: readonly string[];
  /** Those of them that are deployed. */
  connectableProfileIds: readonly string[];
  roleByProfileId: ReadonlyMap<string, string>;
}

export interface SimpleUiFacts {
  /** Local and self-run profiles. */
  localProfileCount: number;
  organizationRoles: readonly (string | null)[];
  profileRoles: readonly { instanceId: string; role: string | null; isDeployed: boolean }[];
}

export const FULL_UI: SimpleUiDecision = {
  simple: false,
  reviewer: false,
  assignedProfileIds: [],
  connectableProfileIds: [],
  roleByProfileId: new Map(),
};

/** Settles the full interface early: the roles in each profile, which cost a request each, need not be read. */
export function fullUiWithoutProfiles(
  localProfileCount: number,
  organizationRoles: SimpleUiFacts['organizationRoles'],
): boolean {
  return localProfileCount > 0 || organizationRoles.some((role) => role !== null && roleAtLeast(role, 'ANALYST'));
}

export function decideSimpleUi({
  localProfileCount,
  organizationRoles,
  profileRoles,
}: SimpleUiFacts): SimpleUiDecision {
  const roles = [...organizationRoles, ...profileRoles.map(({ role }) => role)].filter((role) => role !== null);
  if (localProfileCount > 0 || roles.length === 0 || roles.some((role) => roleAtLeast(role, 'ANALYST'))) return FULL_UI;
  const idsOf = (profiles: SimpleUiFacts['profileRoles']) => [...new Set(profiles.map(({ instanceId }) => instanceId))];
  return {
    simple: true,
    reviewer: roles.some((role) => roleAtLeast(role, 'REVIEWER')),
    assignedProfileIds: idsOf(profileRoles),
    connectableProfileIds: idsOf(profileRoles.filter(({ isDeployed }) => isDeployed)),
    roleByProfileId: new Map(
      profileRoles.flatMap(({ instanceId, role }) => (role === null ? [] : [[instanceId, role] as const])),
    ),
  };
}
