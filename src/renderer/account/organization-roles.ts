/** The roles of the cloud account's organizations, lowest first. */
export const ORGANIZATION_ROLES = ['VIEWER', 'REVIEWER', 'ANALYST', 'ENGINEER', 'MAINTAINER', 'ADMIN'] as const;
export type OrganizationRole = (typeof ORGANIZATION_ROLES)[number];

/** -1 for a role that this version doesn't know. */
export function roleRank(role: string): number {
  return (ORGANIZATION_ROLES as readonly string[]).indexOf(role);
}

/** An unknown role is newer than this version and counts as higher than every known one. */
export function roleAtLeast(role: string, minimum: OrganizationRole): boolean {
  const rank = roleRank(role);
  return rank < 0 || rank >= roleRank(minimum);
}
