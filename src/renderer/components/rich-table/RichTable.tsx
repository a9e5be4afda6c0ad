import { useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { orderedColumns } from '../../../shared/column-order.ts';
import { useFormatters } from '../../app/LocaleProvider.tsx';
import { useInCard } from '../in-card.ts';
import { useInDialog } from '../ui/in-dialog.ts';
import { ViewState, type ViewStateProps } from '../ui/ViewState.tsx';
import { CompareBar, CompareToggle } from './CompareControls.tsx';
import { columnMatch } from './column.ts';
import { useCsvExport } from './csv-export.ts';
import { columnWidth, HeadCells } from './HeadCells.tsx';
import { DrawMoreRow, LoadMoreRow } from './LastRows.tsx';
import type { FilterReport, RichTableProps } from './props.ts';
import './RichTable.css';
import { rowActionsWidth } from './RowActions.tsx';
import { rowHeightOf } from './row-height.ts';
import { SteeringBridge } from './SteeringBridge.tsx';
import { useSearchSetup } from './search-setup.ts';
import { TableBody } from './TableBody.tsx';
import { TableFooterBar } from './TableFooterBar.tsx';
import { TableTitleBar } from './TableTitleBar.tsx';
import { FilterToggleButton, TableToolbar } from './TableToolbar.tsx';
import { useBoxMaxHeight } from './use-box-max-height.ts';
import { useColumnLayout } from './use-column-layout.ts';
import { useColumnWidths } from './use-column-widths.ts';
import { useCompare } from './use-compare.ts';
import { useDrawnRows, useEndReached } from './use-drawn-rows.ts';
import { takesChips, useOwnOrRemoteState } from './use-own-or-remote-state.ts';
import type { TableState } from './use-table-state.ts';

/** The table of nearly every list. Keep `rows` and `columns` from one render to the next: new ones are read anew. */
export function RichTable<Row>(props: RichTableProps<Row>) {
  const { tableType, rows, rowKey, columns, header, search, miniDiagrams = false, remote, compare, actions } = props;
  const { scroll = 'page', boxHeight = 'medium', loading = false, loadMore, pageSize = 0, footer } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const isFramed = ![useInDialog(), useInCard()].includes(true);
  const frame = useRef<HTMLElement>(null);
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLTableElement>(null);

  const columnSet = useMemo(() => columns.map((column) => ({ ...column, match: columnMatch(column) })), [columns]);
  const columnIds = useMemo(() => columnSet.map(({ id }) => id), [columnSet]);
  const names = useSearchSetup(columnSet, search);
  const table = useOwnOrRemoteState(props, columnSet, names);
  useFilterReports(props, table);
  const comparing = useCompare(props);
  const selection = comparing.selection ?? props.selection;
  const storageKey = props.layoutScope === 'app' ? 'app' : undefined;
  const layout = useColumnLayout(tableType, columnIds, { labelOf: names.chipLabel, storageKey });
  const columnWidths = useColumnWidths(tableType, storageKey);
  const { widths: userWidths } = columnWidths;
  const cols = useMemo(
    () => orderedColumns(columnSet, layout.visibleKeys, ({ id }) => id),
    [columnSet, layout.visibleKeys],
  );

  const widths = useMemo(() => cols.map((column) => columnWidth(column, userWidths)), [cols, userWidths]);

  const { visible } = table;
  const isPaged = !remote && pageSize > 0;
  const { drawn, drawMore } = useDrawnRows(visible?.length ?? 0, isPaged ? pageSize : 0, [
    pageSize,
    table.query,
    table.chips,
    table.sortKey,
    table.sortDir,
  ]);
  const isLoading = loading || !visible;
  const remaining = isLoading ? 0 : visible.length - drawn;
  const mayLoadMore = !isLoading && remaining === 0 && loadMore?.hasMore === true;
  const rowHeight = useMemo(() => props.rowHeight ?? rowHeightOf(rows, columnSet), [props.rowHeight, rows, columnSet]);
  useEndReached(grid, remaining > 0 || mayLoadMore, (view) => {
    if (remaining > 0) drawMore(Math.ceil(view / rowHeight / pageSize));
    else if (scroll === 'box' && !loadMore?.loading) loadMore?.onLoadMore();
  });
  const drawnRows = useMemo(() => (isLoading ? [] : visible.slice(0, drawn)), [isLoading, visible, drawn]);

  const maxHeight = useBoxMaxHeight(boxHeight, box, frame);
  const colSpan = cols.length + 1 + (selection ? 1 : 0) + (actions ? 1 : 0);
  const shownCount = visible?.length ?? 0;
  const counts = { shown: shownCount, drawn, total: rows.length, filtered: table.filtersActive };
  const { summary: summaryOf, hints: hintsOf = [] } = footer || {};
  const summary =
    summaryOf?.(counts) ??
    t('ui.richTable.showing', {
      shown: formatNumber(drawn),
      total: formatNumber(isPaged ? shownCount : rows.length),
    });
  const hints = comparing.isOn ? [] : typeof hintsOf === 'function' ? hintsOf(visible ?? []) : hintsOf;

  const csv = useCsvExport({
    tableType,
    csvExport: props.csvExport,
    rows,
    shown: visible ?? [],
    cols,
    isAdded: () => false,
  });

  return (
    <section ref={frame} className="vr-table" data-framed={isFramed || undefined}>
      {props.steering && (
        <SteeringBridge
          steering={props.steering}
          {...table}
          setSort={(column, dir) => {
            if (columnSet.some(({ id, sortable }) => id === column && sortable !== false)) table.setSort(column, dir);
          }}
        />
      )}
      {header && <TableTitleBar header={header} />}
      <TableToolbar
        table={table}
        layout={layout}
        menuColumns={orderedColumns(columnSet, layout.order, ({ id }) => id)}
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
      <div
        ref={box}
        className="vr-table-box"
        data-scroll={scroll}
        data-column-scroller={scroll === 'box' || undefined}
        style={{ maxHeight: scroll === 'box' ? maxHeight : undefined, ['--vr-row-height' as string]: `${rowHeight}px` }}
      >
        <table ref={grid} aria-rowcount={loadMore?.hasMore ? -1 : shownCount + 1}>
          <thead>
            <tr aria-rowindex={1}>
              {selection && (
                <th className="vr-head vr-head-tick" scope="col">
                  <span className="vr-visually-hidden">{selection.label}</span>
                </th>
              )}
              <HeadCells
                cols={cols}
                table={table}
                drag={layout.drag}
                charted={miniDiagrams}
                takesChips={takesChips(remote)}
                {...columnWidths}
              />
              <td className="vr-head" />
              {actions && <td className="vr-head vr-head-actions" style={{ width: rowActionsWidth(actions) }} />}
            </tr>
          </thead>
          <TableBody
            rows={drawnRows}
            rowHeight={rowHeight}
            widths={widths}
            colSpan={colSpan}
            cols={cols}
            rowKey={rowKey}
            rowClick={props.rowClick}
            selection={selection}
            actions={actions}
            emptyCells={props.emptyCells}
            isRowDimmed={props.isRowDimmed}
            rowMark={props.rowMark}
            rowRail={props.rowRail}
            onRowHover={props.onRowHover}
          >
            {isLoading ? (
              <StateRow colSpan={colSpan} kind="loading">
                {t('ui.richTable.loading')}
              </StateRow>
            ) : shownCount === 0 ? (
              <StateRow colSpan={colSpan} kind="empty">
                {table.filtersActive ? (props.noMatchText ?? t('ui.richTable.noMatch')) : props.emptyText}
              </StateRow>
            ) : null}
            {remaining > 0 && (
              <DrawMoreRow
                colSpan={colSpan}
                remaining={remaining}
                text={props.pageMoreText}
                onClick={() => drawMore()}
              />
            )}
            {mayLoadMore && <LoadMoreRow colSpan={colSpan} loadMore={loadMore} />}
          </TableBody>
        </table>
      </div>
      <div className="vr-visually-hidden" role="status" aria-live="polite">
        {layout.drag.announcement}
      </div>
      {footer !== false && <TableFooterBar text={[summary, ...hints].join(' · ')} export={csv} />}
    </section>
  );
}

/** Tells the owner of a table what its filters leave, and lets it set them. */
function useFilterReports<Row>({ remote, filterRef, onFilterChange }: RichTableProps<Row>, table: TableState<Row>) {
  const { applyFilter, clearAll, filteredRows, chips, filtersActive } = table;
  useImperativeHandle(filterRef, () => ({ addFilter: applyFilter, clearFilters: clearAll }), [applyFilter, clearAll]);
  const isLocal = !remote;
  const report = useEffectEvent((filter: FilterReport<Row>) => onFilterChange?.(filter));
  useEffect(() => {
    if (!isLocal || !filteredRows) return;
    const shownChips = chips.map(({ field, op, values }) => ({ field, op, values }));
    report({ rows: filteredRows, chips: shownChips, active: filtersActive });
  }, [isLocal, filteredRows, chips, filtersActive]);
}

function StateRow({ colSpan, kind, children }: { colSpan: number } & ViewStateProps) {
  return (
    <tr>
      <td colSpan={colSpan}>
        <div className="vr-table-across">
          <ViewState kind={kind}>{children}</ViewState>
        </div>
      </td>
    </tr>
  );
}
