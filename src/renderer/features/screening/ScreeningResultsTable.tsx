/*
 * Shows the loaded rows of one run, while filtering and sorting happen outside the table. A new
 * query, chip or sort is handed on as a partial change of the filter, and the matching rows come
 * back through the props. Columns and profiles are built from the view and the names of the rules.
 * A click on a row opens a dialog with steps to the previous and next one. The CSV comes either as
 * text or through a saved file, depending on the run.
 */
import { GitCompareArrows, Layers } from 'lucide-react';
import { lazy, Suspense, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchMetadata, BatchSearchRow } from '../../../shared/batch-search.ts';
import { fitsIntoText } from '../../../shared/batch-search-export.ts';
import { type BatchSearchView, INPUT_PREFIX } from '../../../shared/batch-search-table.ts';
import { batchSearchExportName } from '../../../shared/export-filenames.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { RichTableFilterToggle, SearchField } from '../../components/rich-table/props.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useCountText } from '../../providers/use-count-text.ts';
import { askOfRun } from './held-run.ts';
import { CHANGED_FILTER, MULTI_ENTITY_FILTER } from './quick-filters.ts';
import { labelledProfiles, normalizeChip, type RuleNames, resultColumns } from './result-columns.tsx';
import { saveRunFile } from './run-file.ts';
import { useOpenRow } from './use-open-row.ts';
import { HITS_FIRST, type RowFilter } from './use-row-filter.ts';
import { changeLabel, STATUS_LOOK } from './vocabulary.ts';

/**
 * The dialog's code is loaded when it is first rendered, and wasOpened holds that back until a row
 * is opened. React's lazy expects a default export, so the named one is wrapped.
 */
const ScreeningRowDialog = lazy(async () => ({
  default: (await import('./row-dialog/ScreeningRowDialog.tsx')).ScreeningRowDialog,
}));

export interface ScreeningResultsTableProps {
  metadata: BatchSearchMetadata;
  config: SchemaConfig;
  rules: RuleNames;
  view: Pick<BatchSearchView, 'columns' | 'profiles'>;
  /** Those that have been loaded, of so many that pass the filter. */
  rows: readonly BatchSearchRow[];
  /**
   * Counts the rows that pass the filter, loaded or not. The size of the whole run is in
   * metadata.counts.rows.
   */
  total: number;
  description: string;
  isLoadingMore: boolean;
  onLoadMore: () => void;
  filter: RowFilter;
  /**
   * Gets just the part that changes, so the receiver has to merge it into the filter.
   */
  onFilterChange: (change: Partial<RowFilter>) => void;
  /** How many rows differ from the run before; nothing for a run that was compared with none. */
  changedRows: number | undefined;
  diagramSwitch: RichTableFilterToggle;
}

