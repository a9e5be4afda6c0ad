/**
 * Holds the route addresses of the organization pages in one place, with two helpers that tell
 * whether a location lies within one of them.
 */
export const ORGANIZATIONS_PATH = '/organizations';
export const NEW_ORGANIZATION_PATH = '/organizations/new';
export const ORGANIZATION_SETTINGS_PATH = '/organizations/settings';
export const ORGANIZATION_MEMBERS_PATH = '/organizations/members';
export const INVITE_MEMBER_PATH = '/organizations/members/invite';
/**
 * The router replaces $memberId with the parameter given to navigate; a fixed segment such as
 * "invite" takes precedence over it.
 */
export const MEMBER_PATH = '/organizations/members/$memberId';
export const INVITATION_PATH = '/organizations/members/invitations/$memberId';
export const ORGANIZATION_PROFILES_PATH = '/organizations/profiles';
export const ORGANIZATION_PROFILE_PATH = '/organizations/profiles/$instanceId';
export const ORGANIZATION_EVENTS_PATH = '/organizations/events';

/**
 * The slash keeps the match to whole segments: "/organizations/new" is within "/organizations",
 * but "/organizations-old" is not.
 */
export function isWithin(path: string, pathname: string): boolean {
  return pathname === path || pathname.startsWith(`${path}/`);
}

/** Whether the window shows its second half, in which organizations are managed. */
export function isOrganizationPath(pathname: string): boolean {
  return isWithin(ORGANIZATIONS_PATH, pathname);
}
