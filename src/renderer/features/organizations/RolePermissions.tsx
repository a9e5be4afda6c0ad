/*
 * Lists what a role permits, either in place or in a hover card around other content. The list is
 * built by rank from the ordered roles, so their order decides what is shown.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ORGANIZATION_ROLES, roleRank } from '../../account/organization-roles.ts';
import { HoverCard } from '../../components/HoverCard.tsx';
import './RolePermissions.css';
import { useRoleName } from './roles.ts';

export interface RolePermissionsProps {
  memberRole: string;
  /** Where the role comes from: "ORGANIZATION", "INSTANCE" or "PLATFORM". */
  source?: string | null;
}

/** What somebody with this role may do. Each role may do what those below it may. */
export function RolePermissions({ memberRole, source }: RolePermissionsProps) {
  const { t } = useTranslation();
  const roleName = useRoleName();
  // The slice includes the role itself: rank 2 lists the first three roles. A source without a
  // translation appears as its raw value.
  return (
    <div className="vr-role-permissions">
      <b>{t('organizations.memberPage.permissions', { role: roleName(memberRole) })}</b>
      {source && <p>{t(`organizations.profiles.roleSource.${source}`, { defaultValue: source })}</p>}
      <ul>
        {ORGANIZATION_ROLES.slice(0, roleRank(memberRole) + 1).map((role) => (
          <li key={role}>{t(`organizations.rolePermissions.${role}`)}</li>
        ))}
      </ul>
    </div>
  );
}

const WIDTH = 340;

/**
 * Everything but the children goes on to the card, so both components take the same role and
 * source.
 */
export function RolePermissionsHover({ children, ...role }: RolePermissionsProps & { children: ReactNode }) {
  return (
    <HoverCard width={WIDTH} content={<RolePermissions {...role} />} anchorClassName="vr-role-help">
      {children}
    </HoverCard>
  );
}