/** The rows of a run. The main process filters and sorts them. */
export function ScreeningResultsTable(props: ScreeningResultsTableProps) {
  const { metadata, config, rules, view, rows, total, filter, onFilterChange } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`batchSearch.table.${key}`);
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  // Rebuilt only when the columns, the rule names or the language change, not when more rows
  // arrive.
  const columns = useMemo(() => resultColumns(view.columns, rules, t), [view.columns, rules, t]);
  const profiles = useMemo(() => labelledProfiles(view.profiles, rules, t), [view.profiles, rules, t]);
  const searchFields = useSearchFields();
  // Columns that come from the user's file are told by the prefix of their id. The dialog needs
  // their labels only.
  const fileColumns = useMemo(
    () => view.columns.filter(({ id }) => id.startsWith(INPUT_PREFIX)).map(({ label }) => label),
    [view.columns],
  );
  const open = useOpenRow(props);
  // Sorting doesn't count as filtering, as it leaves no row out. This decides whether the footer
  // also names the size of the whole run.
  const isFiltered = filter.chips.length > 0 || filter.query.text !== '';

  // The quick filter for changes appears only with at least one changed row. A run compared with
  // none and a run without differences both go without it, so it can't lead to an empty table.
  return (
    <>
      <RichTable
        tableType="screening-results"
        rows={rows}
        rowKey={({ row }) => String(row)}
        columns={columns}
        header={{ title: text('title'), description: props.description }}
        search={{ placeholder: text('filterPlaceholder'), title: text('filterTitle'), fields: searchFields }}
        quickFilters={[
          { id: 'multi', label: text('multiOnly'), icon: Layers, ...MULTI_ENTITY_FILTER },
          ...(props.changedRows
            ? [
                {
                  id: 'changes',
                  label: t('batchSearch.table.changesOnly', { n: formatNumber(props.changedRows) }),
                  icon: GitCompareArrows,
                  ...CHANGED_FILTER,
                },
              ]
            : []),
        ]}
        filterToggle={props.diagramSwitch}
        miniDiagrams
        defaultSort={HITS_FIRST}
        remote={{
          query: filter.query.text,
          // The typed text and the term made from it travel together in one change. The text goes
          // back into the input, so it must stay as typed.
          onQueryChange: (typed, term) => onFilterChange({ query: { text: typed, term } }),
          chips: filter.chips,
          // Chips pass through normalizeChip before they reach the filter, with the same rule
          // names and translation that the columns use.
          onChipsChange: (chips) => onFilterChange({ chips: chips.map((chip) => normalizeChip(chip, rules, t)) }),
          sort: filter.sort,
          // The column and its direction are replaced together, so no direction is left over from
          // another column.
          onSortChange: (column, dir) => onFilterChange({ sort: { column, dir } }),
          profiles,
        }}
        rowClick={{ label: text('openRow'), onClick: open.show }}
        rowRail={({ status }) => STATUS_LOOK[status].color}
        scroll="box"
        boxHeight="large"
        emptyCells="null"
        emptyText={text('empty')}
        noMatchText={text('noRows')}
        loadMore={{
          hasMore: total > rows.length,
          loading: props.isLoadingMore,
          onLoadMore: props.onLoadMore,
          label: countText('batchSearch.table.moreRows', total - rows.length),
        }}
        footer={{
          // With 100 rows loaded of 250 that pass, in a run of 1,000, the first part gives 100 and
          // 250. The second adds the 1,000, but only under a filter. The button for more rows then
          // speaks of the remaining 150.
          summary: () =>
            [
              t('batchSearch.table.showing', {
                count: total,
                shown: formatNumber(rows.length),
                total: formatNumber(total),
              }),
              ...(isFiltered
                ? [t('batchSearch.table.filteredFrom', { total: formatNumber(metadata.counts.rows) })]
                : []),
            ].join(' · '),
          hints: [text('footerOpenHint')],
        }}
        csvExport={{
          // fitsIntoText decides between two ways: the CSV is fetched as text and handed to the
          // table, or saveRunFile takes care of the whole file. The request for text carries only
          // the run's id, so filter and sort don't go with it.
          fileName: () => batchSearchExportName(),
          ...(fitsIntoText(metadata)
            ? { document: () => askOfRun(metadata, () => vandrelBridge().batchSearch.csv(metadata.runId)) }
            : { save: () => saveRunFile(metadata, 'csv') }),
        }}
      />
      {open.wasOpened && (
        <Suspense>
          <ScreeningRowDialog
            row={open.row}
            config={config}
            columnMapping={metadata.columnMapping}
            fileColumns={fileColumns}
            ruleCodes={rules.codes}
            ruleFields={metadata.ruleFields}
            current={open.place}
            total={total}
            onPrevious={open.previous}
            onNext={open.next}
            onClose={open.close}
          />
        </Suspense>
      )}
    </>
  );
}

/** What rows can be filtered by without a column for it. */
function useSearchFields(): readonly SearchField<BatchSearchRow>[] {
  const { t } = useTranslation();
  return useMemo(
    () => [
      {
        id: 'entity',
        label: t('batchSearch.table.entityField'),
        match: 'token',
        // A row can hit several entities, so their ids are joined with spaces for matching by
        // token.
        getValue: ({ hits }) => hits.map(({ entityId }) => entityId).join(' '),
      },
      {
        id: 'change',
        label: t('batchSearch.table.changeField'),
        match: 'eq',
        // Rows without a change give an empty value. The kind is an internal word, so it is kept
        // out of the free text search.
        getValue: ({ change }) => change?.kind ?? '',
        inFreeText: false,
        // Filtering goes by the kind itself; only what the user reads is translated.
        valueLabel: (value) => changeLabel(value, t),
      },
    ],
    [t],
  );
}
