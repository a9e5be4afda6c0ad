/*
 * Shows two lists of rows as blocks that scroll separately but share one head, one filter and one
 * sort. The rows of both are tagged with their block and joined into one list for useTableState,
 * and what it leaves visible is split again by block for drawing, counting and reporting. The
 * columns given to that state read tagged entries, while those given to the panes read bare rows,
 * so the two sets can't be swapped. Column widths are the stored ones with a preview laid over
 * them during a resize, from which both panes and the frame are sized.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { orderedColumns } from '../../../shared/column-order.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { columnMatch, firstSortDirOf, type RichTableColumn } from '../rich-table/column.ts';
import { csvParts, download } from '../rich-table/csv-export.ts';
import { columnWidth, HeadCells } from '../rich-table/HeadCells.tsx';
import type { CsvExport, FilterReport, RichTableProps, TableCounts } from '../rich-table/props.ts';
import { rowHeightOf } from '../rich-table/row-height.ts';
import { SteeringBridge } from '../rich-table/SteeringBridge.tsx';
import { useSearchSetup } from '../rich-table/search-setup.ts';
import { TableFooterBar } from '../rich-table/TableFooterBar.tsx';
import { TableTitleBar } from '../rich-table/TableTitleBar.tsx';
import { FilterToggleButton, TableToolbar } from '../rich-table/TableToolbar.tsx';
import type { TableType } from '../rich-table/table-types.ts';
import { useColumnLayout } from '../rich-table/use-column-layout.ts';
import { useColumnWidths } from '../rich-table/use-column-widths.ts';
import { useDrawnRows } from '../rich-table/use-drawn-rows.ts';
import { useFilterReports } from '../rich-table/use-filter-reports.ts';
import { useTableState } from '../rich-table/use-table-state.ts';
import { useInDialog } from '../ui/in-dialog.ts';
import { BlockPane, type TableBlock } from './BlockPane.tsx';
import './DualRichTable.css';

/** Something for each of the two blocks. */
export type Both<T> = readonly [T, T];

type Shared =
  | 'tableType'
  | 'rowKey'
  | 'columns'
  | 'header'
  | 'search'
  | 'miniDiagrams'
  | 'defaultSort'
  | 'pageSize'
  | 'pageMoreText'
  | 'emptyText'
  | 'noMatchText'
  | 'steering'
  | 'filterRef'
  | 'filterToggle'
  | 'emptyCells';

export interface DualRichTableProps<Row> extends Pick<RichTableProps<Row>, Shared> {
  /**
   * The two keys must differ: they tell the panes apart for React, and the rows apart in the CSV
   * file and the default footer text.
   */
  blocks: Both<TableBlock<Row>>;
  footer?: { summary?: (counts: Both<TableCounts>) => string } | undefined;
  /** `blockHeader` heads the column that tells the blocks apart. */
  csvExport?: (Pick<CsvExport<Row>, 'fileName' | 'header'> & { blockHeader: string }) | undefined;
  onFilterChange?: ((filter: Omit<FilterReport<Row>, 'rows'> & { rows: Both<readonly Row[]> }) => void) | undefined;
}

/**
 * A row with the index of the block that it came from, so that one joined list can be taken apart
 * again after filtering and sorting.
 */
interface Entry<Row> {
  block: 0 | 1;
  row: Row;
}

/** Room for the scroll bar of a block, so that it covers no cell. */
const GUTTER = 16;

