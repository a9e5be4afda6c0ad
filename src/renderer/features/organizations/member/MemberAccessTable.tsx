/*
 * Draws the table of profiles with a member's access to them, either for reading or for editing.
 * The presence of edit decides: with it there are a checkbox column and a role picker, without it
 * the role is text with its permissions on hover. The table holds no edits itself; a change goes
 * out through edit.onChange as a partial and shows once the owner passes new rows.
 */
import { KeyRound } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { instanceTone } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import type { RichTableColumn } from '../../../components/rich-table/column.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { LIGHT_TONE } from '../../../components/rich-table/row-tone.ts';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { AccessCheckbox } from '../AccessCheckbox.tsx';
import type { ProfileAccess } from '../access-changes.ts';
import { ORGANIZATION_PROFILE_PATH } from '../paths.ts';
import { RolePermissionsHover } from '../RolePermissions.tsx';
import { ProfileRolePicker } from '../RolePickers.tsx';

/**
 * The inherited assigned and override drive the controls when editing, while roleLabel is the
 * value of the role column in both modes.
 */
export interface MemberAccessRow extends ProfileAccess {
  instance: SaasOrganizationInstance;
  /** The name of the role shown; empty for none. */
  roleLabel: string;
}

export interface MemberAccessTableProps {
  rows: readonly MemberAccessRow[];
  /** Without it the table is only there to be read. */
  edit?: { inheritedRole: string; onChange: (instanceId: string, edit: Partial<ProfileAccess>) => void } | undefined;
  description?: string | undefined;
}

/** Which profiles a member reaches, and what they may do there. */
export function MemberAccessTable({ rows, edit, description }: MemberAccessTableProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const columns = useColumns(edit);
  // The state has no column of its own, so it is made searchable as an extra field.
  const search = useMemo(
    () => ({
      placeholder: t('organizations.memberAccess.filterPlaceholder'),
      title: t('organizations.memberAccess.filterInputTitle'),
      fields: [
        {
          id: 'state',
          label: t('organizations.memberAccess.filterFieldState'),
          getValue: ({ instance }: MemberAccessRow) => instance.state,
        },
      ],
      aliases: ACCESS_ALIASES,
    }),
    [t],
  );
  // Relies on the 'access' column and its value 'assigned', which exist just in the editing mode;
  // hence it is passed on only with edit.
  const quickAssigned = {
    id: 'assigned',
    label: t('organizations.memberAccess.quickAssigned'),
    icon: KeyRound,
    field: 'access',
    value: 'assigned',
  };
  return (
    <RichTable
      tableType="member-profile-access"
      layoutScope="app"
      header={{ title: t('organizations.memberAccess.title'), description }}
      rows={rows}
      rowKey={({ instance }) => instance.id}
      columns={columns}
      search={search}
      quickFilters={edit ? [quickAssigned] : []}
      defaultSort={{ column: 'name', dir: 'asc' }}
      emptyText={t(edit ? 'organizations.profiles.empty' : 'organizations.profiles.emptyMember')}
      noMatchText={t('organizations.memberAccess.noMatch')}
      footer={{
        // The assigned figure is counted over the full rows, not the filtered ones: with 10 rows,
        // 4 of them assigned, and 2 left after filtering, the text still gets 4 for assigned next
        // to 2 for shown.
        summary: ({ shown, total }) =>
          t(edit ? 'organizations.memberAccess.showingAssigned' : 'organizations.profiles.showing', {
            count: total,
            assigned: formatNumber(rows.filter(({ assigned }) => assigned).length),
            shown: formatNumber(shown),
            total: formatNumber(total),
          }),
      }}
    />
  );
}

const ACCESS_ALIASES = {
  access: 'access',
  assigned: 'access',
  name: 'name',
  profile: 'name',
  role: 'role',
  state: 'state',
  status: 'state',
};

/**
 * Gives name and role for reading, or access, name and role for editing.
 */
function useColumns(edit: MemberAccessTableProps['edit']): RichTableColumn<MemberAccessRow>[] {
  const { t } = useTranslation();
  const inheritedRole = edit?.inheritedRole;
  // MemberDetails creates a new edit object whenever it renders. Taking out the role string and
  // routing calls through this callback keeps that object out of the memo's dependencies, so it
  // does not force new columns by itself.
  const change = useLatestCallback((id: string, changed: Partial<ProfileAccess>) => edit?.onChange(id, changed));
  return useMemo(() => {
    const name: RichTableColumn<MemberAccessRow> = {
      id: 'name',
      label: t('organizations.memberAccess.colName'),
      kind: 'string',
      width: 316,
      display: 'identity',
      getValue: ({ instance }) => instance.name,
      identity: ({ instance }) => ({
        name: instance.name,
        link: { to: ORGANIZATION_PROFILE_PATH, params: { instanceId: instance.id } },
        lead: { kind: 'dot', tone: LIGHT_TONE[instanceTone(instance)] },
      }),
    };
    // Shared by both modes; the cell is left out of the type because each mode adds its own.
    const role: Omit<RichTableColumn<MemberAccessRow>, 'cell'> = {
      id: 'role',
      label: t('organizations.memberAccess.colRole'),
      kind: 'enum',
      width: 220,
      getValue: ({ roleLabel }) => roleLabel,
    };
    // Tested against undefined rather than for truth, so an inherited role that is an empty string
    // would still count as editing.
    if (inheritedRole === undefined) {
      // For reading, the role and its source come straight from the instance, not from assigned or
      // override; null means no role and shows a dash.
      const cell = ({ instance: { viewerRole, viewerRoleSource }, roleLabel }: MemberAccessRow) =>
        viewerRole === null ? (
          '—'
        ) : (
          <RolePermissionsHover memberRole={viewerRole} source={viewerRoleSource}>
            {roleLabel}
          </RolePermissionsHover>
        );
      return [name, { ...role, cell }];
    }
    return [
      {
        id: 'access',
        label: t('organizations.memberAccess.colAccess'),
        kind: 'enum',
        width: 96,
        interactive: true,
        getValue: ({ assigned }) => (assigned ? 'assigned' : 'unassigned'),
        // Ticking or clearing the box also resets override to null, so a newly assigned profile
        // starts with the inherited role and an earlier choice does not come back.
        cell: ({ instance, assigned }) => (
          <AccessCheckbox
            assigned={assigned}
            label={t('organizations.memberPage.assign', { name: instance.name })}
            onChange={(isAssigned) => change(instance.id, { assigned: isAssigned, override: null })}
          />
        ),
      },
      name,
      {
        ...role,
        interactive: true,
        // An unassigned profile has no role to choose, so it shows a dash. The picker sends
        // override alone, which leaves assigned out of the partial.
        cell: ({ instance, assigned, override }) =>
          assigned ? (
            <ProfileRolePicker
              override={override}
              inheritedRole={inheritedRole}
              profileName={instance.name}
              onChange={(chosen) => change(instance.id, { override: chosen })}
            />
          ) : (
            '—'
          ),
      },
    ];
  }, [t, inheritedRole, change]);
}
