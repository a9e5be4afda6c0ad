/*
 * Describes the table of an organization's profiles: its columns, the search fields without a
 * column and the words that lead to either. The full list of columns is built in display order and
 * then filtered by what the user may or wants to see. getValue gives the plain text of a row, cell
 * and identity what is drawn. Badges and the tags field share one list of tags, so what is seen on
 * a row can also be searched for.
 */
import type { TFunction } from 'i18next';
import { Lock } from 'lucide-react';
import { instanceTags } from '../../../../shared/profile-tags.ts';
import { instanceTone } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import type { RichTableColumn, RowBadge } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import { LIGHT_TONE } from '../../../components/rich-table/row-tone.ts';
import '../../../components/status.css';
import { TAG_LABEL_KEY } from '../../../components/instance-badges.ts';
import { SchemaName, schemaLabel } from '../../../components/SchemaName.tsx';
import { RolePermissionsHover } from '../RolePermissions.tsx';

/** Cloud profiles have one of their own; the service doesn't name it. */
const SCHEMA = 'custom';

export interface ShownProfileColumns {
  /** Only managers are told how many members reach each profile. */
  manages: boolean;
  /** Leaves out what only experts ask for. */
  simple: boolean;
  withOwner: boolean;
}

/** Whether a profile belongs to somebody else than the organization that it is listed in. */
export function showsOwner(rows: readonly SaasOrganizationInstance[], organizationId: string | undefined): boolean {
  // Profiles without an owner don't count. Listed in 'o-nordhaf', the owners 'o-nordhaf' and null
  // give false, and one 'u-priya' among them gives true.
  return rows.some(({ owner }) => owner !== null && owner.id !== organizationId);
}

function organizationProfileRowTags(row: SaasOrganizationInstance): string[] {
  // The first tags are the same for each row, since they don't depend on it; only 'protected'
  // varies, and it comes last.
  return [...instanceTags('managed'), ...(row.protected ? ['protected'] : [])];
}

function tagBadge(tag: string, t: TFunction): RowBadge {
  if (tag === 'protected') return { label: t('organizations.profiles.badgeProtected'), icon: Lock, iconOnly: true };
  // A tag without a label key is handed to t as it is, and i18next by default returns a key that
  // it can't find, so the badge shows the tag itself.
  return { label: t(TAG_LABEL_KEY[tag] ?? tag) };
}

export function buildOrganizationProfileColumns(
  t: TFunction,
  roleName: (role: string) => string,
  { manages, simple, withOwner }: ShownProfileColumns,
): RichTableColumn<SaasOrganizationInstance>[] {
  // Holds only the columns that can be left out. A new column shows up for everybody unless it
  // gets an entry here.
  const isOffered: Record<string, boolean> = { owner: withOwner, members: manages, endpoint: !simple, id: !simple };
  const columns: RichTableColumn<SaasOrganizationInstance>[] = [
    {
      id: 'name',
      label: t('organizations.profiles.colName'),
      kind: 'string',
      width: 420,
      display: 'identity',
      getValue: ({ name }) => name,
      identity: (row) => ({
        name: row.name,
        lead: { kind: 'dot', tone: LIGHT_TONE[instanceTone(row)], title: row.state },
        badges: organizationProfileRowTags(row).map((tag) => tagBadge(tag, t)),
      }),
    },
    {
      id: 'owner',
      label: t('organizations.profiles.colOwner'),
      kind: 'string',
      width: 220,
      // Without an owner the value is empty, not null, because the column is of text.
      getValue: ({ owner }) => owner?.label ?? '',
    },
    {
      id: 'schema',
      label: t('organizations.profiles.colSchema'),
      kind: 'enum',
      width: 132,
      // Reads nothing from the row: the schema is the same for each profile.
      getValue: () => schemaLabel(SCHEMA, t),
      cell: () => <SchemaName schema={SCHEMA} />,
    },
    {
      id: 'role',
      label: t('organizations.profiles.colRole'),
      kind: 'enum',
      width: 160,
      // The value is the translated role name, the same text that the cell shows. Without a role
      // it is empty, and the cell draws a dash with an explanation instead.
      getValue: ({ viewerRole }) => (viewerRole === null ? '' : roleName(viewerRole)),
      cell: ({ viewerRole, viewerRoleSource }) =>
        viewerRole === null ? (
          <span className="vr-tone-muted" title={t('organizations.profiles.noAccess')}>
            —
          </span>
        ) : (
          <RolePermissionsHover memberRole={viewerRole} source={viewerRoleSource}>
            {roleName(viewerRole)}
          </RolePermissionsHover>
        ),
    },
    {
      id: 'members',
      label: t('organizations.profiles.colMembers'),
      kind: 'int',
      width: 108,
      display: 'number',
      // Only a missing count becomes empty. A count of 0 stays '0', which || would have blanked.
      getValue: ({ assignedMemberCount }) => String(assignedMemberCount ?? ''),
    },
    {
      id: 'endpoint',
      label: t('organizations.profiles.colEndpoint'),
      kind: 'string',
      width: 320,
      display: 'mono',
      getValue: ({ apiUrl }) => apiUrl,
    },
    {
      id: 'created',
      label: t('organizations.profiles.colCreated'),
      kind: 'date',
      width: 150,
      display: 'date',
      getValue: ({ createdAt }) => createdAt ?? '',
    },
    {
      id: 'id',
      label: t('organizations.profiles.colId'),
      kind: 'string',
      width: 130,
      display: 'mono',
      getValue: ({ id }) => id,
    },
  ];
  // Compares with false because most columns have no entry: 'name' looks up undefined and stays,
  // while 'members' looks up false for a non-manager and goes.
  return columns.filter(({ id }) => isOffered[id] !== false);
}

/** What a profile can be found by without a column of its own. */
export function organizationProfileFields(
  t: TFunction,
  { simple }: Pick<ShownProfileColumns, 'simple'>,
): SearchField<SaasOrganizationInstance>[] {
  // Used only in simple mode. Otherwise the id has its column, and a field beside it would offer
  // the same id twice.
  const id = {
    id: 'id',
    label: t('organizations.profiles.colId'),
    getValue: (row: SaasOrganizationInstance) => row.id,
  };
  return [
    ...(simple ? [id] : []),
    { id: 'state', label: t('organizations.profiles.filterFieldState'), getValue: ({ state }) => state },
    {
      id: 'tags',
      label: t('organizations.profiles.filterFieldTags'),
      // Joined by spaces into one text, in which token matching can tell the tags apart.
      getValue: (row) => organizationProfileRowTags(row).join(' '),
      match: 'token',
    },
  ];
}

/**
 * Each target has to be an id from the two builders above, so renaming a column or field means
 * changing it here too. Several words may share a target: 'url' and 'api' both lead to endpoint.
 */
export const ORGANIZATION_PROFILE_FIELD_ALIASES = {
  name: 'name',
  profile: 'name',
  instance: 'name',
  owner: 'owner',
  schema: 'schema',
  role: 'role',
  id: 'id',
  state: 'state',
  status: 'state',
  tag: 'tags',
  tags: 'tags',
  members: 'members',
  member: 'members',
  endpoint: 'endpoint',
  url: 'endpoint',
  api: 'endpoint',
  created: 'created',
  creation: 'created',
};