/** Two blocks of rows under one head, one filter and one sort. */
export function DualRichTable<Row>(props: DualRichTableProps<Row>) {
  const { tableType, blocks, columns, search, pageSize = 0, csvExport, filterToggle, steering } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // Inside a dialog the attribute data-framed is left out altogether, as undefined, instead of
  // being set to false.
  const isFramed = !useInDialog();

  // Everything memoised below hangs on the identity of `columns`: a caller that passes a new array
  // on each render has the ids, the wrapped columns and the row height worked out anew each time.
  const columnSet = useMemo(() => columns.map((column) => ({ ...column, match: columnMatch(column) })), [columns]);
  const ids = useMemo(() => columnSet.map(({ id }) => id), [columnSet]);
  const names = useSearchSetup(columnSet, search);
  const layout = useColumnLayout(tableType, ids, { labelOf: names.chipLabel });
  const cols = useMemo(
    () => orderedColumns(columnSet, layout.visibleKeys, ({ id }) => id),
    [columnSet, layout.visibleKeys],
  );

  const [first, second] = blocks;
  // Depends on the two row arrays and not on `blocks`, so a new pair around the same arrays keeps
  // the joined list as it is.
  const entries = useMemo(
    () => [
      ...first.rows.map((row) => ({ block: 0, row }) as const),
      ...second.rows.map((row) => ({ block: 1, row }) as const),
    ],
    [first.rows, second.rows],
  );
  const { fields } = names;
  // The table state works on entries, so the columns and search fields are wrapped to look inside
  // them. It takes all columns, hidden ones too, while `cols` has just the visible ones.
  const ofEntries = useMemo(
    () => ({
      columns: columnSet.map(ofEntry<Row, RichTableColumn<Row>>),
      fields: fields.map(ofEntry<Row, (typeof fields)[0]>),
    }),
    [columnSet, fields],
  );
  // The order of the spreads matters: `names` brings fields that read bare rows, and `ofEntries`
  // has to come after it to replace them.
  const table = useTableState<Entry<Row>>({
    ...names,
    ...ofEntries,
    rows: entries,
    defaultSortKey: props.defaultSort?.column,
    defaultSortDir: props.defaultSort?.dir,
    firstSortDir: firstSortDirOf,
    profiles: props.miniDiagrams,
  });
  useFilterReports(table, props.filterRef, ({ rows, ...filter }) => {
    // A block that loses no row to the filter is reported with the caller's own array, so its
    // identity and order stay as given. Equal length is enough to tell, since filtering can only
    // remove rows.
    const kept = blocks.map(({ rows: given }, block) => {
      const left = rowsOf(rows, block);
      return left.length === given.length ? given : left;
    });
    // Mapping over a pair gives a plain array type, hence the cast; there are still two lists, in
    // the order of `blocks`.
    props.onFilterChange?.({ ...filter, rows: kept as unknown as Both<readonly Row[]> });
  });

  const { visible } = table;
  // While `visible` is undefined both lists are empty here. The panes therefore get `visible &&
  // shown[at]`, so that they can tell rows still being sorted from a block without rows, which
  // shows a notice.
  const shown = useMemo<Both<readonly Row[]>>(() => [rowsOf(visible, 0), rowsOf(visible, 1)], [visible]);
  // Lists what decides which rows stand first. The same values go to the drawn-row hooks and to
  // the panes, so something new that changes the filter or sort belongs in here.
  const order = [pageSize, table.query, table.chips, table.sortKey, table.sortDir];
  // Written out as two calls because hooks need a fixed number and order. Each block has its own
  // count of drawn rows, so reaching the end of one draws no more of the other.
  const pages = [
    useDrawnRows(shown[0].length, pageSize, order),
    useDrawnRows(shown[1].length, pageSize, order),
  ] as const;
  const { widths, frameWidth, ofHead } = useSharedWidths(tableType, cols);
  // The taller of the two heights serves both blocks. It comes from the unfiltered rows and the
  // full set of columns, so neither filtering nor hiding a column changes it.
  const rowHeight = useMemo(
    () => Math.max(rowHeightOf(first.rows, columnSet), rowHeightOf(second.rows, columnSet)),
    [first.rows, second.rows, columnSet],
  );

  const countsOf = (block: 0 | 1): TableCounts => ({
    shown: shown[block].length,
    drawn: pages[block].drawn,
    total: blocks[block].rows.length,
    filtered: table.filtersActive,
  });
  const counts = [countsOf(0), countsOf(1)] as const;
  // A summary from the caller wins unless it is undefined or null. Otherwise each block tells its
  // drawn rows out of those that pass the filter when there are pages: with 300 rows, 120 kept and
  // 50 drawn, that is 50 of 120. Without pages the second number is the unfiltered 300.
  const summary =
    props.footer?.summary?.(counts) ??
    counts
      .map(({ drawn, shown: kept, total }, block) =>
        t('ui.dualRichTable.showing', {
          block: blocks[block]!.key,
          shown: formatNumber(drawn),
          total: formatNumber(pageSize > 0 ? kept : total),
        }),
      )
      .join(' · ');

  // Exports the rows that pass the filter, drawn or not, with the visible columns in their present
  // order and the block's key in front.
  const exportCsv = async ({ fileName, header, blockHeader }: NonNullable<typeof csvExport>) => {
    // The sort runs over both blocks together, so the entries can be mixed. Collecting them block
    // by block keeps the sort within each: A1, B1, A2 becomes A1, A2, B1.
    const sorted = [0, 1].flatMap((block) => (visible ?? []).filter((entry) => entry.block === block));
    const fileColumns = [
      { header: blockHeader, getValue: ({ block }: Entry<Row>) => blocks[block].key },
      ...cols.map((column) => ({
        header: header?.(column) ?? column.label,
        // `cols` holds unwrapped columns, so the row has to be taken out of the entry first.
        getValue: ({ row }: Entry<Row>) => column.getValue(row),
      })),
    ];
    download(tableType, fileName(), await csvParts(fileColumns, sorted), sorted.length);
  };

  return (
    <section className="vr-table" data-framed={isFramed || undefined}>
      {steering && (
        <SteeringBridge
          {...table}
          steering={steering}
          setSort={(name, dir) => {
            // A sort asked for from outside is ignored when no column has that id or the column
            // can't be sorted. A column that leaves `sortable` undefined counts as sortable.
            if (columnSet.some(({ id, sortable }) => id === name && sortable !== false)) table.setSort(name, dir);
          }}
        />
      )}
      {props.header && <TableTitleBar header={props.header} />}
      <TableToolbar
        table={table}
        layout={layout}
        menuColumns={orderedColumns(columnSet, layout.order, ({ id }) => id)}
        placeholder={search.placeholder}
        inputTitle={search.title}
        chipLabel={names.chipLabel}
        chipValueLabel={names.chipValueLabel}
        chipsExtra={filterToggle && <FilterToggleButton toggle={filterToggle} />}
      />
      <div className="vr-dual-box">
        <div style={{ width: frameWidth }}>
          <table>
            <thead>
              <tr>
                <HeadCells
                  {...ofHead}
                  cols={cols}
                  table={table}
                  drag={layout.drag}
                  charted={props.miniDiagrams ?? false}
                  takesChips
                />
                <td className="vr-head" />
              </tr>
            </thead>
          </table>
          {blocks.map((block, i) => {
            // Narrows the index from number to 0 or 1, which the types need to read a pair without
            // a possible undefined.
            const at = i === 0 ? 0 : 1;
            return (
              <BlockPane
                key={block.key}
                title={block.title}
                lead={block.lead}
                rows={visible && shown[at]}
                pages={pages[at]}
                order={order}
                pageSize={pageSize}
                pageMoreText={props.pageMoreText}
                cols={cols}
                widths={widths}
                rowHeight={rowHeight}
                rowKey={props.rowKey}
                emptyCells={props.emptyCells}
                noRowsText={
                  block.rows.length === 0 ? props.emptyText : (props.noMatchText ?? t('ui.richTable.noMatch'))
                }
              />
            );
          })}
        </div>
      </div>
      <div className="vr-visually-hidden" role="status" aria-live="polite">
        {layout.drag.announcement}
      </div>
      <TableFooterBar
        text={summary}
        export={
          csvExport && {
            onExport: () => void exportCsv(csvExport),
            disabled: !visible?.length || cols.length === 0,
          }
        }
      />
    </section>
  );
}

