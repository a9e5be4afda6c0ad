/*
 * Describes to the table how a MemberRow is shown, sorted and searched. Columns turn a row into
 * plain text values, with separate renderings where the value alone isn't enough, and further
 * search fields cover what has no column. The ids used here tie the parts together: aliases, quick
 * filters and the default sort all refer to them.
 */
import type { TFunction } from 'i18next';
import { Mail } from 'lucide-react';
import { gravatarUrl, initialsOf } from '../../../account/avatar-address.ts';
import type { RichTableColumn, RowIdentity } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import type { BadgeVariant } from '../../../components/ui/Badge.tsx';
import { RolePermissionsHover } from '../RolePermissions.tsx';
import { type MemberRow, memberName } from './member-rows.ts';

/**
 * Typed by the tags of MemberRow, so a new tag doesn't compile until it has a badge variant here.
 */
const TAG_BADGE: Record<MemberRow['tags'][number], BadgeVariant> = {
  you: 'success',
  external: 'info',
  invited: 'secondary',
};

/** Who a row is about, wherever members are listed. */
export function memberIdentity(row: MemberRow, t: TFunction): RowIdentity {
  const { name, email, status, tags } = row;
  // Falls back to the email. That is why the email becomes the second line only if there is a name
  // too; otherwise it would appear twice. With neither, a dash is shown.
  const shownName = memberName(row);
  const isInvited = status === 'invited';
  // Matters only for members, as an invited person gets the 'open' look with a mail icon in place
  // of initials.
  const ownOrNeutral = tags.includes('you') ? 'brand' : 'neutral';
  return {
    name: shownName || '—',
    secondary: (name && email) || undefined,
    badges: tags.map((tag) => ({ label: t(`organizations.members.tag.${tag}`), variant: TAG_BADGE[tag] })),
    lead: {
      kind: 'avatar',
      src: gravatarUrl(email),
      fallback: isInvited ? <Mail /> : initialsOf(shownName),
      look: isInvited ? 'open' : ownOrNeutral,
    },
  };
}

/** Only managers are told how many profiles each member reaches. */
export function buildMemberColumns(
  t: TFunction,
  { manages, roleName }: { manages: boolean; roleName: (role: string) => string },
): RichTableColumn<MemberRow>[] {
  const profiles: RichTableColumn<MemberRow> = {
    id: 'profiles',
    label: t('organizations.members.colProfiles'),
    kind: 'int',
    width: 108,
    display: 'number',
    // A missing count becomes empty text, while a real 0 stays "0".
    getValue: (row) => String(row.profiles ?? ''),
  };
  // The order here is the order of the columns. Profiles, where present, come between the role and
  // the joining date.
  return [
    {
      id: 'member',
      label: t('organizations.members.colMember'),
      kind: 'string',
      width: 380,
      display: 'identity',
      getValue: memberName,
      identity: (row) => memberIdentity(row, t),
    },
    {
      id: 'role',
      label: t('organizations.members.colRole'),
      kind: 'enum',
      width: 132,
      // The value is the name the user reads, which the quick filter for admins relies on.
      // Invitations have no role and give empty text.
      getValue: ({ role }) => (role === null ? '' : roleName(role)),
      // The dash is for display only; the value above stays empty for rows without a role.
      cell: ({ role }) =>
        role === null ? '—' : <RolePermissionsHover memberRole={role}>{roleName(role)}</RolePermissionsHover>,
    },
    ...(manages ? [profiles] : []),
    {
      id: 'joined',
      label: t('organizations.members.colJoined'),
      kind: 'date',
      width: 132,
      display: 'date',
      // For an invitation this is the day of the invitation, since buildMemberRows puts it in the
      // same field.
      getValue: ({ joined }) => joined ?? '',
    },
    {
      id: 'lastActive',
      label: t('organizations.members.colLastActive'),
      kind: 'date',
      width: 172,
      display: 'datetime',
      getValue: ({ lastActive }) => lastActive ?? '',
      // A member without any activity reads as "never". For somebody who is only invited that
      // would mislead, so they get a dash.
      blankText: ({ status }) => (status === 'member' ? t('organizations.members.never') : '—'),
    },
  ];
}

/** What a member can be found by without a column of its own. */
export function memberFields(t: TFunction): SearchField<MemberRow>[] {
  return [
    {
      id: 'email',
      label: t('organizations.members.filterFieldEmail'),
      getValue: ({ email }) => email ?? '',
      match: 'domain',
    },
    {
      id: 'tags',
      label: t('organizations.members.filterFieldTags'),
      // Joined with spaces to make each tag a token of its own: a member who is both gives "you
      // external".
      getValue: ({ tags }) => tags.join(' '),
      match: 'token',
    },
    { id: 'status', label: t('organizations.members.filterFieldStatus'), getValue: ({ status }) => status },
  ];
}

/**
 * Maps the words accepted in a search to the ids of columns and search fields, so an id renamed
 * there has to be renamed here. The word "invited" leads to the joined column because that holds
 * the date of an invitation.
 */
export const MEMBER_FIELD_ALIASES = {
  member: 'member',
  name: 'member',
  user: 'member',
  email: 'email',
  mail: 'email',
  role: 'role',
  profiles: 'profiles',
  profile: 'profiles',
  instances: 'profiles',
  joined: 'joined',
  invited: 'joined',
  lastactive: 'lastActive',
  last_active: 'lastActive',
  active: 'lastActive',
  tag: 'tags',
  tags: 'tags',
  status: 'status',
  state: 'status',
};
