/*
 * Provides the table cells in which a member's access to a profile is ticked and a role is chosen
 * for it. The cells get only their row from the table; the current access and the change handler
 * reach them through a context. A provider therefore has to surround the table that uses them.
 */
import { useTranslation } from 'react-i18next';
import { createRequiredContext } from '../../../lib/required-context.ts';
import { AccessCheckbox } from '../AccessCheckbox.tsx';
import type { ProfileAccess } from '../access-changes.ts';
import { type MemberRow, memberName } from '../members/member-rows.ts';
import { ProfileRolePicker } from '../RolePickers.tsx';

export interface AccessEditing {
  /**
   * Keyed by the id of the row. A member without an entry counts as not assigned.
   */
  access: ReadonlyMap<string, ProfileAccess>;
  /**
   * Edits are dropped if this is left out.
   */
  onChange?: ((memberId: string, edit: Partial<ProfileAccess>) => void) | undefined;
}

const [AccessEditingProvider, useAccessEditing] = createRequiredContext<AccessEditing>(
  'useAccessEditing',
  'AccessEditingProvider',
);

export { AccessEditingProvider };

export function AccessCell({ member }: { member: MemberRow }) {
  const { t } = useTranslation();
  const { access, onChange } = useAccessEditing();
  // Ticking or unticking also clears the override, so a role chosen earlier doesn't come back when
  // access is given again.
  return (
    <AccessCheckbox
      assigned={access.get(member.id)?.assigned ?? false}
      label={t('organizations.profileAccess.assign', { name: memberName(member) })}
      onChange={(assigned) => onChange?.(member.id, { assigned, override: null })}
    />
  );
}

export function ProfileRoleCell({ member }: { member: MemberRow }) {
  const { access, onChange } = useAccessEditing();
  const { assigned = false, override = null } = access.get(member.id) ?? {};
  // A role has no meaning without access, so the picker appears only once the member is assigned.
  // It then sends the override alone and leaves the assignment untouched.
  if (!assigned) return '—';
  return (
    <ProfileRolePicker
      override={override}
      inheritedRole={member.role ?? ''}
      profileName={memberName(member)}
      onChange={(chosen) => onChange?.(member.id, { override: chosen })}
    />
  );
}
