/*
 * Defines the columns, the extra search field and the search words for the table of a profile's
 * members. getValue supplies the plain value of a row, while cell and identity decide what is
 * drawn. Editable cells get just the member and take the current edit from the surrounding
 * provider, so what they show can be ahead of the row's own values.
 */
import type { TFunction } from 'i18next';
import type { RichTableColumn } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import { memberIdentity } from '../members/member-columns.tsx';
import { memberName } from '../members/member-rows.ts';
import { MEMBER_PATH } from '../paths.ts';
import { RolePermissionsHover } from '../RolePermissions.tsx';
import { AccessCell, ProfileRoleCell } from './AccessCells.tsx';
import type { ProfileMemberRow } from './profile-member-rows.ts';

export function buildProfileMemberColumns(
  t: TFunction,
  { isEditable }: { isEditable: boolean },
): RichTableColumn<ProfileMemberRow>[] {
  const access: RichTableColumn<ProfileMemberRow> = {
    id: 'access',
    label: t('organizations.memberAccess.colAccess'),
    kind: 'enum',
    width: 96,
    interactive: true,
    // ProfileMembersTable filters by the word 'assigned', so the two have to change together.
    getValue: ({ assigned }) => (assigned ? 'assigned' : 'unassigned'),
    cell: ({ member }) => <AccessCell member={member} />,
  };
  return [
    ...(isEditable ? [access] : []),
    {
      id: 'member',
      label: t('organizations.members.colMember'),
      kind: 'string',
      width: 380,
      display: 'identity',
      getValue: ({ member }) => memberName(member),
      // The route's memberId is filled with the userId, not with member.id, which keys the rows
      // and the access map.
      identity: ({ member }) => ({
        ...memberIdentity(member, t),
        link: { to: MEMBER_PATH, params: { memberId: member.userId } },
      }),
    },
    {
      id: 'role',
      label: t('organizations.memberAccess.colRole'),
      kind: 'enum',
      width: 260,
      interactive: isEditable,
      getValue: ({ roleLabel }) => roleLabel,
      cell: ({ member, role, roleSource, roleLabel }) => {
        if (isEditable) return <ProfileRoleCell member={member} />;
        // Without a role the label is empty, so a dash is drawn and the permissions hover, which
        // needs a role, is left out.
        if (role === null) return '—';
        return (
          <RolePermissionsHover memberRole={role} source={roleSource}>
            {roleLabel}
          </RolePermissionsHover>
        );
      },
    },
  ];
}

/** What a member can be found by without a column of its own. */
export function profileMemberFields(t: TFunction): SearchField<ProfileMemberRow>[] {
  return [
    {
      id: 'email',
      label: t('organizations.members.filterFieldEmail'),
      getValue: ({ member }) => member.email ?? '',
      match: 'domain',
    },
  ];
}

/**
 * Each target is the id of a column or of the email field: 'user' leads to member, 'mail' to
 * email.
 */
export const PROFILE_MEMBER_ALIASES = {
  access: 'access',
  assigned: 'access',
  member: 'member',
  name: 'member',
  user: 'member',
  email: 'email',
  mail: 'email',
  role: 'role',
};
