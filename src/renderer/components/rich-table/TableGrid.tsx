/*
 * Draws the scrolling box with a table's head and body, and decides how many rows reach the body.
 * The visible rows are cut to the pages drawn so far; `TableBody` then puts only those in view
 * into the document. Near the end of the grid, further pages of the rows at hand come first, and
 * `loadMore` has its turn only when none remain. Row height and column widths are settled here,
 * because the body needs them to place rows that it doesn't draw.
 */
import { useId, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { columnWidth, HeadCells } from './HeadCells.tsx';
import type { RichTableProps } from './props.ts';
import { rowActionsWidth } from './RowActions.tsx';
import { rowHeightOf } from './row-height.ts';
import { TableBody } from './TableBody.tsx';
import { MOST_ROWS_CAPTURED, useIsCaptured } from './table-window.ts';
import { useBoxMaxHeight } from './use-box-max-height.ts';
import { type DrawnRows, useEndReached } from './use-drawn-rows.ts';
import { useFirstRows, useKeptPlace } from './use-kept-place.ts';
import { takesChips } from './use-own-or-remote-state.ts';
import type { TableColumns } from './use-table-columns.ts';
import type { TableState } from './use-table-state.ts';

export interface TableGridProps<Row> extends Omit<RichTableProps<Row>, 'columns'> {
  columns: TableColumns<Row>;
  table: TableState<Row>;
  pages: DrawnRows;
}

/**
 * Kept outside the component so that `drawn` stays the same array while nothing is shown.
 */
const NO_ROWS: readonly never[] = [];
/** Without charts. */
const HEAD_PX = 33;

/** The head and the rows of a table, in the box that they scroll in. */
export function TableGrid<Row>(props: TableGridProps<Row>) {
  const { rows, columns, table, pages, selection, actions, loadMore, scroll = 'page' } = props;
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLTableElement>(null);
  const maxHeight = useBoxMaxHeight(props.boxHeight ?? 'medium', box);
  const { visible: cols, all } = columns;
  const { widths: userWidths } = columns.widths;
  const widths = useMemo(() => cols.map((column) => columnWidth(column, userWidths)), [cols, userWidths]);
  // Judged by all rows and all columns, so filtering rows here or hiding a column doesn't change
  // the height.
  const rowHeight = useMemo(() => props.rowHeight ?? rowHeightOf(rows, all), [props.rowHeight, rows, all]);

  // `undefined` means that the rows aren't known yet, an empty array that there are none: the
  // first shows the loading notice, the second the empty one.
  const shown = props.loading ? undefined : table.visible;
  // A picture of a page can't be as high as a table of 100,000 rows.
  const most = useIsCaptured() && scroll === 'page' ? MOST_ROWS_CAPTURED : Number.POSITIVE_INFINITY;
  const drawnCount = Math.min(pages.drawn, most);
  const drawn = useMemo(() => shown?.slice(0, drawnCount) ?? NO_ROWS, [shown, drawnCount]);
  const mayDrawMore = shown !== undefined && pages.remaining > 0;
  // Waits until the pages are used up, so at most one of the two is true and the body never offers
  // both.
  const mayLoadMore = shown !== undefined && !mayDrawMore && loadMore?.hasMore === true;
  // With a view of 1000 px, rows of 30 px and pages of 10, this draws 1000 / 30 / 10 = 3.3,
  // rounded up to 4 pages. Loading by itself happens only in a table that scrolls in its own box,
  // and not while a load is under way; otherwise `loadMore` is just handed to the body.
  useEndReached(grid, mayDrawMore || mayLoadMore, (viewHeight) => {
    // A page may be less than one turn of the wheel.
    if (mayDrawMore) pages.drawMore(Math.ceil(viewHeight / rowHeight / (props.pageSize ?? 1)));
    else if (scroll === 'box' && !loadMore?.loading) loadMore?.onLoadMore();
  });
  // A new array on every render, so only its items tell whether the filter or the sort has
  // changed.
  const order = [table.query, table.chips, table.sortKey, table.sortDir];
  useFirstRows(box, order);
  useKeptPlace(grid, loadMore !== undefined, { rows: drawn, rowKey: props.rowKey, rowHeight, order });

  const noRowsText = table.filtersActive ? (props.noMatchText ?? t('ui.richTable.noMatch')) : props.emptyText;
  // The row count includes the head, which is row 1: 20 shown rows give 21. It is -1, for an
  // unknown total, as long as more can be loaded.
  return (
    <div
      ref={box}
      className="vr-table-box"
      // By its place alone, the router would scroll it as far as the table that stood there before.
      data-scroll-restoration-id={useId()}
      data-scroll={scroll}
      aria-busy={props.loading || undefined}
      data-column-scroller={scroll === 'box' || undefined}
      style={{
        maxHeight: scroll === 'box' ? maxHeight : undefined,
        height: props.loading && props.expectedRows ? HEAD_PX + props.expectedRows * rowHeight : undefined,
      }}
    >
      <table ref={grid} aria-rowcount={loadMore?.hasMore ? -1 : (shown?.length ?? 0) + 1}>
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
              drag={columns.layout.drag}
              charted={props.miniDiagrams ?? false}
              takesChips={takesChips(props.remote)}
              {...columns.widths}
            />
            <td className="vr-head" />
            {actions && <td className="vr-head vr-head-actions" style={{ width: rowActionsWidth(actions) }} />}
          </tr>
        </thead>
        <TableBody
          rows={drawn}
          rowHeight={rowHeight}
          widths={widths}
          cols={cols}
          rowKey={props.rowKey}
          rowClick={props.rowClick}
          selection={selection}
          actions={actions}
          emptyCells={props.emptyCells}
          isRowDimmed={props.isRowDimmed}
          rowMark={props.rowMark}
          rowRail={props.rowRail}
          onRowHover={props.onRowHover}
          notice={
            shown
              ? shown.length === 0 && { kind: 'empty', children: noRowsText }
              : { kind: 'loading', children: t('ui.richTable.loading') }
          }
          drawMore={mayDrawMore && pages}
          pageMoreText={props.pageMoreText}
          loadMore={mayLoadMore && loadMore}
        />
      </table>
    </div>
  );
}
