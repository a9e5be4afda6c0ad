/*
 * Puts a whole table together: title bar, toolbar, grid, footer and a live region for column
 * drags. The columns are worked out first, since their names feed the filter and sort state; the
 * rows which that state leaves visible then feed paging, the CSV export and the footer text.
 * Toolbar, grid and steering bridge all get the same `table` state, so a filter set through one
 * shows in the others. The hooks run on each render in a fixed order, and optional parts are left
 * out only in the markup.
 */
import { useTranslation } from 'react-i18next';
import { orderedColumns } from '../../../shared/column-order.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useInCard } from '../in-card.ts';
import { useInDialog } from '../ui/in-dialog.ts';
import { CompareBar, CompareToggle } from './CompareControls.tsx';
import { useCsvExport } from './csv-export.ts';
import type { RichTableProps, TableCounts, TableFooter } from './props.ts';
import { useCompare } from './use-compare.ts';
import './RichTable.css';
import { SteeringBridge } from './SteeringBridge.tsx';
import { TableFooterBar } from './TableFooterBar.tsx';
import { TableGrid } from './TableGrid.tsx';
import { TableTitleBar } from './TableTitleBar.tsx';
import { FilterToggleButton, TableToolbar } from './TableToolbar.tsx';
import { useDrawnRows } from './use-drawn-rows.ts';
import { useFilterReports } from './use-filter-reports.ts';
import { takesChips, useOwnOrRemoteState } from './use-own-or-remote-state.ts';
import { useFollowAddedColumns, useTableColumns } from './use-table-columns.ts';

/**
 * One shared array: a fresh `[]` on each render would look like new rows to the hooks that get it.
 */
const NO_ROWS: readonly never[] = [];

/** The table of nearly every list. Keep `rows` and `columns` from one render to the next: new ones are read anew. */
export function RichTable<Row>(props: RichTableProps<Row>) {
  const { tableType, rows, search, remote, compare, steering, pageSize = 0, footer } = props;
  // The array makes both hooks run before the test. With `||`, the second would be skipped
  // whenever the first gives true, and hooks must be called alike on every render.
  const isFramed = ![useInDialog(), useInCard()].includes(true);

  const columns = useTableColumns(props);
  const { names, layout, added, adder } = columns;
  const table = useOwnOrRemoteState(props, columns.all, names);
  useFollowAddedColumns(columns, table, remote?.onAddedColumnsChange);
  useFilterReports(table, props.filterRef, remote ? undefined : props.onFilterChange);
  // While this gives a `selection`, the grid uses it in place of the one from the props.
  const comparing = useCompare(props);

  const shown = table.visible ?? NO_ROWS;
  // A page size of 0 means no paging, and a remote table is handed 0 whatever its `pageSize` says.
  const isPaged = !remote && pageSize > 0;
  const order = [pageSize, table.query, table.chips, table.sortKey, table.sortDir];
  const pages = useDrawnRows(shown.length, isPaged ? pageSize : 0, order);
  const csv = useCsvExport({
    tableType,
    csvExport: props.csvExport,
    rows,
    shown,
    cols: columns.visible,
    isAdded: (column) => added.keys.includes(column),
  });
  // `footer` may be `false`, which hides the bar, but the hook must run all the same; hence the
  // empty object.
  const footerText = useFooterText(footer || {}, shown, {
    hasHints: !comparing.isOn,
    isPaged,
    counts: { shown: shown.length, drawn: pages.drawn, total: rows.length, filtered: table.filtersActive },
  });

  return (
    <section className="vr-table" data-framed={isFramed || undefined}>
      {steering && (
        <SteeringBridge
          {...table}
          steering={steering}
          setSort={(name, dir) => {
            // Takes the place of the `setSort` that the spread brought in. The name may be of a
            // column that can still be added, so both lists are searched; an unknown one leaves
            // the sort as it is.
            const column = [...columns.all, ...columns.addable].find(({ id }) => id === name);
            if (column && column.sortable !== false) table.setSort(name, dir);
          }}
        />
      )}
      {props.header && <TableTitleBar header={props.header} />}
      <TableToolbar
        table={table}
        layout={layout}
        menuColumns={orderedColumns(columns.all, layout.order, ({ id }) => id)}
        adder={adder}
        placeholder={search.placeholder}
        inputTitle={search.title}
        chipLabel={names.chipLabel}
        chipValueLabel={names.chipValueLabel}
        refreshing={props.refreshing}
        quickFilters={takesChips(remote) ? props.quickFilters : undefined}
        chipsExtra={props.filterToggle && <FilterToggleButton toggle={props.filterToggle} />}
        controls={
          compare &&
          comparing.isOffered && <CompareToggle on={comparing.isOn} hint={compare.hint} onToggle={comparing.toggle} />
        }
        bar={
          compare &&
          comparing.isOn && (
            <CompareBar
              picked={comparing.picked.map(compare.rowLabel)}
              onCompare={comparing.run}
              onCancel={comparing.toggle}
            />
          )
        }
      />
      <TableGrid
        {...props}
        selection={comparing.selection ?? props.selection}
        table={table}
        columns={columns}
        pages={pages}
      />
      <div className="vr-visually-hidden" role="status" aria-live="polite">
        {layout.drag.announcement}
      </div>
      {/* How many there are isn't known before they have come: "0 of 0" would read as the answer. */}
      {footer !== false && <TableFooterBar text={props.loading || !table.visible ? '' : footerText} export={csv} />}
    </section>
  );
}

/**
 * Builds the line from the counts and adds the hints behind it, unless a comparison is being
 * picked.
 */
function useFooterText<Row>(
  { summary, hints = [] }: TableFooter<Row>,
  shown: readonly Row[],
  { counts, isPaged, hasHints }: { counts: TableCounts; isPaged: boolean; hasHints: boolean },
): string {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // With 400 rows of which 120 pass the filter, a paged table counts up to 120, any other up to
  // 400.
  const total = isPaged ? counts.shown : counts.total;
  const text =
    summary?.(counts) ?? t('ui.richTable.showing', { shown: formatNumber(counts.drawn), total: formatNumber(total) });
  if (!hasHints) return text;
  // The text "T" with the hints "A" and "B" gives "T · A · B"; without hints it stays "T".
  return [text, ...(typeof hints === 'function' ? hints(shown) : hints)].join(' · ');
}
