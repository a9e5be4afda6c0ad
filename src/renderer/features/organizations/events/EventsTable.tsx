/*
 * Sets up the shared table for an organization's events: columns, search, quick filters by
 * category, newest first, loading of older events and CSV export. The rows come ready-made from
 * the caller and are identified by their `id`. Labels are translated here, while fetching stays
 * with the caller, who passes in the loading flags and the way to older events.
 */
import { Boxes, Building2, User } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { organizationEventsExportName } from '../../../../shared/export-filenames.ts';
import type { LoadMore } from '../../../components/rich-table/props.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import type { StillThere } from './EventCells.tsx';
import { buildEventColumns, CATEGORY_LABEL_KEY, EVENT_FIELD_ALIASES, eventFields } from './event-columns.tsx';
import type { EventRow } from './event-rows.ts';

/**
 * `as const` keeps the category names as literal types, so that they can index
 * `CATEGORY_LABEL_KEY`. Each name is also the value its quick filter looks for in the 'category'
 * field.
 */
const QUICK_CATEGORIES = [
  ['organization', Building2],
  ['members', User],
  ['profiles', Boxes],
] as const;

export interface EventsTableProps {
  rows: readonly EventRow[];
  stillThere: StillThere;
  loading: boolean;
  /**
   * Leaves out the label, which the table adds itself in the current language.
   */
  refreshing: boolean;
  /** The way to the events before those that are here. */
  older: Omit<LoadMore, 'label'>;
}

export function EventsTable({ rows, stillThere, loading, refreshing, older }: EventsTableProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // The cells need `stillThere` for their links, so new columns are built whenever it changes. The
  // caller should pass the same object between renders, or the memo has no effect.
  const columns = useMemo(() => buildEventColumns(t, stillThere), [t, stillThere]);
  // Depends on the translation alone, so the table gets the same search object until the language
  // changes.
  const search = useMemo(
    () => ({
      placeholder: t('organizations.events.filterPlaceholder'),
      title: t('organizations.events.filterInputTitle'),
      fields: eventFields(t),
      aliases: EVENT_FIELD_ALIASES,
    }),
    [t],
  );
  return (
    <RichTable
      tableType="organization-events"
      layoutScope="app"
      rows={rows}
      rowKey={({ id }) => id}
      columns={columns}
      search={search}
      quickFilters={QUICK_CATEGORIES.map(([category, icon]) => ({
        id: category,
        label: t(CATEGORY_LABEL_KEY[category]),
        icon,
        field: 'category',
        value: category,
      }))}
      defaultSort={{ column: 'time', dir: 'desc' }}
      scroll="box"
      boxHeight="fill"
      loading={loading}
      refreshing={refreshing}
      loadMore={{ ...older, label: t('organizations.events.loadOlder') }}
      emptyText={t('organizations.events.empty')}
      noMatchText={t('organizations.events.noMatch')}
      footer={{
        // `count` stays a plain number because i18next picks the plural form from it; `shown` and
        // `total` are formatted for display.
        summary: ({ shown, total }) =>
          t('organizations.events.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
        hints: [t(older.hasMore ? 'organizations.events.footerLoaded' : 'organizations.events.footerComplete')],
      }}
      csvExport={{ fileName: () => organizationEventsExportName() }}
    />
  );
}