/** A column or a field of rows as one of entries. */
function ofEntry<Row, Field extends { getValue: (row: Row) => string }>(field: Field) {
  // Just `getValue` learns to read an entry; the other members are copied unchanged.
  return { ...field, getValue: ({ row }: Entry<Row>) => field.getValue(row) };
}

/**
 * Picks the rows of one block and unwraps them in a single pass, in their given order. Undefined
 * entries give an empty list, and the result is a new array on each call.
 */
function rowsOf<Row>(entries: readonly Entry<Row>[] | undefined, block: number): Row[] {
  return (entries ?? []).flatMap((entry) => (entry.block === block ? [entry.row] : []));
}

/** The widths of the columns, which the head and both blocks follow while one is resized. */
function useSharedWidths<Row>(tableType: TableType, cols: readonly RichTableColumn<Row>[]) {
  const stored = useColumnWidths(tableType);
  const [preview, setPreview] = useState<Record<string, number>>({});
  const current = useMemo(() => ({ ...stored.widths, ...preview }), [stored.widths, preview]);
  // With columns of 100 and 150 pixels the frame below becomes 266 wide, because the sum starts at
  // the gutter.
  const widths = useMemo(() => cols.map((column) => columnWidth(column, current)), [cols, current]);
  return {
    widths,
    frameWidth: widths.reduce((sum, width) => sum + width, GUTTER),
    ofHead: {
      // A head cell follows its own grip, and counts from the width that it had.
      widths: stored.widths,
      // Replaces the whole preview instead of adding to it, so one column at most has a width that
      // isn't stored yet.
      onPreview: (column: string, px: number) => setPreview({ [column]: px }),
      // The preview lies over the stored widths, so it has to go once the new width is stored;
      // left in place, it would hide later changes to that column.
      setWidth: (column: string, px: number) => {
        stored.setWidth(column, px);
        setPreview({});
      },
      // Clears the preview for the same reason: it would otherwise cover the width that the reset
      // brings back.
      resetWidth: (column: string) => {
        stored.resetWidth(column);
        setPreview({});
      },
    },
  };
}
