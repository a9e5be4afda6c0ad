import { memo } from 'react';
import { textWidth } from '../../lib/text-width.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { DEFAULT_COLUMN_WIDTH, type RichTableColumn, type SortDir } from './column.ts';
import type { ColumnDrag, ColumnWidths } from './column-layout.ts';
import { HeadCell, type HeadCellProps } from './HeadCell.tsx';
import type { ColumnProfiles } from './use-shown-rows.ts';
import type { TableState } from './use-table-state.ts';

export interface HeadCellsProps<Row> extends Pick<ColumnWidths, 'widths' | 'setWidth' | 'resetWidth'> {
  /** The visible columns in their order. */
  cols: readonly RichTableColumn<Row>[];
  table: Pick<TableState<never>, 'toggleSort' | 'sortKey' | 'sortDir' | 'profiles' | 'chips' | 'pickBucket'>;
  drag: ColumnDrag;
  /** Whether a column's chart stands in its head. */
  charted: boolean;
  /** Whether a bar that is picked filters the rows. */
  takesChips: boolean;
  onPreview?: ((column: string, px: number) => void) | undefined;
}

/** Beside the label in its head, in px. */
const PADDING_AND_CARET = 40;
/** Files may call a column by a whole sentence. */
const MAX_WIDTH_FOR_LABEL = 280;

/** The user's, or else the column's own, in which its label isn't cut in any language. */
export function columnWidth(
  { id, label, width = DEFAULT_COLUMN_WIDTH }: Pick<RichTableColumn<never>, 'id' | 'label' | 'width'>,
  widths: ColumnWidths['widths'],
): number {
  const chosen = Object.hasOwn(widths, id) && widths[id];
  if (chosen) return chosen;
  const labelled = Math.ceil(textWidth(label, { size: 12 })) + PADDING_AND_CARET;
  return Math.max(width, Math.min(labelled, MAX_WIDTH_FOR_LABEL));
}

export function HeadCells<Row>(props: HeadCellsProps<Row>) {
  const { cols, table, drag, charted, takesChips, widths } = props;
  const onSort = useLatestCallback(table.toggleSort);
  const onResize = useLatestCallback(props.setWidth);
  const onReset = useLatestCallback(props.resetWidth);
  const onPreview = useLatestCallback((column: string, px: number) => props.onPreview?.(column, px));
  return cols.map((column) => (
    <ColumnHead
      key={column.id}
      column={column}
      drag={drag}
      width={columnWidth(column, widths)}
      sortDir={table.sortKey === column.id ? table.sortDir : undefined}
      profile={charted ? profileOf(table.profiles, column.id) : undefined}
      pinned={table.chips.find(({ field }) => field === column.id)}
      onSort={onSort}
      onPick={takesChips ? table.pickBucket : undefined}
      onResize={onResize}
      onReset={onReset}
      onPreview={onPreview}
    />
  ));
}

type ColumnHeadProps = Pick<HeadCellProps, 'width' | 'profile' | 'pinned'> & {
  column: RichTableColumn<never>;
  drag: ColumnDrag;
  sortDir: SortDir | undefined;
  onSort: (column: string) => void;
  onPick: TableState<never>['pickBucket'] | undefined;
  onResize: (column: string, px: number) => void;
  onReset: (column: string) => void;
  onPreview: (column: string, px: number) => void;
};

/** Its chart has many parts: it is drawn again only when something of this column has changed. */
const ColumnHead = memo(function ColumnHead(props: ColumnHeadProps) {
  const { column, drag, onSort, onPick, onResize, onReset, onPreview, ...state } = props;
  const { id, label, kind, display, sortable } = column;
  return (
    <HeadCell
      {...state}
      label={label}
      kind={kind}
      display={display}
      sortable={sortable}
      drag={drag.thProps(id, { focusable: sortable === false })}
      onSort={() => onSort(id)}
      onPick={onPick && ((bucket) => onPick(id, bucket))}
      onResize={(px) => onResize(id, px)}
      onResetWidth={() => onReset(id)}
      onPreview={(px) => onPreview(id, px)}
    />
  );
});

/** Columns are named by files: "constructor" is one that every object has. */
function profileOf(profiles: ColumnProfiles | null, column: string) {
  return (profiles && Object.hasOwn(profiles, column) && profiles[column]) || null;
}
