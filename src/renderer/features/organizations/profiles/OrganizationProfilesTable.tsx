/*
 * Sets up the shared RichTable for an organization's profiles. The columns depend on the rows
 * themselves, on whether the user manages the organization and on the simple mode; the search
 * depends on that mode too. The table leaves opening a profile to its caller, dims the profiles
 * that aren't deployed and offers a quick filter for those that are ready.
 */
import { CircleCheck } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { isDeployed, SAAS_STATE_READY } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useSimpleUi } from '../../../providers/simple-ui/SimpleUiProvider.tsx';
import { useRoleName } from '../roles.ts';
import {
  buildOrganizationProfileColumns,
  ORGANIZATION_PROFILE_FIELD_ALIASES,
  organizationProfileFields,
  showsOwner,
} from './organization-profile-columns.tsx';

export interface OrganizationProfilesTableProps {
  rows: readonly SaasOrganizationInstance[];
  /**
   * While it is undefined, any profile that has an owner counts as owned by somebody else.
   */
  organizationId: string | undefined;
  loading: boolean;
  /** Whether the user manages the organization, and so sees all of its profiles. */
  manages: boolean;
  refreshing: boolean;
  onOpen: (row: SaasOrganizationInstance) => void;
}

export function OrganizationProfilesTable(props: OrganizationProfilesTableProps) {
  const { rows, organizationId, manages, loading, refreshing, onOpen } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const roleName = useRoleName();
  const { simple } = useSimpleUi();
  // Worked out from all rows, yet only the boolean enters the memo below: new rows with the same
  // answer don't rebuild the columns. One profile with another owner is enough to show the column
  // for all.
  const withOwner = showsOwner(rows, organizationId);
  const columns = useMemo(
    () => buildOrganizationProfileColumns(t, roleName, { manages, simple, withOwner }),
    [t, roleName, manages, simple, withOwner],
  );
  // Takes the same simple flag as the columns, because the id becomes a search field exactly when
  // its column is left out.
  const search = useMemo(
    () => ({
      placeholder: t('organizations.profiles.filterPlaceholder'),
      title: t('organizations.profiles.filterInputTitle'),
      fields: organizationProfileFields(t, { simple }),
      aliases: ORGANIZATION_PROFILE_FIELD_ALIASES,
    }),
    [t, simple],
  );
  // No column is called 'state': the filter relies on the search field of that id, whose value is
  // the raw state and not a translated label.
  const deployed = {
    id: 'deployed',
    label: t('organizations.profiles.quickDeployed'),
    icon: CircleCheck,
    field: 'state',
    value: SAAS_STATE_READY,
  };
  return (
    <RichTable
      tableType="organization-profiles"
      layoutScope="app"
      rows={rows}
      rowKey={({ id }) => id}
      columns={columns}
      search={search}
      quickFilters={[deployed]}
      defaultSort={{ column: 'name', dir: 'asc' }}
      rowClick={{ label: t('organizations.profiles.openRow'), onClick: onOpen }}
      isRowDimmed={(row) => !isDeployed(row)}
      loading={loading}
      refreshing={refreshing}
      emptyText={t(manages ? 'organizations.profiles.empty' : 'organizations.profiles.emptyMember')}
      noMatchText={t('organizations.profiles.noMatch')}
      footer={{
        // count stays a number because i18next picks the plural form by it, while shown and total
        // are already formatted text.
        summary: ({ shown, total }) =>
          t('organizations.profiles.showing', {
            count: total,
            shown: formatNumber(shown),
            total: formatNumber(total),
          }),
      }}
    />
  );
}
