/*
 * Lists the people of an organization with their access to one profile, in an editable and a
 * read-only variant. Members are first turned into people and then into rows, which the table
 * searches and sorts. Edits travel separately to the cells, through AccessEditingProvider, and a
 * change made there goes back to the owner of the access map by onAccessChange. The component
 * itself keeps no edits.
 */
import { KeyRound } from 'lucide-react';
import { memo, useDeferredValue, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationInstance, SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';
import { useAccountKey } from '../../../account/saas-cache.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import type { ProfileAccess } from '../access-changes.ts';
import { buildMemberRows } from '../members/member-rows.ts';
import { useRoleName } from '../roles.ts';
import { type AccessEditing, AccessEditingProvider } from './AccessCells.tsx';
import { buildProfileMemberColumns, PROFILE_MEMBER_ALIASES, profileMemberFields } from './profile-member-columns.tsx';
import { buildProfileMemberRows, ownProfileMemberRows } from './profile-member-rows.ts';

export interface ProfileMembersTableProps {
  organization: SaasOrganizationWithPeople;
  instance: SaasOrganizationInstance;
  /** As edited, by member id. */
  access: ReadonlyMap<string, ProfileAccess>;
  /** Without it only the user's own access shows. */
  onAccessChange?: AccessEditing['onChange'] | undefined;
}

/**
 * Who reaches a profile, and what they may do there. The cells read the edits beside the rows: a tick shows at once, while
 * thousands of rows are still sorted and filtered by it.
 */
export const ProfileMembersTable = memo((props: ProfileMembersTableProps) => {
  const { organization, instance, access, onAccessChange } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const roleName = useRoleName();
  const accountEmail = useAccountKey();
  // The handler is the single switch between the variants: rows, columns, hint and quick filter
  // all follow it.
  const isEditable = onAccessChange !== undefined;
  // The context value has to stay the same object while its parts do, or each render of this table
  // would render all consumers of the context too.
  const editing = useMemo(() => ({ access, onChange: onAccessChange }), [access, onAccessChange]);
  // After a tick React first renders with the previous map, so the row memo still holds, and then
  // again in the background with the new one. The sort order and the assigned count follow in that
  // second pass.
  const settledAccess = useDeferredValue(access);
  const { members } = organization;
  // Depends on members alone, so a new organization object around the same array rebuilds nothing.
  const people = useMemo(() => buildMemberRows({ members, invitations: null }, accountEmail), [members, accountEmail]);
  // The read-only rows take the role from the instance and don't look at the access map.
  const rows = useMemo(
    () =>
      isEditable
        ? buildProfileMemberRows(people, settledAccess, roleName)
        : ownProfileMemberRows(people, instance, roleName),
    [isEditable, people, settledAccess, instance, roleName],
  );
  const columns = useMemo(() => buildProfileMemberColumns(t, { isEditable }), [t, isEditable]);
  const search = useMemo(
    () => ({
      placeholder: t('organizations.profileAccess.filterPlaceholder'),
      title: t('organizations.profileAccess.filterInputTitle'),
      fields: profileMemberFields(t),
      aliases: PROFILE_MEMBER_ALIASES,
    }),
    [t],
  );
  // The value has to equal what getValue of the access column returns. That column exists only in
  // the editable variant, which is why the filter is offered only there.
  const quickAssigned = {
    id: 'assigned',
    label: t('organizations.memberAccess.quickAssigned'),
    icon: KeyRound,
    field: 'access',
    value: 'assigned',
  };
  return (
    <AccessEditingProvider value={editing}>
      <RichTable
        tableType="profile-member-access"
        layoutScope="app"
        header={{
          title: t('organizations.profileAccess.title'),
          description: t(
            isEditable ? 'organizations.memberPage.accessHint' : 'organizations.profilePage.ownAccessHint',
          ),
        }}
        rows={rows}
        rowKey={({ member }) => member.id}
        columns={columns}
        search={search}
        quickFilters={isEditable ? [quickAssigned] : []}
        defaultSort={{ column: 'member', dir: 'asc' }}
        emptyText={t('organizations.profileAccess.empty')}
        noMatchText={t('organizations.members.noMatch')}
        footer={{
          // Counts over all rows, whatever the search hides: with 12 of 40 members assigned it
          // says 12 even when 5 are shown.
          summary: ({ shown, total }) =>
            t('organizations.memberAccess.showingAssigned', {
              assigned: formatNumber(rows.filter(({ assigned }) => assigned).length),
              shown: formatNumber(shown),
              total: formatNumber(total),
            }),
        }}
      />
    </AccessEditingProvider>
  );
});
