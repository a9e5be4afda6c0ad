/*
 * Offers the choice of a member's role, in the organization or on one profile. Both pickers build
 * their items with useRoleItems and keep no state: the value comes from the caller, and a choice
 * goes back through onChange. Only the profile's picker can also choose to have no role of its
 * own.
 */
import { useTranslation } from 'react-i18next';
import { ORGANIZATION_ROLES } from '../../account/organization-roles.ts';
import { OptionPicker } from '../../components/OptionPicker.tsx';
import { capInstanceRole, INSTANCE_ROLES, useRoleName } from './roles.ts';

/** `current` is offered too when this version doesn't know it: the picker would show another in its place. */
function useRoleItems(known: readonly string[], current: string | null) {
  const { t } = useTranslation();
  const roleName = useRoleName();
  // Null means no role of one's own, so nothing is added. With A and B known, a current C gives C,
  // A, B.
  const roles = current === null || known.includes(current) ? known : [current, ...known];
  return roles.map((role) => ({
    id: role,
    label: roleName(role),
    hint: t(`organizations.roleDescriptions.${role}`, { defaultValue: '' }),
  }));
}

export function OrganizationRolePicker({ value, onChange }: { value: string; onChange: (role: string) => void }) {
  const { t } = useTranslation();
  const items = useRoleItems(ORGANIZATION_ROLES, value);
  return (
    <OptionPicker
      variant="inline"
      edge="left"
      aria-label={t('organizations.memberPage.role')}
      items={items}
      value={value}
      onChange={onChange}
    />
  );
}

/**
 * Stands for null among the items, whose ids are strings. It must differ from every role's id, as
 * choosing it clears the override.
 */
const INHERIT = 'INHERIT';

export interface ProfileRolePickerProps {
  /**
   * Null while the member has no role of their own on this profile.
   */
  override: string | null;
  /** The member's role in the organization: it holds where no other is set. */
  inheritedRole: string;
  profileName: string;
  onChange: (override: string | null) => void;
}

export function ProfileRolePicker({ override, inheritedRole, profileName, onChange }: ProfileRolePickerProps) {
  const { t } = useTranslation();
  const roleName = useRoleName();
  const items = useRoleItems(INSTANCE_ROLES, override);
  // The label names the role that inheriting leads to, passed through capInstanceRole because
  // profiles have their own list of roles.
  const inherit = {
    id: INHERIT,
    label: t('organizations.memberPage.inherited', { role: roleName(capInstanceRole(inheritedRole)) }),
    hint: t('organizations.rolePicker.inheritedHint'),
  };
  return (
    <OptionPicker
      variant="inline"
      aria-label={t('organizations.memberPage.profileRole', { name: profileName })}
      items={[inherit, ...items]}
      value={override ?? INHERIT}
      onChange={(id) => onChange(id === INHERIT ? null : id)}
    />
  );
}
