/*
 * Sets up the shared table for profile rows: columns, search, a quick filter, row click, row
 * buttons and footer. Much of the behaviour is decided by flags on the rows, such as
 * `activatable`, `deleteMode` and `exportMode`, which the callbacks here merely read. Clicks
 * either go back to the page through the props or navigate to the targets stored in the row.
 * Simple UI cuts down the columns and buttons, and `selecting` hands the table a selection.
 */
import { useNavigate } from '@tanstack/react-router';
import { CircleDot, Download, Pencil, Trash2, Unlink } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { RowAction, RowSelection } from '../../components/rich-table/props.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useSimpleUi } from '../../providers/simple-ui/SimpleUiProvider.tsx';
import { buildProfileColumns, PROFILE_FIELD_ALIASES, profileFields } from './profile-columns.tsx';
import type { ProfileRow } from './profile-rows.ts';

export interface ProfilesTableProps {
  rows: readonly ProfileRow[];
  loading: boolean;
  refreshing: boolean;
  /** Chooses the rows of a demo, in place of activating them. */
  selecting: boolean;
  isSelected: (rowId: string) => boolean;
  onToggleSelect: (rowId: string) => void;
  onActivate: (row: ProfileRow) => void;
  /**
   * Called for detaching as well as deleting; the row is all that tells the receiver which of the
   * two is meant.
   */
  onRequestDelete: (row: ProfileRow) => void;
}

export function ProfilesTable({ rows, loading, refreshing, selecting, onActivate, ...props }: ProfilesTableProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { simple } = useSimpleUi();
  const actions = useProfileActions(props.onRequestDelete);
  // Simple UI leaves out the endpoint column. The memo keeps the same column objects until the
  // language, the number format or the mode changes.
  const columns = useMemo(
    () => buildProfileColumns({ t, formatNumber }).filter(({ id }) => !simple || id !== 'endpoint'),
    [t, formatNumber, simple],
  );
  const search = useMemo(
    () => ({
      placeholder: t('profiles.page.filterPlaceholder'),
      title: t('profiles.page.filterInputTitle'),
      fields: profileFields(t),
      aliases: PROFILE_FIELD_ALIASES,
    }),
    [t],
  );
  // Turns the table's row objects into the ids that the page keeps in its selection. It is built
  // on every render, but the table gets undefined in its place unless `selecting` holds.
  const selection: RowSelection<ProfileRow> = {
    label: t('profiles.page.demoSelectColumn'),
    hint: t('profiles.page.demoToggleHint'),
    isSelected: ({ id }) => props.isSelected(id),
    onToggle: ({ id }) => props.onToggleSelect(id),
    rowLabel: ({ name }) => t('profiles.page.demoSelectRow', { name }),
  };

  return (
    <RichTable
      tableType="profiles"
      layoutScope="app"
      rows={rows}
      rowKey={({ id }) => id}
      columns={columns}
      search={search}
      quickFilters={[
        { id: 'active', label: t('profiles.page.quickActive'), icon: CircleDot, field: 'status', value: 'active' },
      ]}
      defaultSort={{ column: 'name', dir: 'asc' }}
      rowClick={{
        label: t('profiles.page.activate'),
        enabled: ({ activatable }) => activatable,
        onClick: onActivate,
      }}
      isRowDimmed={({ dimmed }) => dimmed}
      selection={selecting ? selection : undefined}
      actions={{ items: simple ? actions.slice(0, 1) : actions, width: simple ? undefined : ACTIONS_WIDTH }}
      loading={loading}
      refreshing={refreshing}
      emptyText={t('profiles.page.empty')}
      noMatchText={t('profiles.page.noMatch')}
      footer={{
        // `count` has to stay a bare number, because i18next picks the plural form by it; `shown`
        // and `total` are already formatted text.
        summary: ({ shown, total }) =>
          t('profiles.page.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
        // Here `shown` is the rows themselves, not their number as in `summary`. One row with an
        // `undeployedHint` is enough to add the second hint.
        hints: (shown) => [
          t(selecting ? 'profiles.page.demoToggleHint' : 'profiles.page.footerActivateHint'),
          ...(shown.some(({ undeployedHint }) => undeployedHint) ? [t('profiles.page.footerUndeployedHint')] : []),
        ],
      }}
    />
  );
}

/** Of three buttons: a profile can be deleted or detached, never both. */
const ACTIONS_WIDTH = 104;

/** The first one is for everybody. */
function useProfileActions(onRequestDelete: (row: ProfileRow) => void): RowAction<ProfileRow>[] {
  const { t } = useTranslation();
  const navigate = useNavigate();
  // The order is part of the behaviour: simple UI takes the first entry by position, so an action
  // put ahead of 'edit' would become the one those users get.
  return [
    {
      id: 'edit',
      label: t('profiles.page.edit'),
      icon: Pencil,
      onClick: ({ editTo }) => navigate(editTo),
    },
    {
      id: 'export',
      label: t('profiles.page.export'),
      labelFor: ({ exportMode }) =>
        t(exportMode === 'needs-connection' ? 'profiles.page.exportNeedsConnection' : 'profiles.page.export'),
      icon: Download,
      onClick: ({ exportTo }) => navigate(exportTo),
      // The returned text is the reason for disabling, and undefined leaves the button enabled.
      // 'needs-connection' therefore changes just the label, while 'unavailable' disables.
      disabled: ({ exportMode }) =>
        exportMode === 'unavailable' ? t('profiles.page.exportUnavailableHint') : undefined,
    },
    {
      id: 'delete',
      label: t('profiles.page.delete'),
      icon: Trash2,
      onClick: onRequestDelete,
      // 'detach' swaps this button for the next one, whose condition is the exact opposite, so a
      // row shows one of the two. 'disabled' keeps this one visible with a hint.
      hidden: ({ deleteMode }) => deleteMode === 'detach',
      disabled: ({ deleteMode }) => (deleteMode === 'disabled' ? t('profiles.page.deleteExternalHint') : undefined),
      destructive: true,
    },
    {
      id: 'detach',
      label: t('profiles.page.detach'),
      icon: Unlink,
      onClick: onRequestDelete,
      hidden: ({ deleteMode }) => deleteMode !== 'detach',
      destructive: true,
    },
  ];
}
