/*
 * Shows the members of an organization, and those invited to it, in one searchable and sortable
 * table. The columns and search fields come from member-columns, while the quick filters are put
 * together here and refer to those columns and fields by id. What the table offers depends on
 * whether the user manages the organization.
 */
import { Mail, ShieldCheck } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useRoleName } from '../roles.ts';
import { buildMemberColumns, MEMBER_FIELD_ALIASES, memberFields } from './member-columns.tsx';
import type { MemberRow } from './member-rows.ts';

export interface MembersTableProps {
  rows: readonly MemberRow[];
  loading?: boolean;
  /** Whether the user manages the organization, and so sees more of its members. */
  manages: boolean;
  refreshing: boolean;
  onOpen: (row: MemberRow) => void;
}

export function MembersTable({ rows, loading = false, manages, refreshing, onOpen }: MembersTableProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const roleName = useRoleName();
  // All three inputs shape the columns: t and roleName give the texts, and manages decides whether
  // there is a column for profiles.
  const columns = useMemo(() => buildMemberColumns(t, { manages, roleName }), [t, manages, roleName]);
  const search = useMemo(
    () => ({
      placeholder: t('organizations.members.filterPlaceholder'),
      title: t('organizations.members.filterInputTitle'),
      fields: memberFields(t),
      aliases: MEMBER_FIELD_ALIASES,
    }),
    [t],
  );
  // The role column has the translated role name as its value, so the filter needs that name too.
  // The bare 'ADMIN' would match only where the translation happens to be the same.
  const admins = {
    id: 'admins',
    label: t('organizations.members.quickAdmins'),
    icon: ShieldCheck,
    field: 'role',
    value: roleName('ADMIN'),
  };
  // There is no status column: this refers to the search field of that id from memberFields, whose
  // value is the untranslated status.
  const invited = {
    id: 'invited',
    label: t('organizations.members.quickInvited'),
    icon: Mail,
    field: 'status',
    value: 'invited',
  };
  // Only managers get the filter for invitations, next to the one for admins.
  return (
    <RichTable
      tableType="organization-members"
      layoutScope="app"
      rows={rows}
      rowKey={({ id }) => id}
      columns={columns}
      search={search}
      quickFilters={manages ? [admins, invited] : [admins]}
      defaultSort={{ column: 'member', dir: 'asc' }}
      rowClick={{ label: t('organizations.members.openRow'), onClick: onOpen }}
      isRowDimmed={({ status }) => status === 'invited'}
      loading={loading}
      refreshing={refreshing}
      emptyText={t('organizations.members.empty')}
      noMatchText={t('organizations.members.noMatch')}
      footer={{
        // The count selects the plural form and has to stay a number, while shown and total are
        // already formatted for the locale.
        summary: ({ shown, total }) =>
          t('organizations.members.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
      }}
    />
  );
}
