/*
 * Configures the shared RichTable for organizations: columns and searchable fields come from
 * organization-columns, labels from the current language. Rows, loading state and the activation
 * handler are handed in, so the component itself fetches nothing. A row click passes the row to
 * onActivate.
 */
import { CircleDot } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import {
  buildOrganizationColumns,
  ORGANIZATION_FIELD_ALIASES,
  type OrganizationRow,
  organizationFields,
} from './organization-columns.tsx';

export interface OrganizationsTableProps {
  rows: readonly OrganizationRow[];
  loading?: boolean;
  refreshing: boolean;
  onActivate: (row: OrganizationRow) => void;
}

export function OrganizationsTable({ rows, loading = false, refreshing, onActivate }: OrganizationsTableProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const columns = useMemo(() => buildOrganizationColumns(t), [t]);
  // The quick filter below looks for the value 'active' in the field 'status', so it must stay in
  // step with the ids and values in organizationFields. Like the columns, this object depends on t
  // alone and keeps its identity until the translation function changes.
  const search = useMemo(
    () => ({
      placeholder: t('organizations.table.filterPlaceholder'),
      title: t('organizations.table.filterInputTitle'),
      fields: organizationFields(t),
      aliases: ORGANIZATION_FIELD_ALIASES,
    }),
    [t],
  );
  return (
    <RichTable
      tableType="organizations"
      layoutScope="app"
      rows={rows}
      rowKey={({ id }) => id}
      columns={columns}
      search={search}
      quickFilters={[
        {
          id: 'active',
          label: t('organizations.table.quickActive'),
          icon: CircleDot,
          field: 'status',
          value: 'active',
        },
      ]}
      defaultSort={{ column: 'organization', dir: 'asc' }}
      rowClick={{ label: t('organizations.card.activate'), onClick: onActivate }}
      loading={loading}
      refreshing={refreshing}
      emptyText={t('organizations.page.empty')}
      noMatchText={t('organizations.table.noMatch')}
      footer={{
        // The raw total goes in as count because i18next picks the plural form by it, while shown
        // and total are formatted for display: with 3 of 1200 rows shown, count is 1200 and shown
        // is the text for 3.
        summary: ({ shown, total }) =>
          t('organizations.table.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
        hints: [t('organizations.table.footerActivateHint')],
      }}
    />
  );
}
