/*
 * Lists the files that were screened, with the size of the latest version, the last run and the
 * days left. Lists and callbacks come from the parent; the table itself changes nothing. Columns
 * and extra search fields are built in memoised hooks and share the helpers that pick the latest
 * version and the last run. Opening, running and updating go through one callback with different
 * actions, while pinning has its own button in a cell.
 */
import { FileUp, Pin, PinOff, Play, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { humanizeName } from '../../../shared/file-names.ts';
import { isPinned, type ScreeningList, screeningExpiresAt } from '../../../shared/screening-list.ts';
import type { RichTableColumn } from '../../components/rich-table/column.ts';
import type { SearchField } from '../../components/rich-table/props.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useCountText } from '../../providers/use-count-text.ts';
import './ScreeningHistoryTable.css';

export interface ScreeningHistoryTableProps {
  /**
   * Null before the first load, and it can stay so after a failed one. That is why isLoading is
   * told separately.
   */
  lists: readonly ScreeningList[] | null;
  /** How long lists stay that aren't pinned; null while it isn't known. */
  keepDays: number | null;
  isLoading: boolean;
  onOpen: (list: ScreeningList, action: 'open' | 'run' | 'update') => void;
  onTogglePin: (list: ScreeningList) => void;
  onDelete: (list: ScreeningList) => void;
}

/**
 * One shared array, so the table doesn't get new rows with each render while there are no lists.
 */
const NO_LISTS: readonly ScreeningList[] = [];

/** The files that were screened, to be opened, run again or updated. */
export function ScreeningHistoryTable(props: ScreeningHistoryTableProps) {
  const { lists, keepDays, onOpen } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`screening.history.${key}`);
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const fields = useSearchFields();
  // The description has three cases: none while keepDays is unknown, a text of its own for 0, and
  // a counted text otherwise, such as for 30 days. Zero must be tested apart from null, as both
  // are falsy.
  return (
    <RichTable
      tableType="screening-history"
      rows={lists ?? NO_LISTS}
      rowKey={({ id }) => id}
      columns={useHistoryColumns(props)}
      header={{
        title: text('title'),
        description:
          keepDays === null
            ? undefined
            : keepDays === 0
              ? text('retentionOff')
              : countText('screening.history.retention', keepDays),
      }}
      search={{ placeholder: text('filterPlaceholder'), title: text('filterInputTitle'), fields }}
      defaultSort={{ column: 'lastRun', dir: 'desc' }}
      loading={props.isLoading}
      emptyText={text('empty')}
      rowClick={{ label: text('open'), onClick: (list) => onOpen(list, 'open') }}
      actions={{
        items: [
          { id: 'run', label: t('batchSearch.lists.runAgain'), icon: Play, onClick: (list) => onOpen(list, 'run') },
          {
            id: 'update',
            label: t('batchSearch.lists.update'),
            icon: FileUp,
            onClick: (list) => onOpen(list, 'update'),
          },
          {
            id: 'delete',
            label: t('batchSearch.lists.delete'),
            icon: Trash2,
            onClick: props.onDelete,
            destructive: true,
          },
        ],
      }}
      footer={{
        // The count is passed as a plain number to choose the plural form; shown and total are
        // already formatted text.
        summary: ({ shown, total }) =>
          t('screening.history.showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
      }}
    />
  );
}

/**
 * Takes the last entry, so versions must be kept from oldest to newest. An empty array gives
 * undefined, which callers handle with '?.'.
 */
const latestVersion = ({ versions }: ScreeningList) => versions.at(-1);
/**
 * Runs follow the same order. A list may have none yet.
 */
const lastRun = ({ runs }: ScreeningList) => runs.at(-1);

/**
 * The columns are built anew when keepDays or onTogglePin changes, as the cell for pinning closes
 * over both. A parent that passes a new callback with each render undoes the memoising.
 */
function useHistoryColumns({ keepDays, onTogglePin }: ScreeningHistoryTableProps) {
  const { t } = useTranslation();
  const countText = useCountText();
  const { formatDateTime } = useFormatters();
  return useMemo((): RichTableColumn<ScreeningList>[] => {
    const text = (key: string) => t(`screening.history.${key}`);
    // Cell values are text. Only a missing number becomes empty; 0 stays '0', which '||' in place
    // of '??' would lose.
    const count = (value: number | undefined) => String(value ?? '');
    return [
      {
        id: 'file',
        label: text('file'),
        kind: 'string',
        width: 300,
        display: 'identity',
        // The value is the readable name that the cell shows, not the raw one of the list.
        getValue: ({ name }) => humanizeName(name),
        identity: (list) => ({ name: humanizeName(list.name), secondary: latestVersion(list)?.fileName }),
      },
      {
        id: 'rows',
        label: text('rows'),
        kind: 'int',
        width: 96,
        display: 'number',
        getValue: (list) => count(latestVersion(list)?.rows),
      },
      {
        id: 'lastRun',
        label: text('lastRun'),
        kind: 'date',
        width: 190,
        display: 'datetime',
        // Holds the stored time, not the formatted one, because the column is of the kind date. A
        // list that never ran has an empty value here and a dash in its cell.
        getValue: (list) => lastRun(list)?.finishedAt ?? '',
        cell(list) {
          const run = lastRun(list);
          if (!run) return '—';
          return (
            <span className="vr-last-run">
              {formatDateTime(Date.parse(run.finishedAt), { dateStyle: 'medium', timeStyle: 'short' })}
              <small>{countText('screening.history.matchedRows', run.counts.matched)}</small>
            </span>
          );
        },
      },
      {
        id: 'kept',
        label: text('kept'),
        kind: 'int',
        width: 150,
        interactive: true,
        // The same days serve as the column's value and as the button's label, so the two agree.
        getValue: (list) => count(daysLeft(list, keepDays)),
        cell: (list) => <KeptButton list={list} days={daysLeft(list, keepDays)} onClick={() => onTogglePin(list)} />,
      },
    ];
  }, [t, countText, formatDateTime, keepDays, onTogglePin]);
}

/**
 * One day of 24 hours in milliseconds.
 */
const DAY_MS = 86_400_000;

/** Nothing for a list that stays. */
function daysLeft(list: ScreeningList, keepDays: number | null): number | undefined {
  // While keepDays is unknown no date is worked out, so the column makes no promise that may turn
  // out wrong.
  const expiresAt = keepDays === null ? null : screeningExpiresAt(list, keepDays);
  // A day that has begun counts in full: 36 hours left are 1.5 days and become 2. A list past its
  // date but still there gets 0, not a negative number.
  return expiresAt ? Math.max(0, Math.ceil((expiresAt.getTime() - Date.now()) / DAY_MS)) : undefined;
}

function KeptButton({ list, days, onClick }: { list: ScreeningList; days: number | undefined; onClick: () => void }) {
  const { t } = useTranslation();
  const countText = useCountText();
  const pinned = isPinned(list);
  const Icon = pinned ? Pin : PinOff;
  // A pin wins over any number of days. An unpinned list without days gets no text, only the icon.
  const label = pinned
    ? t('screening.history.permanent')
    : days === undefined
      ? ''
      : countText('screening.history.expires', days);
  // The label tells the present state and the title what a click does, so their texts go opposite
  // ways.
  return (
    <button
      type="button"
      className="vr-kept"
      aria-pressed={pinned}
      title={t(`screening.history.${pinned ? 'unpinHint' : 'pinHint'}`)}
      onClick={onClick}
    >
      <Icon size={13} aria-hidden />
      {label}
    </button>
  );
}

/** What lists can be filtered by beside the columns. */
function useSearchFields(): readonly SearchField<ScreeningList>[] {
  const { t } = useTranslation();
  return useMemo(() => {
    const text = (key: string) => t(`screening.history.filterField${key}`);
    return [
      { id: 'fileName', label: text('FileName'), getValue: (list) => latestVersion(list)?.fileName ?? '' },
      {
        id: 'matched',
        label: text('Matched'),
        match: 'num',
        // A last run without matches gives '0' and can be found by that number; a list that never
        // ran gives nothing.
        getValue: (list) => String(lastRun(list)?.counts.matched ?? ''),
      },
      {
        id: 'status',
        label: text('Status'),
        getValue: (list) => (isPinned(list) ? 'pinned' : 'unpinned'),
        inFreeText: false, // the one word is a part of the other
      },
      {
        id: 'pinned',
        label: t('screening.history.permanent'),
        // Lets a pinned list be found by the translated word on its button, while the status field
        // holds fixed English words. Other lists give nothing here.
        getValue: (list) => (isPinned(list) ? t('screening.history.permanent') : ''),
      },
    ];
  }, [t]);
}
