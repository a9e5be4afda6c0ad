import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { ORGANIZATION_ROLES } from '../../account/organization-roles.ts';

/** Those that a member can have on a single profile. */
export const INSTANCE_ROLES = ORGANIZATION_ROLES.filter((role) => role !== 'ADMIN');

/** What a role in the organization counts as on one of its profiles. */
export function capInstanceRole(role: string): string {
  return role === 'ADMIN' ? 'MAINTAINER' : role;
}

/** Whether the signed-in user may change who belongs to the organization and who reaches which profile. */
export function isManager(organization: { viewerRole: string | null } | null | undefined): boolean {
  return organization?.viewerRole === 'ADMIN';
}

/** A role that this version doesn't know is called what the service calls it. */
export function useRoleName(): (role: string) => string {
  const { t } = useTranslation();
  return useCallback((role) => t(`organizations.roles.${role}`, { defaultValue: role }), [t]);
}
