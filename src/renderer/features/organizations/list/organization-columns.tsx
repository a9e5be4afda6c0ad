/*
 * Defines how an organization appears in the table and how it is found: columns, badges,
 * additional search fields and alternative names for them. Ids tie these together, since the
 * aliases, the quick filter and the default sort refer to columns and fields by id. The getValue
 * functions return strings, with an empty one where a value is null.
 */
import type { TFunction } from 'i18next';
import { Building2, TriangleAlert } from 'lucide-react';
import type { SaasOrganization } from '../../../../shared/saas-organization.ts';
import { logoUrl } from '../../../account/avatar-address.ts';
import type { RichTableColumn, RowBadge } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import { domainList, domainSummary } from '../domains.ts';

export interface OrganizationRow extends SaasOrganization {
  active: boolean;
}

export function buildOrganizationColumns(t: TFunction): RichTableColumn<OrganizationRow>[] {
  // Builds a numeric column; the three at the end differ in id, label and the number they read.
  const count = (id: string, label: string, getCount: (row: OrganizationRow) => number | null) => ({
    id,
    label,
    kind: 'int' as const,
    width: 108,
    display: 'number' as const,
    // Uses ?? so that a count of 0 stays '0' and a null becomes an empty string.
    getValue: (row: OrganizationRow) => String(getCount(row) ?? ''),
  });
  return [
    {
      id: 'organization',
      label: t('organizations.table.colOrganization'),
      kind: 'string',
      match: 'eq',
      width: 420,
      display: 'identity',
      getValue: ({ name }) => name,
      // The first domain supplies the logo; with no domains, logoUrl is called with undefined.
      // What is left of the row goes to badges, which reads active and adminCount from it.
      identity: ({ name, domains, ...row }) => ({
        name,
        secondary: domainSummary(domains, (others) => t('organizations.domainsMore', { count: others })),
        secondaryTitle: domainList(domains),
        lead: { kind: 'avatar', src: logoUrl(domains[0]), fallback: <Building2 /> },
        badges: badges(row, t),
      }),
    },
    {
      id: 'created',
      label: t('organizations.table.colCreated'),
      kind: 'date',
      width: 150,
      display: 'date',
      // A missing creation date becomes an empty string, as a missing count does.
      getValue: ({ createdAt }) => createdAt ?? '',
    },
    count('members', t('organizations.table.colMembers'), ({ memberCount }) => memberCount),
    count('admins', t('organizations.table.colAdmins'), ({ adminCount }) => adminCount),
    count('profiles', t('organizations.table.colProfiles'), ({ instanceCount }) => instanceCount),
  ];
}

/**
 * The strict comparison with 0 keeps a count of null from being reported as an organization
 * without admins. An active organization with 0 admins gets both badges, the active one first.
 */
function badges({ active, adminCount }: Pick<OrganizationRow, 'active' | 'adminCount'>, t: TFunction): RowBadge[] {
  return [
    ...(active ? [{ label: t('organizations.card.active'), variant: 'success' as const }] : []),
    ...(adminCount === 0
      ? [{ label: t('organizations.card.noAdmin'), variant: 'destructive' as const, icon: TriangleAlert }]
      : []),
  ];
}

/**
 * Gives untranslated search words under the same conditions as the badges: active with 0 admins
 * yields ['active', 'no-admin'].
 */
function organizationTags({ active, adminCount }: OrganizationRow): string[] {
  return [...(active ? ['active'] : []), ...(adminCount === 0 ? ['no-admin'] : [])];
}

/** What an organization can be found by without a column of its own. */
export function organizationFields(t: TFunction): SearchField<OrganizationRow>[] {
  return [
    {
      id: 'domains',
      label: t('organizations.table.filterFieldDomains'),
      // Joined by spaces to go with the token match, so that one domain out of several can be
      // searched for.
      getValue: ({ domains }) => domains.join(' '),
      match: 'token',
    },
    {
      id: 'status',
      label: t('organizations.table.filterFieldStatus'),
      // These values are fixed words rather than translations, because the quick filter of the
      // table compares with 'active' in whatever language is set.
      getValue: ({ active }) => (active ? 'active' : 'inactive'),
    },
    {
      id: 'tags',
      label: t('organizations.table.filterFieldTags'),
      getValue: (row) => organizationTags(row).join(' '),
      match: 'token',
    },
  ];
}

/**
 * Maps alternative names to the id of a column or search field, so that several spellings reach
 * one target: both 'instances' and 'profile' lead to the column 'profiles'. When an id above is
 * renamed, its targets here have to follow.
 */
export const ORGANIZATION_FIELD_ALIASES = {
  organization: 'organization',
  name: 'organization',
  created: 'created',
  members: 'members',
  member: 'members',
  admins: 'admins',
  admin: 'admins',
  profiles: 'profiles',
  profile: 'profiles',
  instances: 'profiles',
  domain: 'domains',
  domains: 'domains',
  status: 'status',
  state: 'status',
  tag: 'tags',
  tags: 'tags',
};
